/*
 * Drives a running client and its server with clicks, keys, commands and raised events, and
 * compares the reward windows with what the player then owns. A typical test starts the game, lets
 * a daily reward, a chest or a hand-built bonus open the reward screen, goes through it and
 * compares snapshots from Holdings or CountOwned. Several tests end the game and start it again,
 * so that the comparison uses state that was loaded anew. Waiting goes through WaitFor, Until and
 * StepSeconds, and many of the pauses are part of what is tested, because clicks count or don't
 * count depending on the time since the last change.
 */
using System.Numerics;
using Kesh.Client.App.Scenes;
using Kesh.Client.App.StartPopups;
using Kesh.Client.Foundation;
using Kesh.Client.Meta.Home.Counters;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Meta.Payments;
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Meta.Rewards.Chests;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Rewards;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Engine.Demos;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Net.Connection;
using Kesh.Server;
using R3;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Tests daily rewards, chests and other rewards. The player must really have what the game has shown, also after a
/// restart.
/// </summary>
public sealed class RewardTests : GameFixture
{
    /// <summary>
    /// Goes through two days, so that both the first reward and the one after a day has passed are
    /// checked. Each day is followed by two restarts: one on the same day, which must not offer the
    /// reward again, and one a day later, which must.
    /// </summary>
    [Fact]
    public void Each_day_gives_its_reward_once()
    {
        StartGame();
        for (var day = 0; day < 2; day++)
        {
            WaitFor(ScreenType.DailyBonus);
            var (currency, count) = ReadDay(day);
            // The expected total is fixed before the click, because afterwards the owned number
            // already contains the reward. With 100 owned and 50 on offer, both checks below
            // expect 150.
            var owned = CountOwned(currency) + count;
            TakeDay(day);
            if (currency == null)
            {
                // Cards appear in the rewards window.
                LookAtRewards();
            }

            WaitFor(ScreenType.Home);
            Assert.Equal(owned, CountOwned(currency));

            EndGame();
            StartGame();
            WaitFor(ScreenType.Home);
            // The daily window gets a second to appear. Without this wait, the check that it is
            // closed could pass merely because it was too early.
            StepSeconds(1);
            Assert.False(ScreenType.DailyBonus.IsOpened());
            Assert.Equal(owned, CountOwned(currency));
            // The day passes before the restart, so the start at the end of this round opens the
            // window that the next round waits for.
            Pass(TimeSpan.FromDays(1));
            EndGame();
            StartGame();
        }

        Assert.Empty(Errors);
    }

    [Fact]
    public void The_daily_rewards_of_the_second_week_are_given_as_they_are_shown()
    {
        // Seven claims, each followed by a day, use up the first week without its window.
        // ReadDay(0) then reads the first day of the calendar that DailyRewardId names after the
        // restart.
        StartAtHome();
        for (var day = 1; day <= 7; day++)
        {
            new GetDailyRewardCommand().Send();
            Pass(TimeSpan.FromDays(1));
        }

        EndGame();
        StartAtHome();
        ScreenType.DailyBonus.Open();
        var first = WaitFor(ScreenType.DailyBonus).GetContainer(ContainerRole.Common)!.Instances[0].Get<ReferenceView>()!;
        var (currency, count) = ReadDay(0);
        var owned = CountOwned(currency);
        // Cards and money have their numbers in different texts, so the role depends on the
        // currency. Only the end is compared, which allows for characters in front of the number.
        Assert.EndsWith($"{count}", first.GetText(currency == null ? TextRole.RandomCardCount : TextRole.MoneyCount)!.Value);
        TakeDay(0);
        if (currency == null)
        {
            LookAtRewards();
        }

        WaitFor(ScreenType.Home);
        Assert.Equal(owned + count, CountOwned(currency));
    }

    /// <summary>The chest is where the details had their button.</summary>
    [Fact]
    public void A_double_click_closes_the_details_of_the_weekly_chest_and_doesnt_open_them_again()
    {
        // Uses StartGame because the test needs the daily window that comes up at the start. Its
        // take button leads to the details of the chest.
        StartGame();
        Press(ScreenType.DailyBonus, ButtonRole.Take);
        var ok = WaitFor(ScreenType.Lootbox).GetButton(ButtonRole.Purchase)!.Button.Node;
        StepSeconds(1f);
        // The position is stored before the first click, since that click closes the window with
        // the button. The second click then hits whatever lies beneath at the same point, which is
        // the chest.
        var place = ScriptedHand.PlaceOf(ok);
        for (var click = 0; click < 2; click++)
        {
            var clicking = new ScriptedHand(Stage).Click(place);
            Until(() => clicking.IsCompleted, "a click");
            StepSeconds(0.2f);
        }

        // Leaves time for details that were opened again to show up, before the top screen is
        // checked.
        StepSeconds(1f);
        Assert.Equal(ScreenType.DailyBonus, Project.AppContext.TopScreen.Value);
    }

    /// <summary>
    /// The refusal is expected to be logged as an error, so this test looks for it in Errors and
    /// doesn't require the list to be empty.
    /// </summary>
    [Fact]
    public void A_chest_for_a_video_cant_be_opened_twice_in_a_row()
    {
        StartAtHome();
        var before = Holdings();
        OpenChest();
        LookAtRewards();
        var after = Holdings();
        // Makes sure that the first chest gave something. Otherwise the equality after the restart
        // would also hold if no chest had ever been booked.
        Assert.NotEqual(before, after);

        OpenChest();
        // Waiting for the refusal proves that the second request was answered. Only then does a
        // closed reward window mean that nothing was given.
        Until(() => Errors.Exists(static error => error.Contains("NO_REWARD")), "the refusal");
        Assert.False(ScreenType.Reward.IsOpened());
        EndGame();
        StartAtHome();
        Assert.Equal(after, Holdings());
    }

    /// <summary>The player has all copies that the upgrades of their cards need.</summary>
    [Fact]
    public void A_player_gets_gold_for_cards_that_they_do_not_need_and_keeps_it()
    {
        StartAtHome();
        RunCommands("all_cards");
        // The command works asynchronously, so the test waits until the player has as many cards
        // as the storage lists for the deck. Only then is the number of cards a stable base for
        // the comparison.
        Until(() => User.AvailCards.Count == User.Storage.Cards.Values.Count(static card => card.ShowInDeck), "all cards");
        StepSeconds(1);
        var (cards, gold, _) = Holdings();
        OpenChest();
        ClickThrough();
        var after = Holdings();
        // The chest's cards are surplus: the card count stays the same and the gold grows instead.
        Assert.Equal(cards, after.Cards);
        Assert.True(after.Gold > gold);
        EndGame();
        StartAtHome();
        Assert.Equal(after, Holdings());

        // Gold flies from the page with all rewards, and again from the two with the replaced cards. The shown amount
        // goes back to the old one when the first coins fly, and then only rises.
        var shown = new List<int>();
        var amounts = Stage.Root.GetInChildren<SceneLevel>()!.Level!.Get<WrappersContainer>();
        using var watching = amounts.Get(CurrencyType.Gold)!.Value.Subscribe(shown.Add);
        RunCommands("reward_overcap");
        ClickThrough();
        // Pairs each shown amount with the next one and allows exactly one fall. For example, 100,
        // 80, 90, 100 gives the pairs (100, 80), (80, 90) and (90, 100), of which only the first
        // one falls. A second fall would mean that the counter jumped back during the second
        // flight of coins.
        Assert.Single(shown.Zip(shown.Skip(1)), static step => step.Second < step.First);
        Assert.Equal(User.Gold.Value, shown[^1]);
        Assert.Empty(Errors);

        // The clicks hit the rewards and the list of cards with their replacements.
        void ClickThrough()
        {
            WaitFor(ScreenType.Reward);
            // Clicks the middle of the stage until the window closes by itself. The limit of 30
            // turns a window that no longer reacts into a failure with a message instead of an
            // endless loop.
            for (var clicks = 0; ScreenType.Reward.IsOpened(); clicks++)
            {
                Assert.True(clicks < 30, "Clicks on the rewards don't continue");
                var click = new ScriptedHand(Stage).Click(Stage.Size / 2f);
                Until(() => click.IsCompleted, "a click");
                StepSeconds(1f);
            }
        }
    }

    [Fact]
    public void Rewards_that_arrive_while_others_are_being_shown_appear_after_them()
    {
        StartAtHome();
        // Collects the counts in the order in which the windows close. Since the counts differ,
        // the list shows both a lost reward and a changed order.
        var closed = new List<int>();
        foreach (var count in (int[])[10, 20, 30])
        {
            var cards = new BonusInfo(User.Storage, new Amf { ["choice"] = "card", ["cardId"] = User.AvailCards[0].CardId, ["count"] = count });
            // All three are handed over without a step in between, so the second and third arrive
            // while the first one is unfinished.
            Get<RewardShower>().Show(new RewardContext([cards], User.Storage) { OnClose = () => closed.Add(count) });
        }

        for (var shown = 1; shown <= 3; shown++)
        {
            WaitFor(ScreenType.Reward);
            StepSeconds(1f);
            Press(ScreenType.Reward, ButtonRole.Overlay);
            // The callback is the sign that this reward has ended. The number of closed rewards
            // must match the round before the next window is awaited, or the old window could be
            // taken for the new one.
            Until(() => closed.Count == shown, "the end of a reward");
        }

        WaitFor(ScreenType.Home);
        Assert.Equal([10, 20, 30], closed);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Enter_Space_and_Escape_show_the_next_reward_but_only_once_while_they_are_held()
    {
        StartAtHome();
        // Three different currencies give three pages with different titles, so the title alone
        // tells which page is visible.
        var rewards = new List<BonusInfo>();
        foreach (var money in (MoneyId[])[MoneyId.Gold, MoneyId.Gems, MoneyId.Keys])
        {
            rewards.Add(new BonusInfo(User.Storage, new Amf { ["choice"] = "money", ["money"] = 10, ["moneyType"] = (int)money }));
        }

        ScreenType.Reward.Open(new RewardContext(rewards, User.Storage));
        var window = WaitFor(ScreenType.Reward);
        var shown = new List<string> { Shown() };
        foreach (var key in (Key[])[Key.Enter, Key.Space])
        {
            StepSeconds(1f);
            Stage.Send(new InputEvent(InputKind.KeyDown, Key: (int)key));
            // Imitates a held key, which sends further key-down events without a key-up: 20
            // repetitions at 0.1 seconds make two seconds. If repetitions counted, they would turn
            // more than one page.
            for (var repetition = 0; repetition < 20; repetition++)
            {
                StepSeconds(0.1f);
                Stage.Send(new InputEvent(InputKind.KeyDown, Key: (int)key));
            }

            Stage.Send(new InputEvent(InputKind.KeyUp, Key: (int)key));
            shown.Add(Shown());
        }

        // The titles at the start, after Enter and after Space must all differ, so each held key
        // has turned a page.
        Assert.Equal(3, shown.Distinct().Count());
        StepSeconds(1f);
        // From the last page, Escape leads to the overview of all results and doesn't close the
        // window yet. The next key closes it.
        Strike(Key.Escape);
        Assert.Equal(StateRole.Results, window.LastState);
        StepSeconds(2f);
        Strike(Key.Enter);
        Assert.False(ScreenType.Reward.IsOpened());

        string Shown() => window.GetInnerRef(InnerRefRole.Money)!.GetText(TextRole.Title)!.Value;
    }

    [Fact]
    public void A_player_who_taps_through_rewards_doesnt_start_a_duel_with_the_last_taps()
    {
        StartAtHome();
        // The button is looked up before the chest opens. The taps aim at it while the reward
        // window covers the home screen, as those of an impatient player would.
        var duel = Window.GetWindow(ScreenType.Home)!.GetButton(ButtonRole.Fight)!;
        OpenChest();
        WaitFor(ScreenType.Reward);
        var taps = 0;
        // Counts all taps, but ends only after five that left the reward window closed. At 0.4
        // seconds each, the player thus goes on tapping for about two seconds on the home screen,
        // and none of these taps may start a search.
        for (var tapsAfter = 0; tapsAfter < 5; taps++)
        {
            Assert.True(taps < 60, "The rewards have no end");
            Click(duel, ButtonRole.Fight);
            StepSeconds(0.4f);
            tapsAfter += ScreenType.Reward.IsOpened() ? 0 : 1;
        }

        Assert.Equal(ScreenType.Home, Project.AppContext.TopScreen.Value);
        StepSeconds(1f);
        // After a pause the same click must work. This shows that the earlier taps were held back
        // and that the button itself isn't dead.
        Click(duel, ButtonRole.Fight);
        Until(() => Project.AppContext.TopScreen.Value != ScreenType.Home, "the search");
    }

    [Fact]
    public void A_double_click_on_a_purchase_doesnt_skip_the_first_reward()
    {
        StartAtHome();
        // The list has the form of a server reply with numbered entries and passes through
        // TakeRewards, as a purchase's rewards would. The amounts 5 and 7 differ, so the text
        // shows which reward is visible.
        var log = Amf.NewArray();
        log["0"] = new Amf { ["choice"] = "money", ["money"] = 5, ["moneyType"] = (int)MoneyId.Gold };
        log["1"] = new Amf { ["choice"] = "money", ["money"] = 7, ["moneyType"] = (int)MoneyId.Gems };
        var rewards = new RewardContext(User.TakeRewards(new Amf { ["data"] = new Amf { ["bonusLog"] = log } }), User.Storage);
        ScreenType.PopupAlert.Open(new AlertContext("", "To be bought", () => ScreenType.Reward.Open(rewards)));
        // Fetched while the alert is open, because the later clicks go to the same button after
        // the alert has closed.
        var buy = WaitFor(ScreenType.PopupAlert).GetButton(ButtonRole.Ok)!;
        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        var count = WaitFor(ScreenType.Reward).GetInnerRef(InnerRefRole.Money)!.GetText(TextRole.MoneyCount)!;
        var first = count.Value;
        // Stops three frames short of 0.4 seconds, so that the click still counts as part of the
        // double click and changes nothing. After another 0.2 seconds the same click shows the
        // second reward.
        StepSeconds(0.4f - (3 * FrameSeconds));
        Click(buy, ButtonRole.Ok);
        Assert.Equal(first, count.Value);
        StepSeconds(0.2f);
        Click(buy, ButtonRole.Ok);
        Assert.NotEqual(first, count.Value);
    }

    /// <summary>The window changes its shape while the chest opens and when it is open.</summary>
    [Fact]
    public void Rewards_are_above_their_chest_or_beside_it_in_wide_windows()
    {
        var (wide, high) = (new Vector2(1600, 900), new Vector2(562, 1000));
        StartAtHome();
        Stage.Size = wide;
        OpenChest();
        var window = WaitFor(ScreenType.Reward);
        StepSeconds(1f);
        var chest = window.GetImage(ImageRole.ChestBase)!.Node;
        // Measured before the chest opens. Right after the click, with no step in between, it may
        // have moved by less than 40 units, which tells a smooth movement from a jump.
        var place = Middle(chest);
        window.GetButton(ButtonRole.Open)!.Button.Click();
        Assert.True(Vector2.Distance(place, Middle(chest)) < 40f, "The chest jumps instead of moving aside");
        StepSeconds(0.1f);
        // The first two sizes get a second to settle. The last two get only 0.02 seconds, so the
        // layout must follow a resize at once and not slide slowly into place.
        foreach (var (size, seconds) in new[] { (high, 1f), (wide, 1f), (high, 0.02f), (wide, 0.02f) })
        {
            Stage.Size = size;
            StepSeconds(seconds);
            // The window has separate views for money and cards, and the chest's contents decide
            // which one is active.
            var reward = new[] { InnerRefRole.Money, InnerRefRole.Card }.Select(role => window.GetInnerRef(role)!.Node).First(static node => node.IsActive);
            var distance = Middle(reward) - Middle(chest);
            // In wide windows the reward is more than 400 units to the right and at about the
            // chest's height. In high ones it is in the same column and more than 300 units above
            // it.
            Assert.True(size == wide ? distance.X > 400 && Math.Abs(distance.Y) < 100 : Math.Abs(distance.X) < 1 && distance.Y > 300, $"{distance} at {size}");
        }

        static Vector2 Middle(Node node) => (node.Rect!.WorldBox.Min + node.Rect.WorldBox.Max) / 2f;
    }

    /// <summary>
    /// The connection is lost for a while. When the chest's contents arrive, the player is already in a battle.
    /// </summary>
    [Fact]
    public void A_chest_that_was_opened_at_home_is_shown_there_and_not_during_a_battle()
    {
        StartAtHome();
        var before = Holdings();
        // The connection goes before the chest is opened, so the request for its contents stays
        // unanswered until the reconnect during the battle.
        Get<EsrvManager>().Disconnect();
        OpenChest();
        WaitFor(ScreenType.VideoStub);
        Until(static () => !ScreenType.VideoStub.IsOpened(), "the video's end");
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
        Streams.Raise(SyncEvent.Reconnect);
        // Changed holdings prove that the contents have arrived. A closed reward window after this
        // point has been held back and isn't merely late.
        Until(() => Holdings() != before, "the chest");
        StepSeconds(0.5f);
        Assert.False(ScreenType.Reward.IsOpened());
        Streams.Raise(UiEvent.FightModeReturnToBase);
        LookAtRewards();
        WaitFor(ScreenType.Home);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The player can exchange cards in one kind of chest, and choose one of two cards in the other. They get the cards
    /// only at the end.
    /// </summary>
    [Theory]
    [InlineData(MobileBankItems.BehaviourE.replace)]
    [InlineData(MobileBankItems.BehaviourE.choice)]
    public void A_chest_with_choices_is_opened_in_steps_and_gives_its_cards_at_the_end(MobileBankItems.BehaviourE behaviour)
    {
        AllowSwaps(2);
        StartAtHome();
        // Currency 1 is gems, as the wait below shows. The test must not buy before the money is
        // there, or the purchase would be refused.
        RunCommands("set_rating 5000", "set_money 1 5000");
        Until(() => User.Gems.Value == 5000, "money");
        new PurchaseBankItemCommand(User.Storage.FindChest(behaviour).Id)
        {
            OnSuccess = reply => User.UpdateBankChests(reply["data"]["bankChests"], isPurchasedNow: true),
        }.Send();
        Until(() => User.GetLootboxToShow() != null, "the chest");
        // Counted after the purchase and compared again after the restart: buying the chest and
        // closing the game must not hand out cards yet.
        var before = CountCards();

        // The game was closed before the first step. After the restart, the chest opens by itself.
        EndGame();
        StartGame();
        var window = WaitFor(ScreenType.Reward);
        Assert.Equal(before, CountCards());

        // Keys never choose, swap or take cards. The first one may close an explanation.
        StepSeconds(3f);
        var title = FindCard().GetText(TextRole.Title)!.Value;
        foreach (var key in (Key[])[Key.Escape, Key.Enter, Key.Space, Key.Escape])
        {
            // Each key is followed by 1.5 seconds, so that none is ignored just for coming too
            // soon after the previous one.
            Strike(key);
            StepSeconds(1.5f);
        }

        // The same title means that nothing was swapped, and one chest in progress means that
        // nothing was taken.
        Assert.Equal((title, 1), (FindCard().GetText(TextRole.Title)!.Value, User.BankLootboxesInProgress.Count));
        Until(
            () =>
            {
                // The condition itself does the work: each check waits, then clicks a card, until
                // no chest is in progress. The pause keeps the click from being ignored as a quick
                // repetition.
                StepSeconds(1.5f);
                if (User.BankLootboxesInProgress.Count == 0)
                {
                    return true;
                }

                Click(FindCard().GetButton(ButtonRole.Item)!, ButtonRole.Item);
                return false;
            },
            "the end of the chest");
        LookAtRewards();
        var after = CountCards();
        Assert.True(after > before);
        EndGame();
        StartAtHome();
        Assert.Equal(after, CountCards());
        Assert.Empty(Errors);

        // The two kinds of chest show their cards in different places: exchangeable ones in a
        // container, of which the first is used, and a choice as a pair, of which the right one is
        // used. It is looked up for each use, because the steps can bring new views.
        ReferenceView FindCard() => behaviour == MobileBankItems.BehaviourE.replace
            ? window.GetContainer(ContainerRole.ReplacementChestContainer)!.Instances[0].Get<ReferenceView>()!
            : window.GetInnerRef(InnerRefRole.ChoiceRightCard)!;
    }

    [Fact]
    public void Cards_to_swap_light_up_and_the_double_click_that_closes_their_explanation_swaps_none()
    {
        AllowSwaps(2);
        StartAtHome();
        RunCommands("set_rating 5000", "set_money 1 5000");
        Until(() => User.Gems.Value == 5000, "money");
        var chest = User.Storage.FindChest(MobileBankItems.BehaviourE.replace);
        // Buys through the event of the shop, so the game itself opens the reward window, unlike
        // the test above, which sends the command.
        Streams.Raise(UiEvent.BuyConsumableBankItem, new PurchaseConfirmContext { ItemToPurchase = chest });
        var window = WaitFor(ScreenType.Reward);
        StepSeconds(0.5f);
        Press(ScreenType.Reward, ButtonRole.Open);
        Until(static () => ScreenType.InfoBubble.IsOpened(), "the explanation");
        // After a pause of more than a second, a click counts as intended. The first of the two
        // clicks below closes the explanation, and the second follows after 0.1 seconds and must
        // not swap.
        StepSeconds(1.1f);
        var card = window.GetContainer(ContainerRole.ReplacementChestContainer)!.Instances[0].Get<ReferenceView>()!;
        var left = CountSwaps();
        Click(card.GetButton(ButtonRole.Item)!, ButtonRole.Item);
        StepSeconds(0.1f);
        Click(card.GetButton(ButtonRole.Item)!, ButtonRole.Item);
        StepSeconds(1.1f);
        Assert.Equal((false, left), (ScreenType.InfoBubble.IsOpened(), CountSwaps()));
        // The card must react to the mouse although the double click did nothing to it. It can
        // still be swapped.
        Assert.True(LightsUp(card));

        // The new card appears in the place of the old one.
        var cards = window.GetContainer(ContainerRole.ReplacementChestContainer)!.Instances.ConvertAll(static item => item.Get<ReferenceView>()!);
        Click(cards[1].GetButton(ButtonRole.Item)!, ButtonRole.Item);
        Until(() => CountSwaps() == left - 1, "the swap");
        HearAll();
        // The views were collected before the swap, so the exchanged card must appear in the same
        // view and at the same index as in the player's data. Bonuses without a card title are
        // left out of the comparison.
        Assert.Equal(
            User.BankLootboxesInProgress[chest.Id].Bonuses.Select(static bonus => bonus.DataAs<Bonus.BonusCard>()?.CardId?.Title).OfType<string>(),
            cards.Select(static view => view.GetText(TextRole.Title)!.Value));

        // Works only while the chest is in progress. The lookup throws once the chest has been
        // taken.
        int CountSwaps() => User.BankLootboxesInProgress[chest.Id].LeftReplaceAttempts;
    }

    [Fact]
    public void A_card_that_is_only_shown_doesnt_light_up_and_a_click_on_it_continues()
    {
        StartAtHome();
        var cards = new BonusInfo(User.Storage, new Amf { ["choice"] = "card", ["cardId"] = User.AvailCards[0].CardId, ["count"] = 10 });
        // Shown without a chest in progress, so the card offers no choice. It must not look
        // clickable, and a click on it counts like one anywhere else.
        Get<RewardShower>().Show(new RewardContext([cards], User.Storage));
        var card = WaitFor(ScreenType.Reward).GetInnerRef(InnerRefRole.Card)!;
        StepSeconds(2f);
        Assert.False(LightsUp(card));
        Click(card.GetButton(ButtonRole.Item)!, ButtonRole.Item);
        Until(static () => !ScreenType.Reward.IsOpened(), "the end of the reward");
    }

    /// <summary>
    /// The player buys a chest and keeps clicking in one place, where cards or the button that takes them appear. After
    /// a pause, a click swaps, chooses or takes cards, and further quick clicks don't do it again.
    /// </summary>
    [Theory]
    [InlineData(MobileBankItems.BehaviourE.replace, 0.25f, ButtonRole.Open)]
    [InlineData(MobileBankItems.BehaviourE.replace, 0.8f, ButtonRole.SkipAllPhases)]
    [InlineData(MobileBankItems.BehaviourE.choice, 0.25f, ButtonRole.Open)]
    [InlineData(MobileBankItems.BehaviourE.choice, 0.8f, ButtonRole.Open)]
    public void Clicks_that_are_meant_to_open_a_chest_never_swap_choose_or_take_its_cards(
        MobileBankItems.BehaviourE behaviour, float pause, ButtonRole button)
    {
        IsWide = true;
        AllowSwaps(2);
        StartAtHome();
        RunCommands("set_rating 5000", "set_money 1 5000");
        Until(() => User.Gems.Value == 5000, "money");
        var chest = User.Storage.FindChest(behaviour);
        Streams.Raise(UiEvent.BuyConsumableBankItem, new PurchaseConfirmContext { ItemToPurchase = chest });
        var window = WaitFor(ScreenType.Reward);
        StepSeconds(0.5f);
        // For most cases the place is 100 units right of the middle, where cards appear. For
        // SkipAllPhases it is the button that takes the cards, whose position is read before the
        // first click.
        var place = button == ButtonRole.Open ? (Stage.Size / 2f) + new Vector2(100f, 0f) : ScriptedHand.PlaceOf(window.GetButton(button)!.Button.Node);
        Click();
        StepSeconds(pause);
        var begun = Describe();
        // Twelve clicks take at least 3 seconds with a pause of 0.25 and 9.6 seconds with 0.8.
        // Both pauses are too short for a click to count as intended, however many follow each
        // other.
        ClickQuickly();
        Assert.Equal(begun, Describe());

        // After a pause, the first click closes the explanation of how to swap cards.
        for (var count = 0; count < (behaviour == MobileBankItems.BehaviourE.replace ? 2 : 1); count++)
        {
            StepSeconds(1.1f);
            Click();
        }

        // ClickQuickly reads this captured variable, so later series use the short pause in all
        // cases.
        pause = 0.25f;
        ClickQuickly();
        var changed = Describe();
        Assert.NotEqual(begun, changed);
        ClickQuickly();
        Assert.Equal(changed, Describe());
        Assert.Empty(Errors);

        // Joins the right card's title with the swaps that are left. A choice or swap changes one
        // of them, and for a chest that has been taken the number is missing, so one comparison
        // covers all three actions.
        string Describe() => $"{window.GetInnerRef(InnerRefRole.ChoiceRightCard)!.GetText(TextRole.Title)!.Value} "
            + $"{User.BankLootboxesInProgress.GetValueOrDefault(chest.Id)?.LeftReplaceAttempts}";

        void ClickQuickly()
        {
            for (var count = 0; count < 12; count++)
            {
                Click();
                StepSeconds(pause);
            }
        }

        void Click()
        {
            var click = new ScriptedHand(Stage).Click(place);
            Until(() => click.IsCompleted, "a click");
        }
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_seasons_chest_waits_until_the_player_is_home(bool isLoadedAnew)
    {
        StartAtHome();
        // Leaves the home tab first, because the reward must not appear while the player is
        // looking at the decks.
        MainMenuTabs.Deck.Activate();
        Until(() => Project.AppContext.TopScreen.Value == ScreenType.Deck, "the decks");
        var log = Amf.NewArray();
        log["0"] = new Amf { ["choice"] = "money", ["money"] = 5, ["moneyType"] = 2 };
        Streams.Raise(SyncEvent.SeasonEnd, new Amf { ["bonusLog"] = log, ["seasonLastRatingMax"] = 5000 });
        Step(3);
        // There are two ways home: loading the game anew, or queueing the start windows and
        // switching the tab. Both must end with the same reward window.
        if (isLoadedAnew)
        {
            Streams.Raise(SyncEvent.ReloadApp);
        }
        else
        {
            // Queues the season's chest, as the game does when the player comes back from a battle.
            Assert.True(Get<StartScreensController>().TryToEnqueueScreens());
            MainMenuTabs.Home.Activate();
        }

        WaitFor(ScreenType.Reward);
        // The pending reward is used up as soon as its window is open.
        Assert.Null(User.LastLeagueSeasonReward);
    }

    /// <summary>In wide windows, a chest moves aside when it opens.</summary>
    [Fact]
    public void The_next_chest_falls_into_the_middle_after_the_player_has_clicked_quickly_through_one()
    {
        IsWide = true;
        StartAtHome();
        var chest = Show();
        StepSeconds(1f);
        // Taken after a second, when the chest has landed and before it has opened and moved
        // aside. The second chest must land there too.
        var place = chest.WorldPosition;
        while (ScreenType.Reward.IsOpened())
        {
            Strike(Key.Space);
        }

        // This check also opens the second window. It is the same node as before, so a sideways
        // shift left over from the first chest would still be on it.
        Assert.Equal(chest, Show());
        StepSeconds(1f);
        Assert.Equal(place.X, chest.WorldPosition.X, 1f);

        Node Show()
        {
            var gold = new BonusInfo(User.Storage, new Amf { ["choice"] = "money", ["money"] = 10, ["moneyType"] = (int)MoneyId.Gold });
            ScreenType.Reward.Open(new RewardContext([gold], User.Storage) { LootboxId = User.Storage.VideoSettings.WinnerChestId!.Id });
            return WaitFor(ScreenType.Reward).GetImage(ImageRole.ChestBase)!.Node;
        }
    }

    private static void ShowChest(Content.Economy.Lootboxes chest) => ScreenType.Lootbox.Open(new LootboxWindowContext
    {
        Lootbox = chest, League = chest.DropCards[0].LeagueId, Type = LootboxWindow.Type.VideoChestOneButton, IsAfterWon = true,
    });

    /// <summary>
    /// Returns right after the button is pressed. The video and the contents follow later, so
    /// callers wait for the reward window themselves.
    /// </summary>
    private void OpenChest()
    {
        ShowChest(User.Storage.VideoSettings.WinnerChestId!);
        Press(ScreenType.Lootbox, ButtonRole.Video);
    }

    /// <summary>
    /// The index starts at 0 and matches that of ReadDay. The method returns when the click is done
    /// and not when the reward has arrived, so callers wait for the next window before they
    /// compare.
    /// </summary>
    private void TakeDay(int day)
    {
        var view = WaitFor(ScreenType.DailyBonus).GetContainer(ContainerRole.Common)!.Instances[day].Get<ReferenceView>()!;
        StepSeconds(0.5f);
        var click = new ScriptedHand(Stage).Click(view.GetButton(ButtonRole.Select)!.Button.Node);
        Until(() => click.IsCompleted, "the click on the day");
    }

    /// <summary>Returns what a day of the present calendar gives. Its currency is null if it gives cards.</summary>
    private (MoneyId? Currency, int Count) ReadDay(int day) =>
        User.Storage.DailyRewards[User.DailyRewardId.Value].Rewards[day].Read(User.Storage.FindMyLeague(User)!);

    /// <summary>
    /// Takes the currency from ReadDay, where null stands for cards, so a test can compare before
    /// and after without knowing the kind of reward.
    /// </summary>
    private int CountOwned(MoneyId? currency) => currency is { } money ? User.Money[(int)money].Value : CountCards();

    /// <summary>Moves the mouse to a card. Returns whether its picture lights up.</summary>
    private bool LightsUp(ReferenceView card)
    {
        // The mouse stays on the card afterwards. Ten steps give the picture time to begin its
        // effect, which shows as a fill phase above zero.
        var picture = card.GetImage(ImageRole.Avatar)!.Node.Get<Image>()!;
        var move = new ScriptedHand(Stage).MoveTo(ScriptedHand.PlaceOf(picture.Node));
        Until(() => move.IsCompleted, "the mouse");
        Step(10);
        return picture.FillPhase > 0f;
    }

    /// <summary>
    /// Tuples are compared by value, so two snapshots are equal only if cards, gold and gems all
    /// match. Other currencies don't show up here.
    /// </summary>
    private (int Cards, int Gold, int Gems) Holdings() => (CountCards(), User.Gold.Value, User.Gems.Value);
}
