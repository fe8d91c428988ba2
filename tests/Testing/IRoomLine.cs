namespace Kesh.Testing;

/// <summary>A game's connection to the rooms' server. Messages consist of the framework's own types only.</summary>
public interface IRoomLine
{
    /// <summary>Time for a message there and its answer back, in milliseconds.</summary>
    int RoundTrip { get; }

    /// <summary>
    /// Whether the connection is up. It becomes false when the other end has been silent for too long.
    /// </summary>
    bool IsUp { get; }

    /// <summary>Opens a new connection.</summary>
    void Open();

    void Send(params object[] request);

    /// <summary>Returns the next message, or null if no other has arrived yet.</summary>
    object[]? Receive();
}
