namespace Kesh.Content.Economy;

/// <summary>A type of quest: daily or seasonal. It decides when new quests appear, and how many.</summary>
[DictionaryTemplate(19, "questTypes", "QuestTypes", "Квесты: тип"), Titled, Localized]
public sealed partial class QuestTypes : ContentEntity
{
    /// <summary>Days of the week on which new quests appear.</summary>
    [AtLeast(1), AtMost(127)] public ResetDaysFlags ResetDays;
    [Required, AtLeast(1)] public Dictionary<int, int> SlotMax;
    [Required, AtLeast(1)] public Dictionary<int, int> SlotGenerate;
    public BehaviourE Behaviour;
    public bool RerollAvailable;

    /// <summary>Whether these are the daily quests. Otherwise they are the season's.</summary>
    public bool IsDaily;

    [Flags]
    public enum ResetDaysFlags
    {
        None = 0,
        Monday = 1,
        Tuesday = 2,
        Wednesday = 4,
        Thursday = 8,
        Friday = 16,
        Saturday = 32,
        Sunday = 64,
    }

    public enum BehaviourE
    {
        add = 0,
        replace = 1,
        None = int.MaxValue,
    }

    public bool ResetDaysMonday => ResetDays.HasFlag(ResetDaysFlags.Monday);

    public bool ResetDaysTuesday => ResetDays.HasFlag(ResetDaysFlags.Tuesday);

    public bool ResetDaysWednesday => ResetDays.HasFlag(ResetDaysFlags.Wednesday);

    public bool ResetDaysThursday => ResetDays.HasFlag(ResetDaysFlags.Thursday);

    public bool ResetDaysFriday => ResetDays.HasFlag(ResetDaysFlags.Friday);

    public bool ResetDaysSaturday => ResetDays.HasFlag(ResetDaysFlags.Saturday);

    public bool ResetDaysSunday => ResetDays.HasFlag(ResetDaysFlags.Sunday);

    /// <summary>Whether new quests appear on this day of the week.</summary>
    public bool IsResetDay(DayOfWeek day) => ResetDays.HasFlag((ResetDaysFlags)(1 << (((int)day + 6) % 7)));
}
