namespace Kesh.Client.Meta.Home.Tabs;

/// <summary>The tabs of home, from left to right.</summary>
public enum MainMenuTabs : byte
{
    Unknown,
    Bank,
    Deck,
    Home,
}
