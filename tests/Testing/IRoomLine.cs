namespace Kesh.Testing;

/// <summary>Connects a game to a simulated rooms' server.</summary>
/// <remarks>Messages can't contain the game's own types, because each game has its own copies of them.</remarks>
public interface IRoomLine
{
    /// <summary>Time that a message and its answer need together, in milliseconds.</summary>
    int RoundTrip { get; }

    /// <summary>Whether the connection is up. It becomes false after a long interruption.</summary>
    bool IsUp { get; }

    /// <summary>Opens a new connection.</summary>
    void Open();

    void Send(params object[] request);

    /// <summary>Returns the next message, or null if it hasn't arrived yet.</summary>
    object[]? Receive();
}
