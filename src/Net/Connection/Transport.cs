namespace Kesh.Net.Connection;

public enum Transport
{
    /// <summary>Long polling over HTTP.</summary>
    HttpAmf = 1,

    /// <summary>A TCP connection.</summary>
    SocketAmf = 2,
}
