namespace Kesh.Content.Facts;

/// <summary>Describes what happened in a battle. Parts that are null match any trigger.</summary>
public readonly record struct BattleTriggerQuery(
    int? Round = null,
    string? ClosedScreen = null,
    string? UnitCode = null,
    string? DialogName = null,
    int? CardId = null,
    int? SummonsCount = null,
    Cell? Coords = null);

/// <summary>Conditions shared by the triggers that open a dialog and those that close it.</summary>
public abstract class BattleTriggerInfo
{
    /// <summary>Index of the round, from 0.</summary>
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

/// <summary>The event that opens a tutorial dialog in a battle.</summary>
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

    /// <summary>Whether the dialog opens only while the player can still place units.</summary>
    public bool CheckSummonsAvailability { get; set; }

    public bool Match(TriggerType? trigger, BattleTriggerQuery query) =>
        (trigger ?? Type) == Type
        && Matches(query)
        && (string.IsNullOrEmpty(query.DialogName) || query.DialogName == ClosedByTapDialogName);
}

/// <summary>The event that closes a tutorial dialog in a battle.</summary>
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

    /// <summary>
    /// Time after which the dialog closes, in seconds. It is used only with
    /// <see cref="TriggerType.TimeSinceDialogStart"/>.
    /// </summary>
    public float Timer { get; set; }

    /// <summary>Whether taps count even right after the dialog has opened.</summary>
    public bool DisableScreenTapMinDelay { get; set; }

    public bool Match(TriggerType? trigger, BattleTriggerQuery query) => (trigger ?? Type) == Type && Matches(query);
}
