namespace Kesh.Server;

/// <summary>The server can't open one of its ports.</summary>
/// <param name="protocol">TCP or UDP.</param>
public sealed class PortTakenException(string protocol, int port, Exception cause)
    : IOException($"The {protocol} port {port} is taken by another program", cause);
