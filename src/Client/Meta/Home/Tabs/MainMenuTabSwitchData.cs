namespace Kesh.Client.Meta.Home.Tabs;

/// <summary>Describes a change from one tab to another.</summary>
/// <param name="From">The window of the old tab.</param>
/// <param name="To">The window of the new tab.</param>
/// <param name="SwipeRight">Whether the new tab is to the right of the old one.</param>
public readonly record struct MainMenuTabSwitchData(ScreenType From, ScreenType To, bool SwipeRight);
