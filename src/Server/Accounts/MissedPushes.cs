using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>
/// The latest events that were pushed to a player. A game that reconnects reports when it last received a message, and
/// gets the events since then again. It skips events that it has already received.
/// </summary>
internal sealed class MissedPushes
{
    private const int Most = 50;

    private readonly Queue<(long Second, Amf Message)> _messages = [];

    public void Add(DateTimeOffset now, Amf message)
    {
        _messages.Enqueue((now.ToUnixTimeSeconds(), message));
        if (_messages.Count > Most)
        {
            _messages.Dequeue();
        }
    }

    public IEnumerable<Amf> Since(long second) =>
        _messages.Where(entry => entry.Second >= second).Select(entry => entry.Message);

    public void Clear() => _messages.Clear();
}
