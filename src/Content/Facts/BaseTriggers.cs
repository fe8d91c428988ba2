/*
 * Matches events outside battles against the triggers that open and close tutorial dialogs. The
 * caller puts what it knows about the event into a BaseTriggerQuery and passes it to Is, which
 * compares it with the trigger's own properties and changes none of them.
 */
namespace Kesh.Content.Facts;

/// <summary>Describes what happened outside battles. Parts that are null match any trigger.</summary>
public readonly record struct BaseTriggerQuery(
    string? ClosedScreen = null, string? OpenedScreen = null, Func<ButtonName, bool>? Click = null, string? DialogName = null);

/// <summary>The event that opens a tutorial dialog outside battles. Windows are given by their names.</summary>
public sealed class BaseShowTriggerInfo
{
    /// <summary>
    /// Value 3 means something else in BaseHideTriggerInfo.TriggerType, so don't cast between the
    /// two enums.
    /// </summary>
    public enum TriggerType { ScreenOpened = 0, ScreenClosed = 1, ButtonClick = 2, TutorialDialogClosedByScreenTap = 3 }

    public TriggerType Type { get; set; }

    public string ScreenOpenedScreenType { get; set; } = "";

    public string ScreenClosedScreenType { get; set; } = "";

    public ButtonName? ButtonSelector { get; set; }

    public string ClosedByTapDialogName { get; set; } = "";

    /// <summary>
    /// A null part is replaced by the trigger's own value, so its comparison holds. An empty screen
    /// name isn't a wildcard: it matches only triggers whose name is empty too. An empty DialogName
    /// is one. A query with Click fails if ButtonSelector is null.
    /// </summary>
    public bool Is(TriggerType? trigger, BaseTriggerQuery query) =>
        (trigger ?? Type) == Type
        && (query.ClosedScreen ?? ScreenClosedScreenType) == ScreenClosedScreenType
        && (query.OpenedScreen ?? ScreenOpenedScreenType) == ScreenOpenedScreenType
        && (query.Click is null || (ButtonSelector != null && query.Click(ButtonSelector)))
        && (string.IsNullOrEmpty(query.DialogName) || query.DialogName == ClosedByTapDialogName);
}

/// <summary>The event that closes a tutorial dialog outside battles.</summary>
public sealed class BaseHideTriggerInfo
{
    public enum TriggerType { ScreenOpened = 0, ScreenClosed = 1, ButtonClick = 2, ScreenTap = 3 }

    public TriggerType Type { get; set; }

    public string ScreenOpenedScreenType { get; set; } = "";

    public string ScreenClosedScreenType { get; set; } = "";

    public ButtonName? ButtonSelector { get; set; }

    /// <summary>
    /// DialogName is ignored here, so setting it doesn't narrow the match.
    /// </summary>
    public bool Is(TriggerType? trigger, BaseTriggerQuery query) =>
        (trigger ?? Type) == Type
        && (query.ClosedScreen ?? ScreenClosedScreenType) == ScreenClosedScreenType
        && (query.OpenedScreen ?? ScreenOpenedScreenType) == ScreenOpenedScreenType
        && (query.Click is null || (ButtonSelector != null && query.Click(ButtonSelector)));
}
