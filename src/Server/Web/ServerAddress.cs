namespace Kesh.Server.Web;

/// <summary>Where games find the server: its web door as an address, its game door as host and port.</summary>
public readonly record struct ServerAddress(string Web, string Host, int Port);
