namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>The player's own preparation in this round, as this game has seen it, whatever the master reports.</summary>
/// <remarks>Times are those of the room service, in milliseconds, so that delays on this player's line don't count.</remarks>
public sealed class OwnPreparation
{
    /// <summary>User id of the master who dealt the cards.</summary>
    public string Dealer { get; init; } = "";

    /// <summary>When the player got the cards, whenever the others got theirs.</summary>
    public int StartTime { get; init; }

    /// <summary>In co-op battles, when the player's turn began; null while it is another's.</summary>
    public int? TurnStartTime { get; set; }

    public bool HadTurn { get; set; }

    /// <summary>Whether the player has ever been ready in this round.</summary>
    public bool WasReady { get; set; }

    /// <summary>How often the player has changed their mind before the room reported that they were ready.</summary>
    public int ReadyTakenBack { get; set; }
}
