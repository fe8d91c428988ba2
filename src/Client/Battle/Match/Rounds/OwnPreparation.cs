namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>
/// The player's own preparation in this round, as this game has seen it, whatever the master reports.
/// </summary>
/// <remarks>
/// Times are those of the rooms' server, in milliseconds, so that delays on this player's line don't count.
/// </remarks>
public sealed class OwnPreparation
{
    /// <summary>User id of the master who dealt the cards.</summary>
    public string Dealer { get; init; } = "";

    /// <summary>Time at which the player got their cards. Other players may have got theirs earlier or later.</summary>
    public int StartTime { get; init; }

    /// <summary>Time at which the player's turn began in a co-op battle; null while it isn't their turn.</summary>
    public int? TurnStartTime { get; set; }

    public bool HadTurn { get; set; }

    /// <summary>Whether the player has ever been ready in this round.</summary>
    public bool WasReady { get; set; }

    /// <summary>
    /// Number of times that the player changed their mind before the room had reported that they were ready.
    /// </summary>
    public int ReadyTakenBack { get; set; }
}
