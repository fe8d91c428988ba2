namespace Kesh.Content.Facts;

public enum DialogPosition { Top = 0, Center = 1, Bottom = 2, Battle = 3 }

public enum DialogSize { Small = 0, Large = 1 }

public enum HandType { None = 0, AnimateFromCellToCell = 3, ScreenButton = 4, AnimateFromDeckToCell = 5, Cell = 6 }

public enum MaskType { None = 0, TwoCells = 1, FromDeckToCell = 4, ThreeCells = 5, ScreenButton = 6, OneCell = 7, NeighboursAndButton = 8 }

public enum UiBlockerType { None = 0, AroundScreenButton = 1 }

/// <summary>A dialog of the tutorial, usually with a speech bubble.</summary>
public abstract class DialogInfo
{
    /// <summary>The name by which triggers and tasks refer to the dialog.</summary>
    public string TechnicalName { get; set; } = "";

    /// <summary>Whether to show no speech bubble. The dialog's <see cref="Properties"/> still apply.</summary>
    public bool HideDialog { get; set; }

    public string PhraseCode { get; set; } = "";

    public DialogPosition Position { get; set; }

    public DialogSize Size { get; set; }

    public DialogProperties Properties { get; set; } = new();
}

/// <summary>A tutorial dialog outside battles.</summary>
public sealed class BaseDialogInfo : DialogInfo
{
    public BaseShowTriggerInfo ShowTrigger { get; set; } = new();

    public BaseHideTriggerInfo HideTrigger { get; set; } = new();
}

/// <summary>A tutorial dialog in a battle.</summary>
public sealed class BattleDialogInfo : DialogInfo
{
    public BattleShowTriggerInfo ShowTrigger { get; set; } = new();

    public BattleHideTriggerInfo HideTrigger { get; set; } = new();
}

/// <summary>
/// What a dialog does besides showing its text, such as what it disables, points at and leaves uncovered.
/// </summary>
public sealed class DialogProperties
{
    public bool DisableUnitMoving { get; set; }

    public bool DisableUnitInfo { get; set; }

    public bool DisableUnitSelling { get; set; }

    public bool DisableFightButton { get; set; }

    public bool DisableSummonClick { get; set; }

    public bool DisableSummonDrag { get; set; }

    public bool DisablePings { get; set; }

    public bool ShowHeartsArrow { get; set; }

    public bool ShowTapHint { get; set; }

    public bool TriggerTeammateBotLogicOnHide { get; set; }

    /// <summary>
    /// Delay before a dialog in a battle appears, in seconds. What the dialog disables is already disabled during the
    /// delay.
    /// </summary>
    public float AppearDelay { get; set; }

    public HandType HandType { get; set; }

    public Cell From { get; set; }

    public Cell To { get; set; }

    public ButtonName? HandTypeScreenButtonSelector { get; set; }

    public Cell AnimateFromDeckToCellCoords { get; set; }

    public Cell CellCoords { get; set; }

    public bool RotatedHand { get; set; }

    public bool RotatedHandVertical { get; set; }

    public bool PlayHandAnimation { get; set; } = true;

    public MaskType MaskType { get; set; }

    public Cell Cell1 { get; set; }

    public Cell Cell2 { get; set; }

    public Cell Cell3 { get; set; }

    public ButtonName? MaskScreenButtonSelector { get; set; }

    public UiBlockerType UiBlockerType { get; set; }

    public ButtonName? UiBlockerTypeButtonSelector { get; set; }
}

/// <summary>Identifies a button by its window and its role, and if given also by its id or tag.</summary>
public sealed record ButtonName(string Screen, string Role, string? Id = null, string? Tag = null);
