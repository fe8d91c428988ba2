namespace Kesh.Server.Web;

/// <summary>Where games find the server's doors.</summary>
public readonly record struct ServerAddress(string Host, int WebPort, int SocketPort);
