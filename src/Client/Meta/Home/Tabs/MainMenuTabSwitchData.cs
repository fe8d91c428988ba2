namespace Kesh.Client.Meta.Home.Tabs;

/// <summary>One tab slides out, another one in.</summary>
/// <param name="From">The screen of the tab that goes.</param>
/// <param name="To">The screen of the tab that comes.</param>
/// <param name="SwipeRight">The new tab lies further to the right.</param>
public readonly record struct MainMenuTabSwitchData(ScreenType From, ScreenType To, bool SwipeRight);
