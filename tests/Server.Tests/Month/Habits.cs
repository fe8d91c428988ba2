namespace Kesh.Server.Month;

/// <summary>Describes how a simulated player plays every day.</summary>
/// <param name="Name">
/// Short description of the player. The balance measurements print it above the player's tables.
/// </param>
/// <param name="Minutes">Time of play per day, including rewards and shopping.</param>
internal sealed record Habits(string Name, int Minutes)
{
    /// <summary>
    /// Types of fights that the player chooses in this order, again and again. If the list is empty, they mostly choose
    /// the type that has paid best in the last week.
    /// </summary>
    public string[] Fights { get; init; } = ["duel", "duel", "duel", "coop", "duel", "adventure"];

    /// <summary>Whether the player watches videos for rewards.</summary>
    public bool WatchesVideos { get; init; } = true;

    /// <summary>How the player places cards in duels and co-op battles.</summary>
    public Placing Placing { get; init; }

    /// <summary>
    /// Number of fights after which the player looks for upgrades again; 0 if they only make the tutorial's upgrade.
    /// </summary>
    public int FightsBetweenUpgrades { get; init; } = 1;

    /// <summary>Whether the player buys the battle pass on the first day.</summary>
    public bool BuysPass { get; init; }

    /// <summary>Whether the player takes the cards into their deck that their errands ask for.</summary>
    public bool PicksAskedCards { get; init; }

    /// <summary>Whether the player has already upgraded all cards as far as possible when they begin.</summary>
    public bool HasCompleteCards { get; init; }

    /// <summary>Whether the player leaves the rewards of the last fight for the next evening.</summary>
    public bool LeavesLastRewards { get; init; }

    /// <summary>Number of days from one evening of play to the next.</summary>
    public int DaysBetween { get; init; } = 1;
}
