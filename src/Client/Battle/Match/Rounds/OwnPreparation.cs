namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>
/// What this game knows about its own player's preparation in the current round. The master's messages are checked
/// against this.
/// </summary>
/// <remarks>
/// Times are those of the rooms' server, in milliseconds, so that delays on this player's line don't count.
/// </remarks>
public sealed class OwnPreparation
{
    /// <summary>The master that dealt the cards, by its id on the rooms' server.</summary>
    public string Dealer { get; init; } = "";

    /// <summary>Time at which the player got their cards. Other players may have got theirs earlier or later.</summary>
    public int StartTime { get; init; }

    /// <summary>
    /// Time at which the player's turn began in a co-op battle; null before the turn and after its reported end.
    /// </summary>
    public int? TurnStartTime { get; set; }

    public bool HadTurn { get; set; }

    /// <summary>Whether the player has ever been ready in this round.</summary>
    public bool WasReady { get; set; }

    /// <summary>
    /// Number of messages that report this player as ready and are still on their way, although the player has changed
    /// their mind. They don't make the player ready when they arrive.
    /// </summary>
    public int ReadyTakenBack { get; set; }
}
