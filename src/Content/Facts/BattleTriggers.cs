namespace Kesh.Content.Facts;

/// <summary>What happened in a battle. Parts that the event doesn't have stay empty and match anything.</summary>
public readonly record struct BattleTriggerQuery(
    int? Round = null,
    string? ClosedScreen = null,
    string? UnitCode = null,
    string? DialogName = null,
    int? CardId = null,
    int? SummonsCount = null,
    Cell? Coords = null);

/// <summary>What the triggers of both directions compare.</summary>
public abstract class BattleTriggerInfo
{
    /// <summary>From 0.</summary>
    public int RoundIndex { get; set; }

    public string UnitId { get; set; } = "";

    public Cell Coords { get; set; }

    public int CardId { get; set; }

    public int SummonsCount { get; set; }

    public string ScreenClosedScreenType { get; set; } = "";

    protected bool Matches(BattleTriggerQuery query) =>
        (query.Round ?? RoundIndex) == RoundIndex
        && (query.ClosedScreen ?? ScreenClosedScreenType) == ScreenClosedScreenType
        && (query.CardId ?? CardId) == CardId
        && (query.Coords ?? Coords) == Coords
        && (string.IsNullOrEmpty(query.UnitCode) || query.UnitCode == UnitId)
        && (query.SummonsCount ?? SummonsCount) == SummonsCount;
}

/// <summary>Opens a dialog in a battle.</summary>
public sealed class BattleShowTriggerInfo : BattleTriggerInfo
{
    public enum TriggerType
    {
        RoundPrepareBegin = 0,
        SummonEnds = 1,
        RoundFightBegin = 2,
        EndRoundPopupOpened = 3,
        UnitFirstAttack = 4,
        UnitMovedToCoords = 5,
        DialogClosedByTap = 6,
        SummonsCount = 7,
        ScreenClosed = 8,
        FightButtonPressed = 9,
        PingShown = 10,
    }

    public TriggerType Type { get; set; }

    public string ClosedByTapDialogName { get; set; } = "";

    /// <summary>Opens only while the player can still place units.</summary>
    public bool CheckSummonsAvailability { get; set; }

    public bool Match(TriggerType? trigger, BattleTriggerQuery query) =>
        (trigger ?? Type) == Type
        && Matches(query)
        && (string.IsNullOrEmpty(query.DialogName) || query.DialogName == ClosedByTapDialogName);
}

/// <summary>Closes a dialog in a battle.</summary>
public sealed class BattleHideTriggerInfo : BattleTriggerInfo
{
    public enum TriggerType
    {
        SummonEnds = 0,
        FightButtonPressed = 1,
        RoundFightEnd = 2,
        EndRoundPopupClosed = 3,
        UnitFirstAttack = 4,
        TimeSinceDialogStart = 5,
        UnitMovedToCoords = 6,
        ScreenTap = 7,
        SummonsCount = 9,
        ScreenClosed = 10,
        PingShown = 11,
    }

    public TriggerType Type { get; set; }

    /// <summary>Seconds since the dialog opened.</summary>
    public float Timer { get; set; }

    /// <summary>Also a tap right after the opening closes it.</summary>
    public bool DisableScreenTapMinDelay { get; set; }

    public bool Match(TriggerType? trigger, BattleTriggerQuery query) => (trigger ?? Type) == Type && Matches(query);
}
