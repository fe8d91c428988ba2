namespace Kesh.Content.Economy;

[SettingsTemplate(61, "questSettings")]
public sealed partial class QuestSettings : ContentEntity
{
    /// <summary>When new quests come, from the start of the day.</summary>
    [AtLeast(0), AtMost(1439)] public TimeSpan ResetMinutes;

    /// <summary>No new quests before this.</summary>
    public DateTime ResetAfterTime;
}
