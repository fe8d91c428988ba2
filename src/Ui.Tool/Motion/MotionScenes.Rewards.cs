/*
 * Plays claims and purchases by driving the game's real windows with clicks. Each scene prepares
 * the account with console commands or opens the window it needs, calls Roll once, and then acts,
 * with waits in between so that animations can play out. Scenes that may end in a rewards window
 * hand over to SkipRewards, which the adventure and home scenes use as well. SkipRewards does not
 * wait for that window to open, so a caller has to wait first. CloseTop, from the home scenes,
 * clears popups that would cover the next button.
 */
using Kesh.Client.DevTools;
using Kesh.Client.Meta.Features.BattlePass;
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content.Economy;
using Kesh.Engine.Tree;

namespace Kesh.Ui.Tool.Motion;

/// <content>Scenes in which the player gets or buys something.</content>
internal static partial class MotionScenes
{
    /// <summary>The player claims the visible rewards in money, one right after the other.</summary>
    private static void ClaimMoney(FilmedGame game)
    {
        game.Run("set_rating 900");
        game.Wait(1);
        CloseTop(game);
        game.Click(ScreenType.Home, ButtonRole.League);
        var rows = game.WaitFor(ScreenType.Leagues, 2).GetScroller(ScrollerRole.Items)!.Data;
        game.Roll();
        // FindAll copies the matching rows before the first click, so the loop keeps its list even
        // if a claim changes the scroller's data. Rows without a cell have no button to click and
        // are left out.
        foreach (var row in rows.FindAll(static row => row.Role == ScrollerItemRole.Money && row.CellView != null))
        {
            game.Click(row.View!.GetButton(ButtonRole.Select)!.Button.Node);
            game.Wait(0.6);
        }

        game.Wait(2.5);
    }

    /// <summary>The player claims the first two rewards of the pass. One gives cards, the other one money.</summary>
    private static void ClaimInPass(FilmedGame game)
    {
        game.Run("add_tokens 1500");
        ScreenType.BattlePass.Open();
        game.WaitFor(ScreenType.BattlePass, 5);
        game.Roll();
        for (var stage = 1; stage <= 2; stage++)
        {
            // The row is looked up again for each stage, because the cells may have changed after
            // the previous claim. Cells without a reward view or data are passed over, and First
            // throws if the stage is not among the shown cells.
            var row = Window.GetWindow(ScreenType.BattlePass)!.GetScroller(ScrollerRole.Items)!.Scroller.ShownCells
                .Select(static cell => cell.Node.Get<BpRewardCellView>()).First(cell => cell?.Data?.Index == stage)!;
            game.Click(row.RewardItemLeft.Refs.GetButton(ButtonRole.Pick)!.Button.Node);
            game.Wait(3);
            SkipRewards(game);
        }
    }

    /// <summary>
    /// Upgrades the first available card. The commands come first, as they set up the card and the
    /// money, and the card is read again for the window after they have run.
    /// </summary>
    private static void Upgrade(FilmedGame game)
    {
        game.Run($"set_card {game.User.AvailCards[0].CardId} 2", "set_money 2 5000");
        ScreenType.CardPopupWithTopPanel.Open(new CardWindowContext { CardInfo = game.User.AvailCards[0], FullMode = true });
        game.Wait(1.5);
        game.Roll();
        // Single throws unless the screen has exactly one CardWindow among its views.
        var window = UIController.GetScreenInfo(ScreenType.CardPopupWithTopPanel)!.Views.OfType<CardWindow>().Single();
        game.Click(window.GetButton(ButtonRole.Upgrade)!.Button.Node);
        game.Wait(4);
    }

    private static void OpenChest(FilmedGame game)
    {
        game.Run("reward_all");
        // If the rewards window were not open after this wait, SkipRewards would click nothing.
        game.Wait(0.3);
        game.Roll();
        SkipRewards(game);
    }

    /// <summary>The player claims two tasks of the career. One gives cards, the other one money.</summary>
    private static void ClaimErrands(FilmedGame game)
    {
        game.Run("skip_stage_to 2", "complete_career_quest");
        ScreenType.Quests.Open();
        game.Click(ScreenType.Quests, ButtonRole.Challenge);
        game.Wait(1.5);
        game.Roll();
        Take();
        SkipRewards(game);
        DebugLogConsole.Run("complete_career_quest");
        game.Wait(1);
        Take();
        CloseTop(game);
        game.Wait(1);

        // Finds the tasks anew on each call, as the first claim may have changed them. Inactive
        // instances are skipped, and First throws if no task is active.
        void Take()
        {
            var tasks = Window.GetWindow(ScreenType.Quests)!.GetContainer(ContainerRole.ChallengeItems)!.Instances;
            game.Click(tasks.First(static task => task.IsActive), ButtonRole.Take);
            game.Wait(3);
        }
    }

    /// <summary>The player claims the only task of the career's first stage, and gets the stage's reward.</summary>
    private static void ClaimLastErrand(FilmedGame game)
    {
        game.Run("complete_career_quest");
        ScreenType.Quests.Open();
        game.Click(ScreenType.Quests, ButtonRole.Challenge);
        game.Wait(1.5);
        game.Roll();
        game.Click(Window.GetWindow(ScreenType.Quests)!.GetContainer(ContainerRole.ChallengeItems)!.Instances[0], ButtonRole.Take);
        // Without this wait, SkipRewards could find the window still closed and return after its
        // final pause.
        game.WaitFor(ScreenType.Reward);
        SkipRewards(game);
    }

    /// <summary>The player claims two rewards of an event. The second one is a chest.</summary>
    private static void ClaimInEvent(FilmedGame game)
    {
        game.Run("set_rating 900", $"set_money {(int)MoneyId.EventPoints} 60");
        // Both conditions must hold before the event opens: the event is in the collection, and
        // the points from the command have arrived.
        game.Until(() => game.User.AdventureCollection.Count == 1 && game.User.EventPoints.Value == 60, "the event");
        game.Wait(1);
        CloseTop(game);
        game.Wait(1);
        game.Roll();
        ScreenType.EventQuest.Open();
        game.WaitFor(ScreenType.InfoBubble);
        // A twentieth of the stage lies close to its origin, for example at (80, 45) on a stage of
        // 1600 by 900.
        game.Click(game.Stage.Size / 20, "click beside the bubble");
        foreach (var reward in new[] { InnerRefRole.FirstRewardItem, InnerRefRole.SecondRewardItem })
        {
            game.Wait(1);
            game.Click(Window.GetWindow(ScreenType.EventQuest)!.GetInnerRef(reward)!.GetButton(ButtonRole.Select)!.Button.Node);
            game.Wait(2.5);
        }

        // Called once after the loop, since the chest comes second.
        SkipRewards(game);
    }

    /// <summary>
    /// Opens the first shown letter, takes what is attached and then removes the letter. The list
    /// needs at least one letter.
    /// </summary>
    private static void ReadMail(FilmedGame game)
    {
        game.Wait(1);
        game.Roll();
        ScreenType.MailList.Open();
        var letters = game.WaitFor(ScreenType.MailList).GetScroller(ScrollerRole.MailListScroller)!.Scroller.ShownCells;
        game.Click(letters[0].Node, ButtonRole.OpenMessage);
        game.Click(ScreenType.MailMessage, ButtonRole.Take);
        game.Wait(2.5);
        game.Click(ScreenType.MailMessage, ButtonRole.Remove);
        game.Wait(1);
    }

    /// <summary>The player buys gems, and a chest with keys.</summary>
    private static void Buy(FilmedGame game)
    {
        game.Run("set_money 4 50");
        game.Roll();
        MainMenuTabs.Bank.Activate(new MainMenuTabsEx.BankMenuTabContext { Section = BankSection.Gems });
        game.Wait(1.5);
        game.Click(ItemsOf(ContainerRole.Gems)[2], ButtonRole.Select);
        game.Click(ScreenType.PhoneStore, ButtonRole.Ok);
        game.Wait(4);
        MainMenuTabs.Bank.Activate(new MainMenuTabsEx.BankMenuTabContext { Section = BankSection.Chests });
        game.Wait(1.5);
        game.Click(ItemsOf(ContainerRole.Chests)[0], ButtonRole.Select);
        game.Wait(1);
        // The purchase button is sought in whatever screen is on top, so the wait before it must
        // be long enough for the chest's window to open.
        game.Click(Window.GetWindow(game.TopScreen)!.GetButton(ButtonRole.Purchase)!.Button.Node);
        game.Until(() => ScreenType.Reward.IsOpened(), "the chest");
        SkipRewards(game);

        // Counts only active items, so that an index means a visible position: with one hidden
        // item in front of three active ones, index 2 is the last.
        static List<Node> ItemsOf(ContainerRole role) =>
            [.. Window.GetWindow(ScreenType.Bank)!.GetContainer(role)!.Instances.Where(static item => item.ActiveSelf)];
    }

    /// <summary>Clicks through the rewards window until it closes.</summary>
    private static void SkipRewards(FilmedGame game)
    {
        // The limit of 15 clicks keeps a window that stays open from holding up the scene forever.
        // After that, the scene simply goes on.
        for (var i = 0; i < 15 && ScreenType.Reward.IsOpened(); i++)
        {
            game.Wait(1.2);
            game.Click(game.Stage.Size / 2, "click");
        }

        game.Wait(1.5);
    }
}
