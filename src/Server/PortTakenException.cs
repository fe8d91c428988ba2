namespace Kesh.Server;

/// <summary>Thrown if another program uses one of the server's ports.</summary>
/// <param name="protocol">TCP or UDP.</param>
public sealed class PortTakenException(string protocol, int port, Exception cause)
    : IOException($"The {protocol} port {port} is taken by another program", cause);
