namespace Kesh.Content.Economy;

/// <summary>The mailings that the server sends by itself, by their numbers. The content has each of them: its compiler sees to it.</summary>
public enum Letters
{
    Welcome = 1,

    /// <summary>With what a player has earned in an event and not taken before its end.</summary>
    EventIsOver = 4,

    /// <summary>With the rewards of the ladder that a player had reached and not taken when the season ended.</summary>
    LadderRewards = 5,

    /// <summary>With what the player's place on the list of the best brings when a season ends.</summary>
    SeasonPlace = 6,

    /// <summary>The player's data were damaged, and are as they were some day before.</summary>
    Restored = 7,

    /// <summary>With the rewards of errands that a player had finished, and not taken before others came.</summary>
    FinishedErrands = 8,
}
