using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>
/// What the server told on its own account lately. A game whose connection broke says when it last heard something and
/// gets again what came later. It knows what it has already by the message's id.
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
