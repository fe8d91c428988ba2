namespace Kesh.Client.DevTools.UiTests;

/// <summary>
/// Types of steps in scripted tests. Most fields of <see cref="TestifyStep"/> are named after the step type that uses
/// them.
/// </summary>
public enum StepType
{
    Unknown = 0, FullReconnect = 1, WaitSeconds = 2, WaitWindowOpened = 3, ClickWindowButton = 4, CheckText = 5, CheckInputText = 6,
    SetInputText = 7, CheckImageSprite = 8, CheckDropdown = 9, SetDropdown = 10, CheckToggle = 11, SetToggle = 12, IsPlayingMusic = 13,
    CheckWindowOpened = 14, UserWipe = 15, UserImport = 16, ExecuteCommand = 17, CheckVideoPlayer = 18, SetLanguage = 19, RunCase = 20,
    Scroll = 21, WaitForRoundFinished = 22, WaitForFightFinished = 23, AddCards = 24, AddCurrency = 25, IsPlayingSounds = 26,
    SetRating = 27, AddOffer = 28, CollectBP = 29, CollectLeaguesReward = 30, ClosePopups = 31, Touch = 32,
}
