using Kesh.Client.DevTools;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;

namespace Kesh.Ui.Tool.Motion;

/// <content>Scenes of the home screen and its windows.</content>
internal static partial class MotionScenes
{
    /// <summary>The game starts, and the popups of a new day open one after the other.</summary>
    private static void Start(FilmedGame game)
    {
        game.Run("set_rating 900");
        game.Roll();
        Tweaks.Instance.SkipPopupsOnStart = false;
        DebugLogConsole.Run("reload");
        var days = game.WaitFor(ScreenType.DailyBonus, 1.5).GetContainer(ContainerRole.Common)!.Instances;
        game.Click(days[0], ButtonRole.Select);
        game.Until(static () => !ScreenType.DailyBonus.IsOpened(), "the end of the treat");
        game.Wait(2);
        CloseTop(game);
        game.Wait(1.5);
    }

    /// <summary>Two popups open by themselves, one after the other.</summary>
    private static void ClosePopups(FilmedGame game)
    {
        game.Wait(1);
        var queue = game.Get<ScreenQueueController>();
        queue.Add(ScreenType.PopupPVEUnlocked);
        queue.Add(ScreenType.NewLeague, game.User.Storage.SortedLeagues[1]);
        game.WaitFor(ScreenType.PopupPVEUnlocked, 1.5);
        game.Roll();
        CloseTop(game);
        game.WaitFor(ScreenType.NewLeague, 1.5);
        CloseTop(game);
        game.Wait(1.5);
    }

    /// <summary>
    /// A season ends while the player is at home. Then popups open that most players rarely see.
    /// </summary>
    private static void ReadNews(FilmedGame game)
    {
        game.Run("set_rating 900");
        game.Wait(1);
        CloseTop(game);
        game.Wait(1);
        game.Roll();
        var rewards = Amf.NewArray();
        rewards["0"] = new Amf { ["choice"] = "money", ["money"] = 50, ["moneyType"] = (int)MoneyId.Gold };
        Streams.Raise(SyncEvent.SeasonEnd, new Amf { ["bonusLog"] = rewards, ["seasonLastRatingMax"] = 5000 });
        game.WaitFor(ScreenType.Reward);
        SkipRewards(game);
        var queue = game.Get<ScreenQueueController>();
        var storage = game.User.Storage;
        queue.Add(ScreenType.PopupAlert, new AlertContext(storage.GetPhrase("LostDuel_title"), storage.GetPhrase("LostDuel_free"), null));
        queue.Add(ScreenType.NewChestPopup);
        queue.Add(ScreenType.PopupLike);
        foreach (var popup in new[] { ScreenType.PopupAlert, ScreenType.NewChestPopup, ScreenType.PopupLike })
        {
            game.WaitFor(popup);
            CloseTop(game);
        }

        game.Wait(1.5);
    }

    /// <summary>
    /// The player comes home from the duel that takes them to the next league. Their rewards fly to the counters before
    /// the popup opens.
    /// </summary>
    private static void ReachLeague(FilmedGame game)
    {
        game.Run("set_rating 190");
        StartDuel(game);
        Streams.Raise(DebugEvent.WinFight);
        game.Click(ScreenType.FightFinishDuel, ButtonRole.Ok, 2);
        game.WaitFor(ScreenType.FightRewardsDuel, 2);
        game.Roll();
        game.Click(ScreenType.FightRewardsDuel, ButtonRole.Continue, 0.2);
        foreach (var popup in new[] { ScreenType.NewLeague, ScreenType.NewChestPopup })
        {
            game.WaitFor(popup);
            CloseTop(game);
        }

        game.Wait(1.5);
    }

    /// <summary>Closes the popup that is on top, if there is one.</summary>
    private static void CloseTop(FilmedGame game)
    {
        if (game.TopScreen != ScreenType.Home && Window.GetWindow(game.TopScreen) is { } popup)
        {
            var buttons = new[] { ButtonRole.Exit, ButtonRole.Close, ButtonRole.Cancel, ButtonRole.Ok }.Select(popup.GetButton);
            game.Click(buttons.First(static button => button != null)!.Button.Node);
        }
    }

    private static void ChangeTabs(FilmedGame game)
    {
        game.Wait(1);
        game.Roll();
        foreach (var tab in new[] { MainMenuTabs.Deck, MainMenuTabs.Bank, MainMenuTabs.Home })
        {
            game.Recorder!.Mark($"{tab}");
            tab.Activate();
            game.Wait(1.5);
        }

        // An impatient player changes the tab again before the page has arrived.
        foreach (var tab in new[] { MainMenuTabs.Deck, MainMenuTabs.Home, MainMenuTabs.Deck, MainMenuTabs.Bank })
        {
            game.Recorder!.Mark($"{tab}");
            tab.Activate();
            game.Wait(0.1);
        }

        game.Wait(1);
    }

    /// <summary>
    /// The player clicks what is still locked, and opens the menu before the explanations have disappeared.
    /// </summary>
    private static void ReadNotices(FilmedGame game)
    {
        game.Wait(1);
        game.Roll();
        var tabs = UIController.GetScreenInfo(ScreenType.Base)!.Views.OfType<MainMenuWindow>().Single();
        game.Click(tabs.GetButton(ButtonRole.Line2)!.Button.Node);
        game.Click(ScreenType.Home, ButtonRole.Coop, 0.7);
        game.Click(ScreenType.Home, ButtonRole.Coop, 0.7);
        game.Click(ScreenType.Home, ButtonRole.Menu, 0.7);
        game.Wait(3);
    }

    private static void OpenMenu(FilmedGame game)
    {
        game.Wait(1);
        game.Roll();
        game.Click(ScreenType.Home, ButtonRole.Menu, 0.2);
        game.Wait(1.2);
        game.Click(game.Stage.Size / 2, "click beside the menu");
        game.Wait(1);
    }

    private static void ChangeLanguage(FilmedGame game)
    {
        game.Wait(1);
        game.Roll();
        DebugLogConsole.Run($"set_language {(game.User.PrefsData.Lang == "ru" ? 1 : 2)}");
        game.Wait(0.5);
        game.Until(() => game.IsHome, "home");
        game.Wait(1);
    }

    private static void ChangeSettings(FilmedGame game)
    {
        game.Wait(1);
        game.Roll();
        ScreenType.Settings.Open();
        game.Wait(1);
        game.Click(ScreenType.Settings, ButtonRole.Lang, 0.2);
        game.Wait(1);
        CloseTop(game);
        game.Wait(1);
        CloseTop(game);
        game.Wait(1);
    }

    /// <summary>The server is gone for a moment, and the player tries twice to connect.</summary>
    private static void Reconnect(FilmedGame game)
    {
        game.Wait(1);
        game.Roll();
        game.LoseServer();
        game.Click(ScreenType.PopupNetworkError, ButtonRole.Ok, 1.5);
        game.WaitFor(ScreenType.PopupNetworkError, 1.5);
        game.StartServer();
        game.Click(ScreenType.PopupNetworkError, ButtonRole.Ok);
        game.WaitFor(ScreenType.Home, 1.5);
    }

    /// <summary>The game starts during maintenance, which then ends.</summary>
    private static void WaitForMaintenance(FilmedGame game)
    {
        game.LoseServer();
        game.StartServer(TimeSpan.FromSeconds(8));
        game.Roll();
        DebugLogConsole.Run("reload");
        game.WaitFor(ScreenType.TechWorks);
        game.WaitFor(ScreenType.Home);
    }
}
