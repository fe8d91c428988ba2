/*
 * Operates the bank through its buttons and compares what the player owns before and after.
 * StartRich provides money and keys. Ask goes to the offer for one of the Goods and returns the
 * last button without clicking it, so that a test can note the player's Holdings first. After the
 * click, Suffer may end the game or the server, UntilOnline waits and confirms network errors, and
 * FinishRewards puts the remaining windows away. IsPaid and IsGot then judge the purchase by the
 * earlier Purse and, for the pot, by _seenCards, which Ask sets.
 */
using System.Diagnostics;
using System.Numerics;
using Kesh.Client.DevTools.CheatPanels;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Meta.Bank;
using Kesh.Client.Meta.Bank.Chests;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Meta.Payments;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Shop;
using Kesh.Content.Economy;
using Kesh.Content.Facts;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Server;
using Kesh.Testing;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Buys things in the bank as a player does, even while the game or the server crashes, and tests how the bank opens
/// and scrolls.
/// </summary>
public sealed class BankTests : GameFixture
{
    /// <summary>Number of cards that the chest "pot" promised before the player bought it.</summary>
    private int _seenCards;

    /// <summary>
    /// The window is looked up at each use, because some tests end the game and start another one,
    /// which has a window of its own.
    /// </summary>
    private BankWindow Bank => (BankWindow)Window.GetWindow(ScreenType.Bank)!;

    /// <summary>
    /// Ask buys the first cell of the gold section, so this must be the item that the cell shows.
    /// </summary>
    private MobileBankItems Pennies => User.Storage.FindGold()[0];

    private int ChestPrice => User.Storage.FindChest(MobileBankItems.BehaviourE.keys).PriceAsInGame!.Data.Money;

    private ReferenceView DailyOffers => Bank.GetInnerRef(InnerRefRole.DailyOffers)!;

    /// <summary>What can go wrong between the player's confirmation and the reward.</summary>
    public enum Mishap { None, GameDies, GameDiesLater, ServerDies }

    /// <summary>
    /// The tests buy in this order, because Enum.GetValues sorts by value. A new member needs a
    /// case in Ask, IsPaid and IsGot. Otherwise it falls into their default cases, and Ask would
    /// buy the season's pass.
    /// </summary>
    private enum Goods { Gift, Cards, Pennies, Larder, Pot, Video, Kitchen, Course, Spoon }

    [Fact]
    public void A_store_that_answers_after_the_bank_has_closed_causes_no_error()
    {
        StartAtHome();
        Streams.Raise(SyncEvent.ReloadApp);
        // No frame passes between the request to reload and this line, so the bank opens first and
        // the reload then removes it.
        MainMenuTabs.Bank.Activate();
        Assert.True(ScreenType.Bank.IsOpened());
        // The old home screen has to be gone completely, so that the next wait can only find the
        // new one.
        Until(static () => !ScreenType.Home.Exists(), "the reload");
        WaitFor(ScreenType.Home);
        Assert.Empty(Errors);
    }

    [Fact]
    public void The_daily_offers_explain_themselves_and_say_when_the_next_video_can_be_watched()
    {
        StartAtHome();
        // The waiting time for the next video starts now, so the button for videos must answer
        // with the remaining time.
        User.DailyOffersAdResetTime.Value = Get<ServerTime>().UtcNow;
        GoTo(BankSection.DailyOffers);
        StepSeconds(0.6f);
        Click(DailyOffers.GetButton(ButtonRole.Info)!, ButtonRole.Info);
        WaitFor(ScreenType.InfoBubble).CloseSelf();
        StepSeconds(0.6f);
        Click(DailyOffers.GetButton(ButtonRole.WatchAd)!, ButtonRole.WatchAd);
        // The message has to end with two digits of seconds, as in "05s.".
        Assert.Matches(@"\d\ds\.$", WaitFor(ScreenType.PopupCommon).GetText(TextRole.Description)!.Value);
    }

    [Fact]
    public void The_gift_of_the_day_is_marked_as_taken_and_a_deal_as_bought()
    {
        StartRich();
        // The positions are found before the purchases. They also serve as indexes of the cells
        // below, since the cells are in the order of User.DailyOffers.
        var (gift, deal) = (FindDeal(static (price, _) => price == 0), FindDeal(static (price, reward) => price > 0 && reward.DataIsCard));
        foreach (var goods in new[] { Goods.Gift, Goods.Cards })
        {
            Ask(goods).Button.Click();
            HearAll();
            FinishRewards();
        }

        GoTo(BankSection.DailyOffers);
        var cells = DailyOffers.GetContainer(ContainerRole.DailyOffers)!.Instances.ConvertAll(static cell => cell.Get<ReferenceView>()!);
        Assert.Equal((StateRole.Collected, StateRole.Purchased), (cells[gift].LastState, cells[deal].LastState));
    }

    [Theory]
    [InlineData(Mishap.None)]
    [InlineData(Mishap.GameDies)]
    [InlineData(Mishap.GameDiesLater)]
    [InlineData(Mishap.ServerDies)]
    public void A_purchase_is_both_paid_and_received_or_neither_whatever_crashes(Mishap mishap)
    {
        StartRich();
        foreach (var goods in Enum.GetValues<Goods>())
        {
            // The tuple is evaluated from left to right. The holdings are therefore counted after
            // all preparations and just before the click, which makes the purchase the only
            // difference.
            var (yes, before) = (Ask(goods), Holdings());
            yes.Button.Click();
            Suffer(mishap);
            UntilOnline(static () => !ScreenType.Waiting.IsOpened(), $"the end of the purchase of {goods}");
            // The reward opens when the video has ended. If the game died, the video died with it,
            // and waiting for its reward could take forever.
            if (goods == Goods.Video && mishap is (Mishap.None or Mishap.ServerDies))
            {
                UntilOnline(static () => ScreenType.Reward.IsOpened(), "the end of the video");
            }

            FinishRewards();
            var (isPaid, isGot) = (IsPaid(goods, before), IsGot(goods, before));
            Assert.True(isPaid == isGot, $"{goods}: paid {isPaid}, got {isGot}. Before {before}, now {Holdings()}");

            // Goods may be missing if the game died before the purchase reached the server. A video that wasn't watched
            // to the end gives nothing either.
            Assert.True(
                isGot || (mishap == Mishap.GameDies && goods is not (Goods.Kitchen or Goods.Spoon)) || (mishap == Mishap.GameDiesLater && goods == Goods.Video),
                $"{goods} never came");
            // The window of the chain offer may still be open after its purchase, and would be in
            // the way of the next one.
            ScreenType.PopupChainOffer.Close();
        }

        StepSeconds(1f);
        // The comparison after a restart of both sides shows that the purchases were stored, and
        // not only kept in memory.
        var last = Everything();
        EndGame();
        KillServer();
        StartServer();
        StartAtHome();
        Assert.Equal(last, Everything());
        // When the server dies, the game may report errors about the lost connection, so the log
        // is not tested in that case.
        if (mishap != Mishap.ServerDies)
        {
            Assert.Empty(Errors);
        }
    }

    /// <summary>
    /// The game takes the price and adds the goods itself when the server has answered. The player's state, which the
    /// server sends after that, must not change them again.
    /// </summary>
    /// <param name="hasAllCards">Whether the player needs no more cards and gets gold instead.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Every_way_to_buy_takes_the_price_once_and_adds_the_goods_once(bool hasAllCards)
    {
        // While a purchase is under way, this describes what the player owned just before the
        // latest update from the server. It is null between purchases, when updates are not
        // examined.
        string? booked = null;
        List<string> corrections = [];
        // This subscription is made before the game starts, so it runs before the game's own
        // handler and sees what the game has booked by itself. The order of the subscriptions
        // matters: after a start of the game it would come too late.
        using var before = Streams.Subscribe<Amf>(SyncEvent.UpdateUserInfo, _ => booked = booked == null ? null : Owned());
        StartRich();
        if (hasAllCards)
        {
            RunCommands("all_cards");
            HearAll();
        }

        // This handler is added after the game's own, so it sees the state that the update has
        // left. If the game has booked 900 gold and the update leaves 900, the texts are equal.
        // Any other amount is recorded as a correction, with both texts.
        using var after = Streams.Subscribe<Amf>(SyncEvent.UpdateUserInfo, _ =>
        {
            if (booked != null && booked != Owned())
            {
                corrections.Add($"{booked}\n{Owned()}");
            }
        });
        foreach (var goods in Enum.GetValues<Goods>().Except([Goods.Video]))
        {
            Buy($"{goods}", () => Ask(goods).Button.Click());
            ScreenType.PopupChainOffer.Close();
        }

        Buy("an offer for gems", () =>
        {
            // The pattern also excludes offers without a price in the game's own money, because a
            // null price doesn't match.
            OpenBanner(static offer => offer is { VisualTypeIsChain: false, PriceAsInGame.Data.Money: > 0 });
            Press(ScreenType.PopupOffer, ButtonRole.Ok);
        });
        Buy("a chest to swap cards in", () =>
        {
            AskForChest(MobileBankItems.BehaviourE.replace).Button.Click();
            // The hint lies above the chest's window and has to be closed before the chest can be
            // skipped.
            Until(static () => ScreenType.InfoBubble.IsOpened(), "the hint");
            ScreenType.InfoBubble.Close();
            Press(ScreenType.Reward, ButtonRole.Skip);
        });
        Buy("sugar by the developers' window", () =>
        {
            ScreenType.TestPayments.Open();
            ((TestPaymentsWindow)WaitFor(ScreenType.TestPayments)).PaymentsDropDown!.Value = 1;
            // The purchase needs three confirmations, one after the other: in the developers'
            // window, in the phone's store and in the final message.
            Press(ScreenType.TestPayments, ButtonRole.Ok);
            Press(ScreenType.PhoneStore, ButtonRole.Ok);
            Press(ScreenType.PopupAlert, ButtonRole.Ok);
        });
        Assert.Empty(Errors);

        void Buy(string what, Action buy)
        {
            // Both variables get the same text, but only booked is replaced when an update
            // arrives. The other one keeps the state before the purchase.
            var owned = booked = Owned();
            buy();
            HearAll();
            Until(static () => !ScreenType.Waiting.IsOpened(), $"the end of the purchase of {what}");
            FinishRewards();
            HearAll();
            // Without a visible change, an empty list of corrections would mean nothing, since the
            // purchase might not have happened.
            Until(() => Owned() != owned, what);
            HearAll();
            Assert.True(corrections.Count == 0, $"{what}:\n{string.Join('\n', corrections)}");
            // Updates that arrive while the next offer is being opened belong to no purchase.
            booked = null;
        }

        // The pass is added to the text so that its purchase counts as a change as well.
        string Owned() => $"{Everything()}, premium: {User.WithPremium}";
    }

    [Theory]
    [InlineData(MobileBankItems.BehaviourE.replace, Mishap.GameDies)]
    [InlineData(MobileBankItems.BehaviourE.replace, Mishap.ServerDies)]
    [InlineData(MobileBankItems.BehaviourE.choice, Mishap.GameDies)]
    [InlineData(MobileBankItems.BehaviourE.choice, Mishap.ServerDies)]
    public void A_chest_that_a_crash_has_interrupted_continues_where_it_was(MobileBankItems.BehaviourE behaviour, Mishap mishap)
    {
        // With two swaps, one is left after the first step. The chest is then still unfinished
        // when the second mishap happens.
        AllowSwaps(2);
        StartRich();
        var (yes, before) = (AskForChest(behaviour), Holdings());
        yes.Button.Click();
        Until(() => User.GetLootboxToShow() != null, "the chest");
        // The contents are noted before the mishap, so that the test can tell whether a touch has
        // taken effect, even if the answer comes after a restart.
        var contents = Contents();
        Suffer(mishap);
        UntilOnline(
            () =>
            {
                TouchCard(contents);
                return Contents() != contents;
            },
            "the first step");
        StepSeconds(1f);
        // The contents are read again after a pause, because they are the state that the chest
        // must have after the second mishap.
        contents = Contents();
        var swaps = User.GetLootboxToShow()!.LeftReplaceAttempts;
        // The cards in an open chest don't belong to the player yet. They are added only when the
        // chest is finished.
        Assert.Equal(before.Cards, CountCards());
        Suffer(mishap);
        UntilOnline(static () => ScreenType.Reward.IsOpened(), "the chest again");
        Assert.Equal((contents, swaps), (Contents(), User.GetLootboxToShow()!.LeftReplaceAttempts));
        // These touches name no known contents, so each one is carried out, until the chest is
        // used up.
        UntilOnline(
            () =>
            {
                TouchCard();
                return User.GetLootboxToShow() == null;
            },
            "the end of the chest");
        FinishRewards();
        Assert.True(CountCards() > before.Cards);
        // The price must be missing exactly once, although the purchase was interrupted twice.
        Assert.Equal(
            before.Gems - MobileBankItems.GetChestItemsAllowed(User.Storage, User).Find(item => item.Behaviour == behaviour)!.PriceAsInGame!.Data.Money,
            User.Gems.Value);
        StepSeconds(1f);
        var last = Everything();
        EndGame();
        StartAtHome();
        Assert.Equal(last, Everything());

        // A bonus 12 with a count of 2 and the cards 5 and 7 becomes "12×2/5/7". Without an open
        // chest the text is empty, so the end of a chest also counts as a change.
        string Contents() => User.GetLootboxToShow() is { } chest
            ? string.Join(' ', chest.Bonuses.Select(static bonus =>
                $"{bonus.BonusId}×{bonus.Count}/{string.Join('/', bonus.Cards.Select(static card => card.Id))}"))
            : "";

        // Touches a card of the open chest, or the window if no card is visible. Does nothing if an earlier touch has
        // already changed the chest's contents.
        void TouchCard(string? known = null)
        {
            StepSeconds(1.5f);
            if (User.GetLootboxToShow() != null && Contents() == (known ?? Contents())
                && ScreenType.Reward.IsOpened() && Window.GetWindow(ScreenType.Reward) is { } window)
            {
                // A chest with a choice always gets its right card, a chest with swaps its first
                // card. If that card is missing or inactive, the touch goes to the overlay, which
                // moves the window on.
                var card = behaviour == MobileBankItems.BehaviourE.choice ? window.GetInnerRef(InnerRefRole.ChoiceRightCard)
                    : window.GetContainer(ContainerRole.ReplacementChestContainer)!.Instances.FirstOrDefault()?.Get<ReferenceView>();
                (card is { Node.IsActive: true } ? card.GetButton(ButtonRole.Item) : window.GetButton(ButtonRole.Overlay))!.Button.Click();
                StepSeconds(0.5f);
            }
        }
    }

    [Fact]
    public void The_bank_opens_at_the_requested_section_and_allocates_almost_nothing_at_rest()
    {
        StartRich();
        // The watch is restarted before the second visit. The time reported is therefore that of a
        // bank that has been open before.
        var first = Stopwatch.StartNew();
        GoTo(BankSection.Gems);
        Assert.True(IsInSight(Bank.Gems!.WorldBox.Center));
        MainMenuTabs.Home.Activate();
        WaitFor(ScreenType.Home);
        StepSeconds(1f);

        // If no section is requested, the bank opens at the gift of the day while the player can still take it.
        first.Restart();
        MainMenuTabs.Bank.Activate();
        Loop.Step(1f / 60f);
        TestContext.Current.SendDiagnosticMessage($"The bank opens in {first.Elapsed.TotalMilliseconds:F1} ms");
        WaitFor(ScreenType.Bank);
        StepSeconds(1f);
        Assert.True(IsInSight(Bank.DailyOffers!.WorldBox.Center));

        // The result is ignored. These two seconds of frames let one-time allocations happen
        // before the measurement.
        Measure(120, 0f);

        // Some frames allocate memory for things that happen only now and then, such as news from the server. These
        // don't count.
        var atRest = Steady.FindLeast(() => Measure(20, 0f), enough: 200);
        TestContext.Current.SendDiagnosticMessage($"At rest {atRest} bytes, scrolling {Measure(50, 20f)}");
        // The limit applies to 20 frames together, which is 10 bytes per frame. The smallest
        // object takes 24 bytes in a 64-bit process, so a single one in each frame would already
        // make 480 bytes and fail.
        Assert.InRange(atRest, 0, 200);
    }

    /// <summary>
    /// From the notice about a new chest, the player gets to the bank. The bank scrolls to the chest and opens its
    /// window, unless the player has already left.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_new_chest_opens_only_if_the_player_stays_in_the_bank(bool isStaying)
    {
        StartRich();
        // The type of window is noted first, because the notice itself may change which chest is
        // shown next.
        var chest = NewChestWindow.GetChestToShow(User.Storage, User)!.GetLootboxScreenType();
        ScreenType.NewChestPopup.Open();
        Press(ScreenType.NewChestPopup, ButtonRole.MoreInfo);
        Until(static () => ScreenType.Bank.IsOpened(), "the bank");
        if (isStaying)
        {
            WaitFor(chest);
        }
        else
        {
            MainMenuTabs.Home.Activate();
            // The pause gives the bank time to open the chest by mistake. Without it, the
            // assertion would hold simply because nothing had happened yet.
            StepSeconds(4f);
            Assert.False(chest.IsOpened());
            WaitFor(ScreenType.Home);
        }

        Assert.False(ScreenType.Waiting.IsOpened());
    }

    [Fact]
    public void A_bonus_for_the_first_purchase_disappears_even_if_the_bank_was_closed_during_the_purchase()
    {
        StartRich();
        GoTo(BankSection.Gems);
        var gifts = User.Storage.MobileBankItems.Values.Count(static item => item.BonusFirstBuy != null);
        Assert.Equal(gifts, CountGifts());
        MainMenuTabs.Home.Activate();
        WaitFor(ScreenType.Home);
        var sugar = User.Storage.FindGems().Find(static item => item.BonusFirstBuy != null)!;
        // The event starts the purchase from the home screen, so the bank is not open when the
        // purchase succeeds. It has to leave out the bonus when it opens again.
        Streams.Raise(UiEvent.BuyConsumableBankItem, new PurchaseConfirmContext { ItemToPurchase = sugar });
        Press(ScreenType.PhoneStore, ButtonRole.Ok);
        Until(() => User.PurchasedBankItems.Contains(sugar.Id), "the sugar");
        GoTo(BankSection.Gems);
        Assert.Equal(gifts - 1, CountGifts());

        // A badge counts only if it is active, since a hidden one may still have the state of its
        // last use.
        int CountGifts() => Bank.GetContainer(ContainerRole.Gems)!.Instances.Sum(static cell => cell.Get<ReferenceView>()!
            .GetContainer(ContainerRole.BannersContainer)!.Instances
            .Count(static badge => badge.ActiveSelf && badge.Get<ReferenceView>()!.LastState == StateRole.Bonus));
    }

    [Fact]
    public void An_offers_banner_shows_each_reward_once()
    {
        StartRich();
        var offer = User.Storage.Offers.Values.First(
            static offer => offer is { VisualTypeIsLootbox: true, BonusId.Elements: [{ Data.DataIsLootbox: true }, ..] });
        // The offer keeps its chest and gets one reward of gold and one of gems instead of the
        // rest. With three rewards of different kinds, a repeated or missing one changes the
        // count.
        offer.BonusId!.Elements.RemoveRange(1, offer.BonusId.Elements.Count - 1);
        offer.BonusId.Elements.AddRange([Pennies.BonusBuy!.Elements[0], User.Storage.FindGems()[0].BonusBuy!.Elements[0]]);
        // The offer lasts until tomorrow by the test's clock, so the test doesn't depend on the
        // offers that the server has given the player.
        User.Offers[offer.Id] = new OfferInfo(offer.Id, DateTime.MinValue, Clock.GetUtcNow().UtcDateTime.AddDays(1), User.Storage);
        // The dictionary was changed directly, so the game has to be told about it.
        Streams.Raise(UiEvent.OffersUpdated);
        GoTo(BankSection.SpecialOffers);
        var banner = Bank.GetInnerRef(InnerRefRole.SpecialOffers)!.GetContainer(ContainerRole.Offers)!.Instances
            .Select(static item => item.Get<ReferenceView>()!).First(view => view.GetText(TextRole.Title)!.Value == offer.Title);

        // The chest has a picture of its own.
        Assert.Equal(2, banner.GetContainer(ContainerRole.Rewards)!.Instances.Count(static item => item.IsActive));
    }

    [Fact]
    public void A_section_shows_its_heading_and_first_row_in_every_shape_of_the_window()
    {
        StartRich();
        GoTo(BankSection.DailyOffers);
        foreach (var (section, heading, goods) in new[]
                 {
                     (BankSection.DailyOffers, Bank.DailyOffers!, Bank.GetInnerRef(InnerRefRole.DailyOffers)!.GetContainer(ContainerRole.DailyOffers)!),
                     (BankSection.Chests, Bank.Chests!, Bank.GetContainer(ContainerRole.Chests)!),
                     (BankSection.Gems, Bank.Gems!, Bank.GetContainer(ContainerRole.Gems)!),
                 })
        {
            GoTo(section);
            foreach (var size in new Vector2[] { new(1600f, 900f), new(562f, 1000f), new(900f, 600f), new(750f, 1334f) })
            {
                // The size changes while the bank stays open at the section. The bank must
                // therefore correct its scroll position itself, without being opened again.
                Stage.Size = size;
                StepSeconds(0.5f);
                var view = Bank.Scroll!.Node.Rect!.WorldBox;
                var first = goods.Instances.First(static cell => cell.IsActive).Rect!.WorldBox;
                // Y grows upwards. The heading's upper edge may be at most 3 units above the
                // visible area, and the lower edge of the first cell at most 3 units below it.
                Assert.True(heading.WorldBox.Max.Y < view.Max.Y + 3f && first.Min.Y > view.Min.Y - 3f, $"{section} at {size}");
            }
        }
    }

    [Fact]
    public void The_bank_scrolls_to_the_chests_by_itself_only_when_the_keys_become_enough_for_one()
    {
        StartRich();
        GoTo(BankSection.Gems);
        StepSeconds(0.5f);
        var page = Bank.Scroll!;
        var place = page.Offset;

        // The bank must scroll to the chests when the player gets enough keys for one, but not when the player spends
        // some keys, or all of them.
        User.Keys.Value--;
        StepSeconds(0.5f);
        Assert.Equal(place, page.Offset);
        // The player started with keys for three chests. The step down by one key left enough, and
        // this one leaves none. Neither makes a chest newly affordable.
        User.Keys.Value = 0;
        StepSeconds(0.5f);
        Assert.Equal(place, page.Offset);
        // This is the smallest number of keys that is enough, coming from zero, so the limit is
        // crossed upwards exactly once.
        User.Keys.Value = ChestPrice;
        StepSeconds(0.5f);
        Assert.Equal(page.Node.Rect!.WorldBox.Max.Y, Bank.Chests!.WorldBox.Max.Y, 1f);
    }

    [Fact]
    public void The_chest_for_videos_has_the_same_mark_as_the_tab_bar_while_a_video_or_the_chest_is_waiting()
    {
        // On the next day, another gift would be waiting.
        ChangeContent("all/videoSettings.amf", static videos => (videos["chestProgressLimit"], videos["chestCooldown"]) = (3, 600));
        StartAtHome();
        // The gift would mark the bank's tab as well, so it has to be taken before the marks can
        // be compared.
        Ask(Goods.Gift).Button.Click();
        HearAll();
        FinishRewards();
        Expect(true, "the first video is waiting");
        var limit = User.Storage.VideoSettings.ChestProgressLimit;
        for (var videos = 1; videos <= limit; videos++)
        {
            Ask(Goods.Video).Button.Click();
            Until(() => User.ChestAdProgress.Value == videos && ScreenType.Reward.IsOpened(), "the end of the video");
            FinishRewards();
            // After each video but the last, the next one isn't available yet, so no mark is
            // expected. After the last, the chest itself is waiting.
            Expect(videos == limit, $"{videos} videos were watched");
            // The cooldown of 600 seconds is skipped after the first and second of the three
            // videos. After the third no time passes, because the chest can be taken at once.
            Pass(TimeSpan.FromSeconds(videos == limit ? 0 : User.Storage.VideoSettings.ChestCooldown));
        }

        Bank.GetInnerRef(InnerRefRole.VideoChest)!.GetButton(ButtonRole.Take)!.Button.Click();
        HearAll();
        FinishRewards();
        Expect(false, "the chest was taken");

        void Expect(bool isMarked, string when)
        {
            // The search goes from the button up to its tab, whose text shows the mark.
            var tab = Stage.Root.GetInChildren<MainMenuWindow>()!.GetButton(ButtonRole.Bank)!.Button.Node.GetInParents<MainMenuButton>()!;
            Assert.Equal(
                (when, isMarked, isMarked),
                (when, Bank.GetInnerRef(InnerRefRole.VideoChest)!.Node.Find("waiting")!.IsActive,
                    tab.Node.Get<ReferenceView>()!.GetText(TextRole.Count)!.Value == "!"));
        }
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    /// <summary>
    /// Only the height matters, because the bank scrolls vertically.
    /// </summary>
    private bool IsInSight(Vector2 place)
    {
        var view = Bank.Scroll!.Node.Rect!.WorldBox;
        return place.Y >= view.Min.Y && place.Y <= view.Max.Y;
    }

    private void StartRich()
    {
        StartAtHome();
        // The price comes from the content, which is available only after the start.
        var keys = 3 * ChestPrice;
        RunCommands("set_rating 5000", "set_money 1 50000", "set_money 2 50000", $"set_money 4 {keys}");
        // The commands take effect when the server has answered. The amounts here must be the same
        // as in the commands above, or the wait never ends.
        Until(() => User.Gems.Value == 50_000 && User.Keys.Value == keys, "money");
    }

    private void GoTo(BankSection section)
    {
        // The player can buy several things in the phone's store.
        Get<DB>().GetFirst<PhoneShop>().PocketMoney = 1000;
        // Leaving the bank first makes it open anew, so that it scrolls to the section even if it
        // was open already.
        MainMenuTabs.Home.Activate();
        WaitFor(ScreenType.Home);
        StepSeconds(0.5f);
        MainMenuTabs.Bank.Activate(new MainMenuTabsEx.BankMenuTabContext { Section = section });
        WaitFor(ScreenType.Bank);
        StepSeconds(1f);
    }

    /// <summary>
    /// Opens the offer for the goods and confirms everything except the last question. Returns the button that buys
    /// them.
    /// </summary>
    private ButtonReference Ask(Goods goods)
    {
        switch (goods)
        {
            case Goods.Gift:
                GoTo(BankSection.DailyOffers);
                // For the gift this is the last button, because it needs no confirmation.
                return Cell(DailyOffers, ContainerRole.DailyOffers, FindDeal(static (price, _) => price == 0));
            case Goods.Cards:
                GoTo(BankSection.DailyOffers);
                Click(Cell(DailyOffers, ContainerRole.DailyOffers, FindDeal(static (price, reward) => price > 0 && reward.DataIsCard)), ButtonRole.Select);
                return Button(ScreenType.PopupConfirmPurchase, ButtonRole.Purchase);
            case Goods.Pennies:
                GoTo(BankSection.Gold);
                Click(Cell(Bank.Refs, ContainerRole.Gold, 0), ButtonRole.Select);
                return Button(ScreenType.PopupConfirmPurchase, ButtonRole.Purchase);
            case Goods.Larder:
                return AskForChest(MobileBankItems.BehaviourE.keys);
            case Goods.Pot:
                var pot = AskForChest(MobileBankItems.BehaviourE.fortune);
                // The window shows the contents before the purchase. Their number of cards is
                // noted now, so that IsGot can demand exactly these cards.
                _seenCards = User.GetLuckLootbox()!.Bonuses.Where(static bonus => bonus.BonusProto.DataIsCard).Sum(static bonus => bonus.Count);
                return pot;
            case Goods.Video:
                GoTo(BankSection.Chests);
                return Bank.GetInnerRef(InnerRefRole.VideoChest)!.GetButton(ButtonRole.Play)!;
            case Goods.Course:
                OpenBanner(offer => offer.VisualTypeIsChain);
                StepSeconds(0.8f);
                WaitFor(ScreenType.PopupChainOffer);
                return Window.GetWindow(ScreenType.PopupChainOffer)!.GetContainer(ContainerRole.Items)!.Instances[0].Get<ReferenceView>()!
                    .GetButton(ButtonRole.Pay)!;
            case Goods.Kitchen:
                OpenBanner(offer => offer is { PriceIsExternal: true, NoGive: false });
                return Button(ScreenType.PhoneStore, ButtonRole.Ok);
            default:
                OpenBanner(null);
                Press(ScreenType.PremiumPassOffer, ButtonRole.PremiumBuy);
                return Button(ScreenType.PhoneStore, ButtonRole.Ok);
        }
    }

    private ButtonReference AskForChest(MobileBankItems.BehaviourE behaviour)
    {
        GoTo(BankSection.Chests);
        // The position in the list of allowed chests is also the position among the visible cells.
        // If no chest has this behaviour, the index is -1 and Cell throws.
        var chest = MobileBankItems.GetChestItemsAllowed(User.Storage, User).FindIndex(item => item.Behaviour == behaviour);
        Click(Cell(Bank.Refs, ContainerRole.Chests, chest), ButtonRole.Select);
        return Button(MobileBankItems.GetChestItemsAllowed(User.Storage, User)[chest].GetLootboxScreenType(), ButtonRole.Purchase);
    }

    /// <param name="which">Chooses an offer; null for the season's pass, which comes first.</param>
    private void OpenBanner(Func<Content.Economy.Offers, bool>? which)
    {
        GoTo(BankSection.SpecialOffers);
        // The index counts banners in this container, so offers for videos are left out.
        var offers = User.GetOrderedOffers(popupSorting: false).FindAll(static offer => !offer.OfferStatic!.VisualTypeIsVideo);
        // The pass has the first banner until the player buys it, and moves the others by one. An
        // offer at index 2 of the list is therefore banner 3 without the pass and banner 2 with
        // it.
        var index = which == null ? 0 : offers.FindIndex(offer => which(offer.OfferStatic!)) + (User.WithPremium ? 0 : 1);
        Click(
            Bank.GetInnerRef(InnerRefRole.SpecialOffers)!.GetContainer(ContainerRole.Offers)!.Instances[index].Get<ReferenceView>()!.GetButton(ButtonRole.Pay)!,
            ButtonRole.Pay);
    }

    /// <summary>
    /// The test fails with an exception if no deal fits. A price of 0 means the gift of the day.
    /// </summary>
    private int FindDeal(Func<int, Bonus, bool> isWanted) => User.DailyOffers.Index()
        .First(deal => isWanted(User.Storage.Offers[deal.Item.OfferId].PriceAsInGame!.Data.Money, deal.Item.Bonus)).Index;

    /// <summary>
    /// Inactive cells stay in the container, so the index counts only the active ones.
    /// </summary>
    private static ButtonReference Cell(ReferenceView at, ContainerRole role, int index) =>
        at.GetContainer(role)!.Instances.Where(static item => item.IsActive).ElementAt(index).Get<ReferenceView>()!.GetButton(ButtonRole.Select)!;

    private ButtonReference Button(ScreenType screen, ButtonRole role)
    {
        var button = WaitFor(screen).GetButton(role)!;
        // The pause lets the window finish opening before the button is used.
        StepSeconds(0.5f);
        return button;
    }

    private void Suffer(Mishap mishap)
    {
        switch (mishap)
        {
            case Mishap.GameDies or Mishap.GameDiesLater:
                // After a hundredth of a second, the purchase may not have left the game yet, so
                // losing it is acceptable. Half a second gives it time to reach the server, and
                // then only an unfinished video may be lost.
                StepSeconds(mishap == Mishap.GameDies ? 0.01f : 0.5f);
                EndGame();

                // The reward for a finished purchase may open as soon as the player is home, and cover the home screen.
                Tweaks.Instance.SkipPopupsOnStart = true;
                StartGame();
                Until(() => ScreenType.Reward.IsOpened() || PutGreetingsAway(), "home");
                break;
            case Mishap.ServerDies:
                // One step lets the game send its command before the server disappears. The two
                // seconds without a server give the game time to notice the loss.
                Step();
                KillServer();
                StepSeconds(2f);
                StartServer();
                break;
            default:
                Step(2);
                break;
        }
    }

    /// <summary>
    /// Waits for a condition. Whenever the game reports that the server is gone, the test confirms the message, so that
    /// the game tries again.
    /// </summary>
    private void UntilOnline(Func<bool> condition, string what) => Until(
        () =>
        {
            if (Project.AppContext.TopScreen.Value == ScreenType.PopupNetworkError)
            {
                TryAgain();
            }

            // The condition isn't evaluated behind the error message. This matters for conditions
            // that touch something, like those of the chest.
            return !ScreenType.PopupNetworkError.IsOpened() && condition();
        },
        what);

    /// <summary>
    /// Opens and closes rewards until no more appear. After a start, windows that greet the player may come first, and
    /// are closed too.
    /// </summary>
    private void FinishRewards()
    {
        // The loop ends when a pass leaves the top screen as it was. With a reward above the home
        // screen, the first pass closes the reward, and the second finds the home screen
        // unchanged.
        for (ScreenType? before = null; before != Project.AppContext.TopScreen.Value;)
        {
            before = Project.AppContext.TopScreen.Value;
            CloseGreeting();
            StepSeconds(1f);
            if (ScreenType.Reward.IsOpened())
            {
                LookAtRewards();
            }
        }
    }

    /// <summary>
    /// The default case covers goods paid in the phone's store, whose money isn't part of the
    /// Purse. They count as paid, so IsGot must be true for them after every mishap.
    /// </summary>
    private bool IsPaid(Goods goods, Purse before) => goods switch
    {
        Goods.Gift => User.DailyOffers.Any(deal => deal.IsBought),
        Goods.Cards => User.Gold.Value < before.Gold || User.Gems.Value < before.Gems,
        Goods.Pennies or Goods.Pot => User.Gems.Value < before.Gems,
        Goods.Larder => User.Keys.Value < before.Keys,
        Goods.Video => User.ChestAdProgress.Value == 1,
        Goods.Course => User.Offers.Values.Any(static offer => offer.OfferStatic!.NoGive),
        _ => true,
    };

    /// <summary>
    /// Chests may hold any number of cards, so any increase is enough for them, except for the pot,
    /// whose number was promised. In the default case, any difference in the purse counts.
    /// </summary>
    private bool IsGot(Goods goods, Purse before) => goods switch
    {
        Goods.Cards or Goods.Larder => CountCards() > before.Cards,
        Goods.Pennies => User.Gold.Value == before.Gold + Pennies.BonusBuy.Sum(MoneyId.Gold),
        Goods.Pot => CountCards() == before.Cards + _seenCards,
        Goods.Spoon => User.WithPremium,
        _ => Holdings() != before,
    };

    private Purse Holdings() => new(User.Gold.Value, User.Gems.Value, User.Keys.Value, CountCards());

    /// <summary>Returns the number of bytes that the frames allocate.</summary>
    private long Measure(int frames, float step)
    {
        // The counter covers only this thread, so allocations by others, such as the server's
        // threads, don't disturb the measurement.
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < frames; i++)
        {
            if (step != 0f)
            {
                Bank.Scroll!.Offset += new Vector2(0f, step);
            }

            Loop.Step(1f / 60f);
        }

        return GC.GetAllocatedBytesForCurrentThread() - before;
    }

    /// <summary>
    /// A record compares by value, which IsGot relies on, and prints its amounts in the message of
    /// a failed purchase.
    /// </summary>
    private sealed record Purse(int Gold, int Gems, int Keys, int Cards);
}
