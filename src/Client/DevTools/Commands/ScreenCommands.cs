using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Results;
using Kesh.Client.Foundation;
using Kesh.Client.Meta.Home;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Platform;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Runtime;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Show any screen without the way to it.</summary>
internal static class ScreenCommands
{
    public static void Register()
    {
        ConsoleCommands.Add("close_all_popups", "close all popups", CloseAllPopups, ConsoleCategory.Common, ConsoleSection.Tools);
        ConsoleCommands.Add(
            "dump_screens", "dump all screens", static () => Streams.Raise(UiEvent.DumpScreens), ConsoleCategory.Common, ConsoleSection.Tools);
        ConsoleCommands.Add(
            "net_error", "Окно ошибки сети", static () => Streams.Raise(UiEvent.NetworkError), ConsoleCategory.Screens, ConsoleSection.Screen);
        AddScreen("daily", "show daily rewards", static () => ScreenType.DailyBonus.Open());
        AddScreen("reward", "Show reward screen", static () => ScreenType.Reward.Open());
        AddScreen("adventure", "show adventure window", static () => ScreenType.EventQuest.Open());
        AddScreen("league", "show league window", static () => ScreenType.NewLeague.Open(
            ConsoleCommands.Get<Storage>().FindLeagueByRating(ConsoleCommands.Get<UserInfo>().RatingMax.Value)));
        AddScreen("main_menu_home", "activate home tab", static () => MainMenuTabs.Home.Activate());
        AddScreen("main_menu_deck", "activate deck tab", static () => MainMenuTabs.Deck.Activate());
        ConsoleCommands.Add(
            "main_menu_bank", "activate bank tab at a section: 1 offers, 2 event, 4 today, 8 chests, 16 gems, 32 gold, 0 as it likes",
            static (int section) => MainMenuTabs.Bank.Activate(new MainMenuTabsEx.BankMenuTabContext { Section = (BankSection)section }),
            ConsoleCategory.Screens, ConsoleSection.Screen);
        AddScreen("show_castle_levelup", "Окно увеличения уровня замка", static () =>
        {
            ScreenType.NewCastleLevel.Open(new NewCastleLevelWindow.Context { NewLevel = 4 });
            ScreenType.NewCastleLevel.Open(new NewCastleLevelWindow.Context { NewLevel = 5 });
        });
        AddScreen("show_fight_rewards", "Окно награды за бой", ShowFightRewards);
        ConsoleCommands.Add("open", "open window by screen name", Open);
        ConsoleCommands.Add("open_url", "Opens URL", static (string address) => ConsoleCommands.Get<IAppLinks>().OpenBrowser(address));
    }

    private static void AddScreen(string name, string help, Action show) =>
        ConsoleCommands.Add(name, help, show, ConsoleCategory.Screens, ConsoleSection.Screen);

    private static void ShowFightRewards()
    {
        if (ScreenType.FightRewardsCoop.Exists())
        {
            ScreenType.FightRewardsCoop.Open(new FightRewardsContext(FightResultType.Victory, static () => { }));
        }
        else
        {
            Log.Info("it works only in fight");
        }
    }

    /// <summary>Back to the scene's own screen.</summary>
    public static void CloseAllPopups()
    {
        Streams.Raise(DebugEvent.CloseAllPopups);
        var isBattle = ConsoleCommands.Get<AppContext>().AppPhase.Value == AppPhase.Battle;
        UIController.GoBackToScreen(isBattle ? ScreenType.HudNew : ScreenType.Home);
    }

    private static void Open(string screenName)
    {
        var name = Enum.GetNames<ScreenType>().FirstOrDefault(known => known.Equals(screenName.Trim(), StringComparison.OrdinalIgnoreCase));
        if (name == null)
        {
            Log.Error($"Screen {screenName} not found!");
            return;
        }

        CloseAllPopups();
        try
        {
            Enum.Parse<ScreenType>(name).Open();
        }
        catch (Exception error)
        {
            // Many screens need to be told what to show.
            Log.Info($"#console# {name} doesn't open by itself: {error.Message}");
        }
    }
}
