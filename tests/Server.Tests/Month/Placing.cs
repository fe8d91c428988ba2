namespace Kesh.Server.Month;

/// <summary>How a simulated player places cards on the field.</summary>
internal enum Placing
{
    /// <summary>Like a bot of the player's league.</summary>
    LikeBots,

    /// <summary>In the front row first, from left to right, as many new players do.</summary>
    FrontRow,

    /// <summary>In any free cell.</summary>
    Anywhere,

    /// <summary>Like a bot of the highest league.</summary>
    Well,
}
