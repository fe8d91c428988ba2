namespace Kesh.Net.Connection;

public enum Transport
{
    /// <summary>Long polling over HTTP.</summary>
    HttpAmf = 1,

    /// <summary>TCP.</summary>
    SocketAmf = 2,
}
