namespace Kesh.Content.Economy;

/// <summary>
/// Ids of the mailings that the server's code refers to. The content's compiler checks that they exist.
/// </summary>
public enum Letters
{
    Welcome = 1,

    /// <summary>Contains the rewards of an event that the player had earned but not collected when it ended.</summary>
    EventIsOver = 4,

    /// <summary>
    /// Contains the rewards of the league ladder that the player had earned but not collected when the season ended.
    /// Rewards that they can still collect aren't in it.
    /// </summary>
    LadderRewards = 5,

    /// <summary>Contains the reward for the player's place on the leaderboard at the end of a season.</summary>
    SeasonPlace = 6,

    /// <summary>Tells the player that their data was damaged and that an older copy has been restored.</summary>
    Restored = 7,

    /// <summary>
    /// Contains the rewards of quests that the player had finished but not collected when new quests replaced them or a
    /// new season began.
    /// </summary>
    FinishedErrands = 8,

    /// <summary>
    /// Contains what the player had paid for or earned but not taken when the game stopped having the chest or letter.
    /// </summary>
    Returned = 9,
}
