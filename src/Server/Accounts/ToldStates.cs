namespace Kesh.Server.Accounts;

/// <summary>
/// Numbers the states that a player's game is told, and knows which of them brought each part last. The game's commands name
/// the last state that it had heard when it made them: so we see what it has gone ahead of, and what it has missed.
/// </summary>
internal sealed class ToldStates
{
    private readonly Dictionary<string, double> _parts = [];
    private double _first;
    private double _forgotten;
    private double _last;
    private double _start;

    /// <summary>This server hasn't told the player anything yet.</summary>
    public bool IsEmpty => _first == 0;

    /// <summary>Gives the state its number. They grow over restarts of the server too.</summary>
    public double Tell(IEnumerable<string> parts, DateTimeOffset now)
    {
        _last = Math.Max(_last + 1, now.ToUnixTimeMilliseconds());
        _first = _first == 0 ? _last : _first;
        foreach (var part in parts)
        {
            _parts[part] = _last;
        }

        return _last;
    }

    /// <summary>The state told last is the one that a game has started with.</summary>
    public void MarkStart() => _start = _last;

    /// <summary>Whether the game made this command, and was then reloaded before it arrived.</summary>
    public bool IsFromBeforeStart(double heard) => heard > 0 && heard < _start;

    /// <summary>Whether the game made this command before this server had said anything: it was meant for an earlier one.</summary>
    public bool IsFromBeforeServer(double heard) => heard > 0 && heard < _first;

    /// <summary>Whether a game that has heard this state can be told by changes. This server knows nothing of an earlier one's.</summary>
    public bool Knows(double heard) => heard > _forgotten && heard <= _last;

    /// <summary>Whether the part has been told after the state with this number.</summary>
    public bool IsToldSince(string part, double heard) => !Knows(heard) || _parts.GetValueOrDefault(part) > heard;

    /// <summary>The state has changed behind the game's back: the next one goes out whole.</summary>
    public void Clear()
    {
        _parts.Clear();

        // The numbers go on from there, also when the clock goes back: a game that hears a lower one would seem to speak from before its start.
        _forgotten = _last;
    }
}
