using Kesh.Client.Meta.Payments;
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Meta.Rewards.Chests;
using Kesh.Client.Platform.Offers;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User.Shop;
using Kesh.Content.Economy;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Net.Connection;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Buys things with different currencies, and interrupts some of the purchases. The game must always show what the
/// server has recorded.
/// </summary>
public sealed class PurchaseTests : GameFixture
{
    /// <summary>Amount of gems, gold and keys with which a rich player begins.</summary>
    private const int Wealth = 50_000;

    private MobileBankItems Larder => User.Storage.FindChest(MobileBankItems.BehaviourE.keys);

    private MobileBankItems Pennies => User.Storage.FindGold()[0];

    /// <summary>Gems that the store sells. The first time, the player gets more of them.</summary>
    private MobileBankItems Sugar => User.Storage.FindGems().Find(static item => item.BonusFirstBuy != null)!;

    [Fact]
    public void Goods_can_be_bought_with_every_kind_of_price()
    {
        StartRich();
        Assert.DoesNotContain(
            User.Storage.MobileBankItems.Values.Concat<IBankItem>(User.Storage.Offers.Values),
            static item => item.ExternalPrice is { IsEmpty: false, IsInvalid: true });

        // The player pays gems to get gold, and must confirm this.
        var gold = User.Gold.Value;
        Confirm(Pennies);
        Press(ScreenType.PopupConfirmPurchase, ButtonRole.Purchase);
        Until(() => User.Gold.Value == gold + Worth(Pennies), "the pennies");
        Assert.Equal(Wealth - PriceOf(Pennies), User.Gems.Value);

        // The player pays keys to open a chest.
        ShowChest(Larder);
        Press(ScreenType.KeysChestPurchasePopup, ButtonRole.Purchase);
        LookAtRewards();
        Assert.Equal(Wealth - PriceOf(Larder), User.Money[(int)MoneyId.Keys].Value);
        Assert.False(ScreenType.KeysChestPurchasePopup.IsOpened());

        // Among the deals of the day, one is free, and another one costs gold.
        foreach (var isFree in new[] { true, false })
        {
            var slot = Enumerable.Range(0, User.DailyOffers.Count).First(place => Price(place) is { } price
                && (isFree ? price.Money == 0 : price is { Money: > 0, MoneyType.Code: (int)MoneyId.Gold }));
            var before = User.Gold.Value;
            Buy(User.Storage.Offers[User.DailyOffers[slot].OfferId], slot + 1);
            Until(() => User.DailyOffers[slot].IsBought, "the deal");
            LookAtRewards();
            Assert.True(isFree || User.Gold.Value < before);
        }

        // The player buys gems in the simulated phone's store, which takes pocket money, a kind of play money. The
        // first time, they get twice as many.
        var gems = User.Gems.Value;
        Buy(Sugar);
        Press(ScreenType.PhoneStore, ButtonRole.Ok);
        Until(() => User.Gems.Value > gems, "the sugar");
        AssertIdle(Sugar);
        AssertSameAfterRestart();
        Assert.Empty(Errors);

        Money.MoneyStruct? Price(int place) => User.Storage.Offers.GetValueOrDefault(User.DailyOffers[place].OfferId)?.PriceAsInGame?.Data;
    }

    [Fact]
    public void A_purchase_that_fails_costs_nothing_and_says_why()
    {
        StartRich();
        var gems = User.Gems.Value;
        var sack = SellOnlyOne(Sugar);

        // The player cancels in the store.
        Buy(sack);
        Press(ScreenType.PhoneStore, ButtonRole.Exit);
        AssertIdle(sack);
        Assert.False(ScreenType.PopupAlert.IsOpened());

        // Each week, the player gets enough pocket money for one sack. They can't buy a second sack before the next
        // week.
        Buy(sack);
        Press(ScreenType.PhoneStore, ButtonRole.Ok);
        Until(() => User.Gems.Value > gems, "the sugar");
        gems = User.Gems.Value;
        Buy(sack);
        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        AssertIdle(sack);
        Pass(TimeSpan.FromDays(7));
        Buy(sack);
        Press(ScreenType.PhoneStore, ButtonRole.Exit);
        Assert.Equal(gems, User.Gems.Value);

        // The server refuses to sell an offer that the player doesn't have.
        Errors.Clear();
        var offer = User.Storage.Offers.Values.First(offer => offer.PriceIsExternal && offer.NoGive);
        Buy(offer);
        Press(ScreenType.PhoneStore, ButtonRole.Ok);
        Press(ScreenType.PopupAlert, ButtonRole.Ok);

        // The refused purchase is over, so the player can try again.
        Buy(offer);
        Press(ScreenType.PhoneStore, ButtonRole.Exit);
        AssertSameAfterRestart();
    }

    /// <summary>
    /// The connection is lost when the player has just paid. They try to buy the same again before the goods arrive.
    /// </summary>
    [Fact]
    public void A_purchase_that_is_still_on_its_way_is_explained_and_delivered_later()
    {
        StartRich();
        var gems = User.Gems.Value;
        Buy(Sugar);
        WaitFor(ScreenType.PhoneStore);
        Get<EsrvManager>().Disconnect();
        Press(ScreenType.PhoneStore, ButtonRole.Ok);
        Until(() => Sugar.PendingPurchaseProperty.Value, "the payment");
        List<bool> results = [];
        Streams.Raise(UiEvent.BuyConsumable, new PaymentData(Sugar, -1, (isBought, _, _) => results.Add(isBought)));
        var notice = WaitFor(ScreenType.PopupAlert);
        Assert.Equal(
            (User.Storage.GetPhrase("Purchase_info"), User.Storage.GetPhrase("BankItemPendingPurchase")),
            (notice.GetText(TextRole.Title)!.Value, notice.GetText(TextRole.Description)!.Value));
        Assert.False(ScreenType.Waiting.IsOpened());
        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        Assert.Empty(results);

        Streams.Raise(SyncEvent.Reconnect);
        Until(() => results.Count > 0, "the delivery");
        Assert.True(Assert.Single(results));
        Assert.Equal(gems + Worth(Sugar), User.Gems.Value);
        AssertIdle(Sugar);
        AssertSameAfterRestart();
    }

    /// <summary>
    /// The bank lets bought money fly to the player's amount. If the player leaves the bank before the money arrives,
    /// a window shows it instead.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Money_from_the_store_has_a_window_only_if_the_bank_can_no_longer_show_it(bool isFromBank)
    {
        StartRich();
        var gems = User.Gems.Value;
        Streams.Raise(UiEvent.BuyConsumableBankItem, new PurchaseConfirmContext
        {
            ItemToPurchase = Sugar, OnSuccess = isFromBank ? static () => { } : null,
        });
        Press(ScreenType.PhoneStore, ButtonRole.Ok);
        Until(() => User.Gems.Value == gems + Worth(Sugar), "the sugar");
        StepSeconds(0.5f);
        Assert.Equal(isFromBank, ScreenType.Reward.IsOpened());
        Assert.Empty(Errors);
    }

    /// <summary>Money that arrives while the window is open doesn't change it, but the next window sees it.</summary>
    [Fact]
    public void What_the_player_lacks_is_measured_when_the_question_opens()
    {
        StartAtHome();
        var (price, lacking) = (PriceOf(Pennies), (PriceOf(Pennies) + 1) / 2);
        RunCommands($"set_money 1 {price - lacking}");
        Until(() => User.Gems.Value == price - lacking, "money");
        Confirm(Pennies);
        RunCommands($"set_money 1 {Wealth}");
        Until(() => User.Gems.Value == Wealth, "more money");
        Press(ScreenType.PopupConfirmPurchase, ButtonRole.Purchase);
        Assert.Contains($" {lacking} ", WaitFor(ScreenType.PopupNotEnoughResources).GetText(TextRole.DescriptionFull)!.Value);
        Press(ScreenType.PopupNotEnoughResources, ButtonRole.Exit);
        Press(ScreenType.PopupConfirmPurchase, ButtonRole.Exit);
        Confirm(Pennies);
        Press(ScreenType.PopupConfirmPurchase, ButtonRole.Purchase);
        Until(() => User.Gems.Value == Wealth - price, "the pennies");
        Assert.Empty(Errors);
    }

    [Fact]
    public void An_offer_that_ends_while_the_player_is_in_the_store_costs_nothing()
    {
        StartRich();
        var (gems, cards) = (User.Gems.Value, User.AvailCards.Sum(static card => card.Count));
        var sack = SellOnlyOne(Sugar);
        Until(() => User.GetOrderedOffers(popupSorting: false).Exists(IsSoldByStore), "an offer for pocket money");
        var offer = User.GetOrderedOffers(popupSorting: false).Find(IsSoldByStore)!;
        offer.GetOfferScreenType().Open(offer);
        Press(ScreenType.PopupOffer, ButtonRole.Ok);
        WaitFor(ScreenType.PhoneStore);
        Pass(offer.FinishTime - Clock.GetUtcNow().UtcDateTime + TimeSpan.FromMinutes(1));
        Press(ScreenType.PhoneStore, ButtonRole.Ok);
        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        WaitFor(ScreenType.Home);
        Assert.False(ScreenType.Waiting.IsOpened());
        Assert.False(User.GetOrderedOffers(popupSorting: false).Exists(IsSoldByStore));
        Assert.Equal((gems, cards), (User.Gems.Value, User.AvailCards.Sum(static card => card.Count)));

        // The player still has all of their pocket money, and can buy a sack with it.
        Buy(sack);
        Press(ScreenType.PhoneStore, ButtonRole.Ok);
        Until(() => User.Gems.Value > gems, "the sugar");
        AssertSameAfterRestart();

        static bool IsSoldByStore(OfferInfo offer) => offer.OfferStatic!.PriceIsExternal;
    }

    [Theory]
    [InlineData(0)]
    [InlineData(2)]
    [InlineData(5)]
    [InlineData(12)]
    public void A_purchase_is_given_once_if_the_game_is_killed_between_confirmation_and_reward(int frames)
    {
        StartRich();
        var gems = User.Gems.Value;
        Buy(Sugar);
        WaitFor(ScreenType.PhoneStore);
        StepSeconds(0.6f);
        Window.GetWindow(ScreenType.PhoneStore)!.GetButton(ButtonRole.Ok)!.Button.Click();
        Step(frames);
        EndGame();

        // If the game had already received the gems before it ended, no reward appears now.
        StartGame();
        var quiet = 0;
        Until(
            () =>
            {
                CloseGreeting();
                quiet = Project.AppContext.TopScreen.Value == ScreenType.Home && !Game.IsAnswerDue ? quiet + 1 : 0;
                return ScreenType.Reward.IsOpened() || quiet > 180;
            },
            "what was paid");
        if (ScreenType.Reward.IsOpened())
        {
            LookAtRewards();
        }

        // The reward must not appear once more when the player comes home later.
        Assert.False(Get<RewardShower>().TryEnqueueUnseen());
        AssertIdle(Sugar);
        var after = User.Gems.Value;
        AssertSameAfterRestart();
        Assert.Equal(after, User.Gems.Value);
        Assert.Equal(gems + Worth(Sugar), after);
        Assert.Single(Log, static line => line.Contains("FacebookUtils.ProcessPurchase", StringComparison.Ordinal));
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The player wants to know what a card does before they pay for it. The card's story is less important.
    /// </summary>
    [Fact]
    public void A_card_for_sale_shows_what_it_can_do()
    {
        ChangeContent("en/cardTalents.amf", static talents =>
        {
            foreach (var talent in talents.Content.Values)
            {
                talent["description"] = $"Does trick {talent.GetInt("id")}.";
            }
        });
        StartAtHome();
        var offer = User.Storage.Offers.Values.First(
            static offer => offer is { StructVisualTypeChoice: "cards", BonusId.Elements: [{ Data.DataAsCard.CardId.Talents.Count: > 0 }, ..] });
        var use = string.Join('\n', offer.BonusId!.Elements[0].Data.DataAsCard!.CardId!.Talents.Select(static talent => $"Does trick {talent!.Id}."));
        ScreenType.PopupOffer.Open(new OfferInfo(offer.Id, DateTime.MinValue, Clock.GetUtcNow().UtcDateTime.AddDays(1), User.Storage));
        Assert.Equal(use, WaitFor(ScreenType.PopupOffer).GetText(TextRole.Description)!.Value);
        ScreenType.PopupOffer.Close();
        ScreenType.PopupConfirmPurchase.Open(new PurchaseConfirmContext { ItemToPurchase = offer, Bonus = offer.BonusId!.Elements[0].Data });
        var card = WaitFor(ScreenType.PopupConfirmPurchase).GetInnerRef(InnerRefRole.Card)!;
        Assert.Equal(use, card.GetText(TextRole.Description)!.Value);
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    private static void Buy(IBankItem item, int slot = 0) =>
        Streams.Raise(UiEvent.BuyConsumableBankItem, new PurchaseConfirmContext { ItemToPurchase = item, Slot = slot });

    private static int Worth(MobileBankItems item) => new[] { item.BonusBuy, item.BonusFirstBuy }
        .SelectMany(static bundle => bundle?.Elements ?? []).Sum(static element => element.Data.DataAsMoney?.Money ?? 0);

    private static void Confirm(MobileBankItems item) => ScreenType.PopupConfirmPurchase.Open(new PurchaseConfirmContext
    {
        ItemToPurchase = item, Bonus = item.BonusBuy!.Elements[0].Data, ConfirmCallback = static wish => Streams.Raise(UiEvent.BuyConsumableBankItem, wish),
    });

    private void ShowChest(MobileBankItems item) => item.GetLootboxScreenType().Open(new LootboxWindowContext
    {
        Lootbox = item.GetLootbox(), League = User.Storage.FindMyLeague(User), ItemToPurchase = item, HasPremium = true, LineUnlocked = true,
        ConfirmCallback = static wish => Streams.Raise(UiEvent.BuyConsumableBankItem, wish),
    });

    private static int PriceOf(MobileBankItems item) => item.PriceAsInGame!.Data.Money;

    /// <summary>
    /// Lets an item cost all of the pocket money that the player gets in a week, so that they can't buy a second one.
    /// </summary>
    private MobileBankItems SellOnlyOne(MobileBankItems item)
    {
        var shop = Get<DB>().GetFirst<PhoneShop>();
        shop.Products[item.ExternalPrice!.RateId].Price = shop.PocketMoney;
        return item;
    }

    private void StartRich()
    {
        StartAtHome();
        RunCommands("set_rating 5000", $"set_money 1 {Wealth}", $"set_money 2 {Wealth}", $"set_money 4 {Wealth}");
        Until(() => User.Money[(int)MoneyId.Keys].Value == Wealth, "money");
    }

    /// <summary>Waits for the end of a purchase, and checks that the item no longer counts as being bought.</summary>
    private void AssertIdle(MobileBankItems item)
    {
        Until(() => !ScreenType.Waiting.IsOpened(), "the end of the purchase");
        Assert.False(item.PendingPurchaseProperty.Value);
    }

    private void AssertSameAfterRestart()
    {
        StepSeconds(1);
        var before = Holdings();
        EndGame();
        StartAtHome();
        Assert.Equal(before, Holdings());
    }

    private string Holdings() => string.Join(
        ' ',
        User.Gems.Value, User.Gold.Value, User.Money[(int)MoneyId.Keys].Value, User.AvailCards.Sum(static card => card.Count));
}
