/*
 * Holds the settings of a step as plain data, which `StepActions` reads, and `TestifyCase` too for
 * nested tests. `Type` decides which properties count, and the others have no effect. Several
 * values exist twice, as a number and as an alias, and `IsAlias` takes part in choosing between
 * them. The tests come from a JSON file, so a renamed property can leave values in existing tests
 * unread.
 */
using Kesh.Client.Ui.Links;

namespace Kesh.Client.DevTools.UiTests;

/// <summary>A step of a scripted test. Each type of step uses only some of the fields.</summary>
public sealed class TestifyStep
{
    public StepType Type { get; set; }

    public float Seconds { get; set; }

    /// <summary>
    /// The selector's id can be an alias.
    /// </summary>
    public ButtonSelector ClickButtonSelector { get; set; } = new();

    public TextSelector CheckTextSelector { get; set; } = new();

    public string CheckTextExpectedText { get; set; } = "";

    /// <summary>Whether the expected text is the code of a phrase.</summary>
    public bool CheckTextExpectedByKey { get; set; }

    /// <summary>
    /// Reverses the check: the step passes if the text differs from the expected one.
    /// </summary>
    public bool TextNotEqual { get; set; }

    public ImageSelector CheckImageSelector { get; set; } = new();

    /// <summary>
    /// Chooses `ImageSpriteName`, which can be an alias, instead of `CheckImageSprite`, which
    /// can't.
    /// </summary>
    public bool CheckImageSpriteByName { get; set; }

    /// <summary>Name of the expected picture, such as "ui/dot-on".</summary>
    public string CheckImageSprite { get; set; } = "";

    public string ImageSpriteName { get; set; } = "";

    public bool NotEqual { get; set; }

    public TextInputSelector CheckTextInputSelector { get; set; } = new();

    public string CheckInputExpectedText { get; set; } = "";

    /// <summary>
    /// Whether the step can contain aliases. The test's category defines the texts and numbers that they stand for.
    /// </summary>
    public bool IsAlias { get; set; }

    /// <summary>
    /// Checks the length instead of the text, so `CheckInputExpectedText` is ignored.
    /// </summary>
    public bool CheckInputTextLen { get; set; }

    public int CheckInputTextExpectedLen { get; set; }

    public bool InputTextNotEqual { get; set; }

    public TextInputSelector SetTextInputSelector { get; set; } = new();

    public string SetInputText { get; set; } = "";

    public DropdownSelector CheckDropdownSelector { get; set; } = new();

    /// <summary>
    /// A text rather than a number, so that it can be an alias.
    /// </summary>
    public string CheckDropdownIndex { get; set; } = "";

    public DropdownSelector SetDropdownSelector { get; set; } = new();

    /// <summary>
    /// A whole number or its alias; an empty text stands for 0.
    /// </summary>
    public string SetDropdownIndex { get; set; } = "";

    public ToggleSelector CheckToggleSelector { get; set; } = new();

    public bool CheckToggleValue { get; set; }

    public ToggleSelector SetToggleSelector { get; set; } = new();

    public bool SetToggleValue { get; set; }

    public bool IsPlayingMusic { get; set; }

    public bool IsPlayingSounds { get; set; }

    public ScreenType CheckScreenTypeValue { get; set; }

    /// <summary>
    /// Reverses the check: the step passes if the window is closed.
    /// </summary>
    public bool CheckWindowIsClosed { get; set; }

    public int LeaguesRewardPresetId { get; set; }

    public string LeaguesRewardPresetAlias { get; set; } = "";

    public int CollectBPPresetId { get; set; }

    public string CollectBPPresetAlias { get; set; } = "";

    public int AddOfferPresetId { get; set; }

    public string AddOfferPresetAlias { get; set; } = "";

    public int UserImportPresetId { get; set; }

    public string UserImportPresetAlias { get; set; } = "";

    public string ExecuteCommandStr { get; set; } = "";

    public VideoPlayerSelector CheckVideoPlayerSelector { get; set; } = new();

    /// <summary>
    /// If true, the player only has to exist, and its clip's name isn't checked.
    /// </summary>
    public bool CheckVideoPlayerExistence { get; set; }

    public string CheckVideoPlayerName { get; set; } = "";

    public ScreenType WaitScreenType { get; set; }

    public LanguageSelectInfo Language { get; set; } = new();

    /// <summary>
    /// The test that a `RunCase` step runs. Its errors are added to those of the outer test, the
    /// category's first steps aren't repeated, and the outer test's time limit covers it.
    /// </summary>
    public TestifyCase? Case { get; set; }

    /// <summary>
    /// How many times `Case` runs; with 0 or less it doesn't run.
    /// </summary>
    public int Count { get; set; } = 1;

    public ScrollerSelector ScrollerSelector { get; set; } = new();

    /// <summary>Position in the list, from 0 for the first row to 1 for the last.</summary>
    public float ScrollValue { get; set; }

    public string AddCardId { get; set; } = "";

    public int AddCardsAmount { get; set; }

    /// <summary>
    /// Replaces `AddCardsAmount` whenever `IsAlias` is on, so it must then lead to a whole number.
    /// </summary>
    public string AddCardsAmountAlias { get; set; } = "";

    public MoneySelectInfo MoneySelectInfo { get; set; } = new();

    public int Money { get; set; }

    /// <summary>
    /// Replaces `Money` only if `IsAlias` is on and this isn't empty.
    /// </summary>
    public string MoneyAlias { get; set; } = "";

    public int SetRating { get; set; }

    public string SetRatingAlias { get; set; } = "";

    /// <summary>
    /// Chooses the relative coordinates, which are multiplied by the stage's size, instead of
    /// `TouchX` and `TouchY`.
    /// </summary>
    public bool IsRelativeCoords { get; set; }

    /// <summary>Duration of the touch, in frames.</summary>
    public int TouchDuration { get; set; } = 3;

    public int TouchX { get; set; }

    public int TouchY { get; set; }

    /// <summary>
    /// Fraction of the stage's width: 0.25 on a stage 1000 wide gives 250.
    /// </summary>
    public float TouchXRelative { get; set; }

    public float TouchYRelative { get; set; }
}

public sealed class LanguageSelectInfo
{
    public int LanguageId { get; set; }
}

public sealed class MoneySelectInfo
{
    /// <summary>Id of the currency's record.</summary>
    public int MoneyId { get; set; }
}
