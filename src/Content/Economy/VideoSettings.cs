namespace Kesh.Content.Economy;

/// <summary>What players get for watching videos.</summary>
[SettingsTemplate(58, "videoSettings")]
public sealed partial class VideoSettings : ContentEntity
{
    /// <summary>For each video.</summary>
    public partial Lootboxes? ChestLootbox { get; }

    /// <summary>For the last video of a full row.</summary>
    public partial Lootboxes? ChestBonusLootbox { get; }

    /// <summary>Seconds between two videos.</summary>
    [AtLeast(0)] public int ChestCooldown;

    /// <summary>Videos in a row.</summary>
    [AtLeast(1)] public int ChestProgressLimit;

    /// <summary>Videos a day for more of a duel's reward.</summary>
    [AtLeast(0)] public int PvpVideoDailyLimit;
    public List<Bonus> PvpVideoRewards;

    /// <summary>Videos a day for more of an adventure fight's reward.</summary>
    [AtLeast(0)] public int AdventureVideoDailyLimit;

    /// <summary>Fights before videos are offered after fights.</summary>
    [AtLeast(0)] public int FightsCountForAdv;

    /// <summary>Offered for a video after a won fight.</summary>
    public partial Lootboxes? WinnerChestId { get; }

    /// <summary>Offered for a video after a lost fight.</summary>
    public partial Lootboxes? HelpChestId { get; }

    /// <summary>At which lost fights the help is offered.</summary>
    public List<int> HelpChestSteps;
}
