namespace Kesh.Server.Month;

/// <summary>How a simulated player plays every day.</summary>
/// <param name="Name">Name in the tables.</param>
/// <param name="Minutes">Time of play per day, including rewards and shopping.</param>
internal sealed record Habits(string Name, int Minutes)
{
    /// <summary>
    /// Types of fights that the player takes in turn. If there are none, the player chooses what has paid best so far.
    /// </summary>
    public string[] Fights { get; init; } = ["duel", "duel", "duel", "coop", "duel", "adventure"];

    /// <summary>Whether the player watches a video if it gives a chest.</summary>
    public bool WatchesVideos { get; init; } = true;

    /// <summary>
    /// Whether the player fills the front row first, from left to right. Otherwise cards are placed as the league's
    /// bots do it.
    /// </summary>
    public bool FillsFront { get; init; }

    /// <summary>Whether the player buys the battle pass on the first day.</summary>
    public bool BuysPass { get; init; }
}
