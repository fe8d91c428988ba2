namespace Kesh.Content.Economy;

/// <summary>The rewards for watching videos.</summary>
[SettingsTemplate(58, "videoSettings")]
public sealed partial class VideoSettings : ContentEntity
{
    /// <summary>The chest that players get for each video of the series in the bank.</summary>
    public partial Lootboxes? ChestLootbox { get; }

    /// <summary>The chest for completing a series of videos.</summary>
    public partial Lootboxes? ChestBonusLootbox { get; }

    /// <summary>
    /// Minimum time between two chests of the same kind that players get for watching videos, in seconds.
    /// </summary>
    [AtLeast(0)] public int ChestCooldown;

    /// <summary>Number of videos in a series.</summary>
    [AtLeast(1)] public int ChestProgressLimit;

    /// <summary>Number of videos per day with which players can increase the reward of a duel.</summary>
    [AtLeast(0)] public int PvpVideoDailyLimit;
    public List<Bonus> PvpVideoRewards;

    /// <summary>Number of videos per day with which players can increase the reward of an adventure battle.</summary>
    [AtLeast(0)] public int AdventureVideoDailyLimit;

    /// <summary>
    /// Number of battles that a player must have fought before the game offers videos for duels and adventure battles.
    /// Some videos don't depend on it, such as those after co-op battles.
    /// </summary>
    [AtLeast(0)] public int FightsCountForAdv;

    /// <summary>The chest for a video after a victory.</summary>
    public partial Lootboxes? WinnerChestId { get; }

    /// <summary>The chest for a video after a defeat or a draw.</summary>
    public partial Lootboxes? HelpChestId { get; }

    /// <summary>
    /// Numbers of lost duels after which the game offers <see cref="HelpChestId"/>. After the highest number, the game
    /// counts from 0 again.
    /// </summary>
    public List<int> HelpChestSteps;
}
