/*
 * Plays the home screen and its windows by script on a FilmedGame. A scene first brings about the
 * state it needs, with console commands or by opening a screen directly, then calls Roll and acts
 * by clicks, with pauses that leave time for the motion. Popups that may or may not be there are
 * left to CloseTop, which the scenes share.
 */
using Kesh.Client.DevTools;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Meta.Features.BattlePass;
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;

namespace Kesh.Desktop.Ui.Motion;

/// <content>Scenes of the home screen and its windows.</content>
internal static partial class MotionScenes
{
    /// <summary>The game starts, and the popups of a new day open one after the other.</summary>
    private static void Start(FilmedGame game)
    {
        game.Run("set_rating 900");
        game.Roll();
        // Must be off before the reload, because the popups that this scene is about open during
        // the start.
        Tweaks.Instance.SkipPopupsOnStart = false;
        DebugLogConsole.Run("reload");
        var days = game.WaitFor(ScreenType.DailyBonus, 1.5).GetContainer(ContainerRole.Common)!.Instances;
        game.Click(ButtonOf(days[0], ButtonRole.Select));
        game.Until(static () => !ScreenType.DailyBonus.IsOpened(), "the end of the treat");
        game.Wait(2);
        // Closes whatever popup came after the daily bonus, and does nothing if home is already on
        // top.
        CloseTop(game);
        game.Wait(1.5);
    }

    /// <summary>Two popups open by themselves, one after the other.</summary>
    private static void ClosePopups(FilmedGame game)
    {
        game.Wait(1);
        var queue = game.Get<ScreenQueueController>();
        // Both are queued before the wait, so the second can follow as soon as CloseTop has closed
        // the first.
        queue.Add(ScreenType.PopupPVEUnlocked);
        queue.Add(ScreenType.NewLeague, game.User.Storage.SortedLeagues[1]);
        game.WaitFor(ScreenType.PopupPVEUnlocked, 1.5);
        game.Roll();
        CloseTop(game);
        game.WaitFor(ScreenType.NewLeague, 1.5);
        CloseTop(game);
        game.Wait(1.5);
    }

    /// <summary>Closes the popup that is on top, if there is one.</summary>
    private static void CloseTop(FilmedGame game)
    {
        if (game.TopScreen != ScreenType.Home && Window.GetWindow(game.TopScreen) is { } popup)
        {
            // The order is a preference: a popup with both Cancel and Ok is left by Cancel.
            // Buttons are looked up only until one is found, and First throws if the popup has
            // none of the four.
            var buttons = new[] { ButtonRole.Exit, ButtonRole.Close, ButtonRole.Cancel, ButtonRole.Ok }.Select(popup.GetButton);
            game.Click(buttons.First(static button => button != null)!.Button.Node);
        }
    }

    /// <summary>
    /// Starts from home and comes back to it, so that each of the three tabs is entered once.
    /// </summary>
    private static void ChangeTabs(FilmedGame game)
    {
        game.Wait(1);
        game.Roll();
        foreach (var tab in new[] { MainMenuTabs.Deck, MainMenuTabs.Bank, MainMenuTabs.Home })
        {
            // Set before the tab changes, so that the mark stands at the beginning of its motion.
            game.Recorder!.Mark($"{tab}");
            tab.Activate();
            game.Wait(0.8);
        }
    }

    private static void OpenMenu(FilmedGame game)
    {
        game.Wait(1);
        game.Roll();
        game.Click(ScreenType.Home, ButtonRole.Menu, 0.2);
        game.Wait(1.2);
        // Half the stage's size is its centre, which has to be outside the menu for this click to
        // close it.
        game.Click(game.Stage.Size / 2, "click beside the menu");
        game.Wait(1);
    }

    /// <summary>The player claims two rewards in money within a second.</summary>
    private static void ClaimTwice(FilmedGame game)
    {
        game.Run("set_rating 900");
        game.Wait(1);
        // The new rating can bring up a popup, which would cover the league button.
        CloseTop(game);
        game.Click(ScreenType.Home, ButtonRole.League);
        game.WaitFor(ScreenType.Leagues, 2);
        game.Roll();
        for (var i = 0; i < 2; i++)
        {
            // Looked up again each time, so the second click goes to the button that is first
            // after the first claim.
            game.Click(ButtonsIn(ScreenType.Leagues, ButtonRole.Select).First());
            game.Wait(0.6);
        }

        game.Wait(2.5);
    }

    /// <summary>The player claims rewards of the pass until one of them is money.</summary>
    private static void ClaimInPass(FilmedGame game)
    {
        game.Run("add_tokens 1500");
        ScreenType.BattlePass.Open();
        game.WaitFor(ScreenType.BattlePass, 5);
        game.Roll();
        for (var stage = 1; stage <= 3; stage++)
        {
            // Finds the row by the index in its data, not by its place among the shown cells.
            // Cells without the view or without data are skipped, and First throws if the stage
            // isn't shown.
            var row = Window.GetWindow(ScreenType.BattlePass)!.GetScroller(ScrollerRole.Items)!.Scroller.ShownCells
                .Select(static cell => cell.Node.Get<BpRewardCellView>()).First(cell => cell?.Data?.Index == stage)!;
            game.Click(row.RewardItemLeft.Refs.GetButton(ButtonRole.Pick)!.Button.Node);
            game.Wait(3);
        }
    }

    private static void Upgrade(FilmedGame game)
    {
        // The command and the window below both use the first available card, so the card that is
        // prepared is the one that is upgraded.
        game.Run($"set_card {game.User.AvailCards[0].CardId} 2", "set_money 2 5000");
        ScreenType.CardPopupWithTopPanel.Open(new CardWindowContext { CardInfo = game.User.AvailCards[0], FullMode = true });
        game.Wait(1.5);
        game.Roll();
        // A screen can have several views, and the button is in the CardWindow. Single throws
        // unless there is exactly one.
        var window = UIController.GetScreenInfo(ScreenType.CardPopupWithTopPanel)!.Views.OfType<CardWindow>().Single();
        game.Click(window.GetButton(ButtonRole.Upgrade)!.Button.Node);
        game.Wait(4);
    }

    private static void OpenChest(FilmedGame game)
    {
        game.Run("reward_all");
        game.Wait(0.3);
        game.Roll();
        // Clicks until the reward screen has closed, however many steps it has. The limit of 12
        // keeps the scene from running forever if it stays open.
        for (var i = 0; i < 12 && ScreenType.Reward.IsOpened(); i++)
        {
            game.Wait(1.2);
            game.Click(game.Stage.Size / 2, "click");
        }

        game.Wait(1.5);
    }

    private static void ChangeLanguage(FilmedGame game)
    {
        game.Wait(1);
        game.Roll();
        // The argument depends on the current language: 1 if that is "ru", otherwise 2.
        DebugLogConsole.Run($"set_language {(game.User.PrefsData.Lang == "ru" ? 1 : 2)}");
        // Home may still be showing right after the command, and Until would then return at once.
        game.Wait(0.5);
        game.Until(() => game.IsHome, "home");
        game.Wait(1);
    }
}
