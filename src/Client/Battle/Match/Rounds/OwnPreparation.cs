namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>The player's own preparation in this round. This game compares the master's messages with it.</summary>
/// <remarks>
/// Times are those of the rooms' server, in milliseconds, so that delays on this player's line don't count.
/// </remarks>
public sealed class OwnPreparation
{
    /// <summary>Id of the master that dealt the cards, on the rooms' server.</summary>
    public string Dealer { get; init; } = "";

    /// <summary>Time at which the player got their cards. Other players may have got theirs earlier or later.</summary>
    public int StartTime { get; init; }

    /// <summary>Time at which the player's turn began in a co-op battle; null while it isn't their turn.</summary>
    public int? TurnStartTime { get; set; }

    public bool HadTurn { get; set; }

    /// <summary>Whether the player has ever been ready in this round.</summary>
    public bool WasReady { get; set; }

    /// <summary>
    /// Number of messages on their way that report this player as ready, although the player has changed their mind.
    /// </summary>
    public int ReadyTakenBack { get; set; }
}
