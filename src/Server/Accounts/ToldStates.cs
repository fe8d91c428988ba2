namespace Kesh.Server.Accounts;

/// <summary>
/// Gives numbers to the states that are sent to a player's game, and remembers with which number each part of the state
/// was last sent. Commands contain the number of the last state that the game had received, which shows what the game
/// has missed.
/// </summary>
internal sealed class ToldStates
{
    private readonly Dictionary<string, double> _parts = [];
    private double _first;
    private double _forgotten;
    private double _last;
    private double _start;

    /// <summary>Whether this server hasn't sent the player any state yet.</summary>
    public bool IsEmpty => _first == 0;

    /// <summary>
    /// Returns the number of a state that is about to be sent. It comes from the clock, so that the numbers keep
    /// growing when the server restarts.
    /// </summary>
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

    /// <summary>Marks the latest state as the one that the game received when it was loaded.</summary>
    public void MarkStart() => _start = _last;

    /// <summary>
    /// Whether a command that contains the number <paramref name="heard"/> was queued before the game was last loaded.
    /// </summary>
    public bool IsFromBeforeStart(double heard) => heard > 0 && heard < _start;

    /// <summary>
    /// Whether a command that contains the number <paramref name="heard"/> was queued before this server sent the game
    /// any state. Such a command was meant for an earlier server.
    /// </summary>
    public bool IsFromBeforeServer(double heard) => heard > 0 && heard < _first;

    /// <summary>
    /// Whether a game that has the state with this number needs only the later changes. If not, it needs the whole
    /// state.
    /// </summary>
    public bool Knows(double heard) => heard > _forgotten && heard <= _last;

    /// <summary>
    /// Whether the part has been sent after the state with this number. Also true if the server doesn't know that
    /// state.
    /// </summary>
    public bool IsToldSince(string part, double heard) => !Knows(heard) || _parts.GetValueOrDefault(part) > heard;

    /// <summary>
    /// Forgets what has been sent, so that a game that knows only earlier states gets the whole state when it
    /// reconnects. Called for example when the state has changed without the game's knowledge.
    /// </summary>
    public void Clear()
    {
        _parts.Clear();

        // Treat all earlier states as unknown. Keep the last number, because new states must get higher numbers even if
        // the clock has been set back.
        _forgotten = _last;
    }
}
