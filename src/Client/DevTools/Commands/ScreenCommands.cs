/*
 * Registers console commands that open or close windows and switch tabs, and provides the helpers
 * OpenHere and CloseAllPopups, which RewardCommands uses too. Before a window is opened through
 * OpenHere or a tab through Activate, Demand checks that the current scene has the screen and
 * otherwise throws CommandRefused with a reason. Commands added through AddScreen first hide the
 * log window. The open command takes any screen name and returns to the home screen or the battle
 * before it opens that screen.
 */
using Kesh.Client.Battle.Match.Results;
using Kesh.Client.DevTools.Terminal;
using Kesh.Client.Foundation;
using Kesh.Client.Meta.Home;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Platform;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Events;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Commands that open, close or list windows, or open a web page.</summary>
internal static class ScreenCommands
{
    public static void Register()
    {
        ConsoleCommands.Add("close_all_popups", "close all popups", CloseAllPopups, ConsoleCategory.Common, ConsoleSection.Tools);
        // The event is raised inside TellForConsole, so that what its listeners log meanwhile is
        // marked as output of the console.
        ConsoleCommands.Add(
            "dump_screens", "dump all screens", static () => LogHistory.TellForConsole(static () => Streams.Raise(UiEvent.DumpScreens)),
            ConsoleCategory.Common, ConsoleSection.Tools);
        AddScreen("net_error", "Окно ошибки сети", static () => Streams.Raise(UiEvent.NetworkError));
        AddScreen("settings", "open settings", static () => OpenHere(ScreenType.Settings));
        AddScreen("daily", "show daily rewards", static () => OpenHere(ScreenType.DailyBonus));
        AddScreen("reward", "Show reward screen", static () => OpenHere(ScreenType.Reward), ConsoleSection.Reward);
        AddScreen("adventure", "show adventure window", static () => OpenHere(ScreenType.EventQuest));
        AddScreen("league", "show league window", static () => OpenHere(
            ScreenType.NewLeague, ConsoleCommands.Get<Storage>().FindLeagueByRating(ConsoleCommands.Get<UserInfo>().RatingMax.Value)));
        AddScreen("main_menu_home", "activate home tab", static () => Activate(MainMenuTabs.Home));
        AddScreen("main_menu_deck", "activate deck tab", static () => Activate(MainMenuTabs.Deck));
        // Added directly, because AddScreen takes only handlers without arguments. IsDefined
        // accepts just the values that BankSection declares, so a sum such as 1 + 2 = 3 is refused
        // unless the enum has a member for it.
        ConsoleCommands.Add(
            "main_menu_bank", "bank: 1 offers, 2 event, 4 today, 8 chests, 16 gems, 32 gold, 0 where there is news",
            static (int section) => Activate(MainMenuTabs.Bank, new MainMenuTabsEx.BankMenuTabContext
            {
                Section = Enum.IsDefined((BankSection)section) ? (BankSection)section : throw new CommandRefused($"The bank has no part {section}"),
            }),
            ConsoleCategory.Screens, ConsoleSection.Screen);
        // Asks for the same window twice in a row, for levels 4 and 5, without waiting for the
        // first to be closed.
        AddScreen("show_castle_levelup", "Окно увеличения уровня замка", static () =>
        {
            ScreenType.Console.Close();
            OpenHere(ScreenType.NewCastleLevel, new NewCastleLevelWindow.Context { NewLevel = 4 });
            OpenHere(ScreenType.NewCastleLevel, new NewCastleLevelWindow.Context { NewLevel = 5 });
        });
        AddScreen("show_fight_rewards", "Окно награды за бой", static () =>
            OpenHere(ScreenType.FightRewardsCoop, new FightRewardsContext(FightResultType.Victory, static () => { })));
        ConsoleCommands.Add("open", "open window by screen name", Open);
        ConsoleCommands.Add("inapp", "show in-game payments", static () => OpenHere(ScreenType.TestPayments));
        ConsoleCommands.Add("open_url", "Opens URL", static (string address) =>
        {
            if (!ConsoleCommands.Get<IAppLinks>().OpenBrowser(address))
            {
                throw new CommandRefused($"\"{address}\" is no page of the web");
            }
        });
    }

    /// <summary>
    /// Hides the log window before calling show, so it stays hidden even if show then refuses the
    /// command.
    /// </summary>
    private static void AddScreen(string name, string help, Action show, ConsoleSection section = ConsoleSection.Screen) =>
        ConsoleCommands.Add(name, help, () =>
        {
            LogWindow.Hide();
            show();
        }, ConsoleCategory.Screens, section);

    /// <summary>Opens a window. Refuses the command if the current scene doesn't have it.</summary>
    public static void OpenHere(ScreenType screen, object? context = null)
    {
        Demand(screen);
        screen.Open(context);
    }

    /// <summary>Refuses the command if the current scene doesn't have the window.</summary>
    public static void Demand(ScreenType screen)
    {
        if (!screen.Exists())
        {
            // Home exists only on base and HudNew only in a battle, so the one that exists tells
            // where the player is, and the missing window must belong to the other place. With
            // neither, no scene is ready yet.
            throw new CommandRefused(
                ScreenType.Home.Exists() ? "it works only in fight" : ScreenType.HudNew.Exists() ? "it works only on base" : "The game is loading");
        }
    }

    private static void Activate(MainMenuTabs tab, MainMenuTabsEx.MainMenuTabsContext? context = null)
    {
        // A tab is checked through the screen it belongs to, because Demand knows only screens.
        Demand(tab.GetScreenType());
        tab.Activate(context);
    }

    /// <summary>Closes all windows above the home screen or the battle.</summary>
    public static void CloseAllPopups()
    {
        var phase = ConsoleCommands.Get<AppContext>().AppPhase.Value;
        // Each phase but Battle falls back to Home. While the game is still loading, Demand then
        // refuses the command before anything is closed.
        var root = phase == AppPhase.Battle ? ScreenType.HudNew : ScreenType.Home;
        Demand(root);
        Streams.Raise(DebugEvent.CloseAllPopups);
        UIController.GoBackToScreen(root);
        if (phase == AppPhase.Base && !ScreenType.Home.IsOpened())
        {
            // The player was in another tab, such as the bank. Return to the home screen.
            MainMenuTabs.Home.Activate();
        }
    }

    private static void Open(string screenName)
    {
        // Compares with the declared names instead of parsing the input, because Enum.Parse would
        // also accept numbers. " settings " finds Settings, while "7" is refused. The name found
        // has the exact spelling that the parse below needs.
        var name = Enum.GetNames<ScreenType>().FirstOrDefault(known => known.Equals(screenName.Trim(), StringComparison.OrdinalIgnoreCase))
            ?? throw new CommandRefused($"Screen {screenName} not found!");
        var screen = Enum.Parse<ScreenType>(name);
        // Checked before CloseAllPopups, so that a refused command leaves the open windows as they
        // are.
        Demand(screen);
        CloseAllPopups();
        LogWindow.Hide();
        // The screen is opened without a context, and some windows can't work without one.
        // Whatever they throw becomes a refusal that keeps the error as its cause.
        try
        {
            screen.Open(unique: true);
        }
        catch (Exception error)
        {
            throw new CommandRefused($"{name} doesn't open by itself. It may have to be told what to show", error);
        }
    }
}
