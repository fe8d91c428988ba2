using Kesh.Client.Ui.Gestures;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Events;

namespace Kesh.Client.Meta.Home.Tabs;

/// <summary>Changes the tab of home. Use this instead of opening a tab's window directly.</summary>
public static class MainMenuTabsEx
{
    /// <summary>
    /// Windows that stay open when the tab changes. The windows of the tabs themselves also stay open, because the old
    /// tab still has to slide out.
    /// </summary>
    private static readonly ScreenType[] Lasting = [ScreenType.TutorialDialog, ScreenType.Base, ScreenType.MainMenu];

    public static ScreenType GetScreenType(this MainMenuTabs tab) => tab switch
    {
        MainMenuTabs.Bank => ScreenType.Bank,
        MainMenuTabs.Deck => ScreenType.Deck,
        MainMenuTabs.Home => ScreenType.Home,
        _ => ScreenType.Undefined,
    };

    /// <summary>Shows a tab and closes the windows above it.</summary>
    public static void Activate(this MainMenuTabs tab, MainMenuTabsContext? context = null)
    {
        if (tab is not (MainMenuTabs.Bank or MainMenuTabs.Deck or MainMenuTabs.Home))
        {
            throw new ArgumentOutOfRangeException(nameof(tab), tab, null);
        }

        // Closing a window may open another one. This doesn't disturb the loop, because GetOpenedScreens returns a copy
        // of the list.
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

        if (Window.GetWindow(tab.GetScreenType()) is SwitchableWindow { IsLeaving: true })
        {
            // The player returns to a tab that still slides out. Otherwise, it would be open twice.
            tab.GetScreenType().Close();
        }

        // The new tab must be open before the bar tells both tabs to slide.
        tab.GetScreenType().Open(tab == MainMenuTabs.Bank ? context : null);
        Streams.Raise(UiEvent.MainMenuTabActivated, tab);
    }

    /// <summary>
    /// Opens the bank at the section that sells gold or gems. For any other currency, opens it at the special offers.
    /// Does nothing if the bank is disabled.
    /// </summary>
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

    /// <summary>Base class for the data that the bank's window can receive when it opens.</summary>
    public abstract class MainMenuTabsContext;

    public sealed class BankMenuTabContext : MainMenuTabsContext
    {
        public BankSection Section { get; init; }

        public Action? OnOpen { get; init; }
    }
}
