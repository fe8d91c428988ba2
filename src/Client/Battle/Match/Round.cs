namespace Kesh.Client.Battle.Match;

/// <summary>Progress of the current round on this machine.</summary>
public sealed class Round
{
    /// <summary>
    /// Number of the round, starting at 0. Only the master increases it; the other clients take it from the master's
    /// messages.
    /// </summary>
    public int Index { get; set; }

    /// <summary>Number of logic frames that the round's fight has run.</summary>
    public int Frame { get; set; }
}
