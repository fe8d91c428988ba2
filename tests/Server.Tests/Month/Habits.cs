namespace Kesh.Server.Month;

/// <summary>How somebody plays, day after day.</summary>
/// <param name="Name">For the table.</param>
/// <param name="Minutes">That he plays a day, rewards and shopping included.</param>
internal sealed record Habits(string Name, int Minutes)
{
    /// <summary>What he fights, in turn. Without any he does what has paid best so far.</summary>
    public string[] Fights { get; init; } = ["duel", "duel", "duel", "coop", "duel", "adventure"];

    /// <summary>Watches a video where it brings a chest.</summary>
    public bool WatchesVideos { get; init; } = true;

    /// <summary>Places each card beside the last one, the front row first; otherwise he places them as the bots of his league do.</summary>
    public bool FillsFront { get; init; }

    /// <summary>Buys the pass on the first day.</summary>
    public bool BuysPass { get; init; }
}
