using Kesh.Client.Ui.Gestures;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Events;

namespace Kesh.Client.Meta.Home.Tabs;

/// <summary>The one way to change the tab of home, whoever asks for it.</summary>
public static class MainMenuTabsEx
{
    /// <summary>These stay when a tab comes, next to the tabs themselves: the old one has yet to slide out.</summary>
    private static readonly ScreenType[] Lasting = [ScreenType.TutorialDialog, ScreenType.Base, ScreenType.MainMenu];

    public static ScreenType GetScreenType(this MainMenuTabs tab) => tab switch
    {
        MainMenuTabs.Bank => ScreenType.Bank,
        MainMenuTabs.Deck => ScreenType.Deck,
        MainMenuTabs.Home => ScreenType.Home,
        _ => ScreenType.Undefined,
    };

    /// <summary>Closes what lies over the tabs and shows this one.</summary>
    public static void Activate(this MainMenuTabs tab, MainMenuTabsContext? context = null)
    {
        if (tab is not (MainMenuTabs.Bank or MainMenuTabs.Deck or MainMenuTabs.Home))
        {
            throw new ArgumentOutOfRangeException(nameof(tab), tab, null);
        }

        // A list of its own: what closes may open others.
        foreach (var screen in UIController.GetOpenedScreens() ?? [])
        {
            if (!SwipeDetector.CompatibleScreens.Contains(screen) && !Lasting.Contains(screen))
            {
                screen.Close();
            }
        }

        if (!ScreenType.Base.IsOpened())
        {
            ScreenType.Base.Open();
        }

        // The new tab must be there when the bar tells who comes and who goes.
        tab.GetScreenType().Open(tab == MainMenuTabs.Bank ? context : null);
        Streams.Raise(UiEvent.MainMenuTabActivated, tab);
    }

    /// <summary>To where the currency is sold, if anything is.</summary>
    public static void GoToBank(Storage storage, int? money)
    {
        if (!storage.MobileBank.BankDisabledForAll)
        {
            MainMenuTabs.Bank.Activate(new BankMenuTabContext
            {
                Section = money switch
                {
                    (int)MoneyId.Gems => BankSection.Gems,
                    (int)MoneyId.Gold => BankSection.Gold,
                    _ => BankSection.SpecialOffers,
                },
            });
        }
    }

    /// <summary>What a tab is told when it opens.</summary>
    public abstract class MainMenuTabsContext;

    public sealed class BankMenuTabContext : MainMenuTabsContext
    {
        public BankSection Section { get; init; }

        public Action? OnOpen { get; init; }
    }
}
