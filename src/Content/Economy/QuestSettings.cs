namespace Kesh.Content.Economy;

[SettingsTemplate(61, "questSettings")]
public sealed partial class QuestSettings : ContentEntity
{
    /// <summary>Time after midnight at which new quests appear.</summary>
    [AtLeast(0), AtMost(1439)] public TimeSpan ResetMinutes;

    /// <summary>Time before which no new quests appear.</summary>
    public DateTime ResetAfterTime;
}
