namespace Kesh.Testing;

/// <summary>Connects a game to the rooms' server in tests.</summary>
/// <remarks>
/// Messages may contain only types that belong to .NET itself, because each game has its own copies of the game's
/// types.
/// </remarks>
public interface IRoomLine
{
    /// <summary>Time that a message and its answer need together, in milliseconds.</summary>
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
