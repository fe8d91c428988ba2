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

    /// <summary>
    /// Whether the player fills the front row first in duels and co-op battles, from left to right. Otherwise, the
    /// player places cards like a bot of their league.
    /// </summary>
    public bool FillsFront { get; init; }

    /// <summary>Whether the player buys the battle pass on the first day.</summary>
    public bool BuysPass { get; init; }
}
