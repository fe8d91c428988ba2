using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>
/// The latest events that were pushed to a player. A game that reconnects gets again what it may have missed, and skips
/// events that it has already received.
/// </summary>
internal sealed class MissedPushes
{
    private const int Most = 50;

    private readonly Queue<(long Second, Amf Message)> _messages = [];

    /// <summary>Time of the player's last command, in Unix seconds; 0 before the first one.</summary>
    public long LastCommand { get; set; }

    public void Add(DateTimeOffset now, Amf message)
    {
        _messages.Enqueue((now.ToUnixTimeSeconds(), message));
        if (_messages.Count > Most)
        {
            _messages.Dequeue();
        }
    }

    /// <param name="second">The latest time that the game received from the server, in Unix seconds.</param>
    public IEnumerable<Amf> Since(long second)
    {
        // Start at the game's last command if that is earlier. After a new login, the game reports the time of this
        // login, but it may have missed events before it.
        var first = Math.Min(second, LastCommand);
        return _messages.Where(entry => entry.Second >= first).Select(static entry => entry.Message);
    }

    public void Clear() => _messages.Clear();
}
