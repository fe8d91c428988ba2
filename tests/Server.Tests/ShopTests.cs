/*
 * Checks shop, quest, event and letter requests by sending them for a simulated player and
 * comparing replies with that player's state. xUnit builds a new instance for each test case, so
 * the constructor's rating and gems are the common starting point, and a test then edits Storage
 * (the content) or State (the player) directly before it sends requests. Ask expects success and
 * returns the reply's data, Refused expects an error, and Pay expects success and a single event.
 * Time passes only where a test moves the player's clock, which makes cooldowns and day changes
 * exact. Several tests must send a request such as "fp" or "getCurrentOffers" after an edit,
 * because the server brings letters, events or offers up to date while it answers.
 */
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Month;
using Kesh.Server.Quests;

namespace Kesh.Server;

/// <summary>Tests the bank, quests, events and letters with the game's own content.</summary>
public sealed class ShopTests : IDisposable
{
    /// <summary>
    /// Far more than the purchases in these tests cost, so a refusal comes from the rule under
    /// test. Tests about too little money overwrite the balance.
    /// </summary>
    private const int StartGems = 100_000;

    private readonly TestPlayer _player = new(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")));

    public ShopTests()
    {
        // Both the current and the highest rating are set, because rules can follow either one. A
        // test that needs a lower league has to decide whether to lower one or both.
        State["rating"] = State["ratingMax"] = Storage.GetTopRating();
        State["money"]["1"] = StartGems;
    }

    private Storage Storage => _player.Storage;

    /// <summary>
    /// Fetched from the player at each use. A refused request can undo unsaved changes, so hold on
    /// to parts of the state across requests only with care.
    /// </summary>
    private Amf State => _player.State;

    private int Gems => State["money"].GetInt("1");

    private int Gold => State["money"].GetInt("2");

    public void Dispose() => _player.Dispose();

    [Fact]
    public void Gold_can_be_bought_for_gems()
    {
        // Gold is remembered as a starting value, since a new player may already own some. The
        // expected results below are differences from it.
        var (gold, price) = (Gold, 40);
        var item = Storage.AddGold(new Amf { ["choice"] = "inGame", ["money"] = price, ["moneyType"] = (int)MoneyId.Gems });
        Ask("purchaseBankItem", ("bankItemId", item.Id));
        // The first purchase of an item pays 70 gold and 30 extra. The second one below pays only
        // 70, so the total goes from 100 to 170.
        Assert.Equal((StartGems - price, gold + 70 + 30), (Gems, Gold));
        Assert.Equal(1, State["purchasedBankItems"].GetInt($"{item.Id}"));
        // Tests the exact limit: 39 gems are refused, and 40 gems are enough and leave 0.
        State["money"]["1"] = price - 1;
        Refused("purchaseBankItem", ("bankItemId", item.Id));
        State["money"]["1"] = price;
        Ask("purchaseBankItem", ("bankItemId", item.Id));
        Assert.Equal((0, gold + 70 + 30 + 70), (Gems, Gold));
        // An item that is paid for in a store must not be handed out by the request for in-game
        // money, and neither must an unknown id.
        Refused("purchaseBankItem", ("bankItemId", Storage.MobileBankItems.Values.First(static item => item.PriceIsExternal).Id));
        Refused("purchaseBankItem", ("bankItemId", 12345));
    }

    [Theory]
    [InlineData("purchaseBankItem")]
    [InlineData("cardUpgrade")]
    [InlineData("battlePassBuyRewardLevel")]
    [InlineData("adventureDeckReroll")]
    public void No_price_is_taken_that_has_changed_since_the_player_saw_it(string command)
    {
        var item = Storage.AddGold(new Amf { ["choice"] = "inGame", ["money"] = 40, ["moneyType"] = (int)MoneyId.Gems });
        var card = State["cards"].Content.Keys.First();
        // Enough copies for an upgrade, so that "cardUpgrade" can fail only because of the price.
        State["cards"][card]["count"] = 1000;
        (string, Amf)[] wish = [("bankItemId", item.Id), ("cardId", int.Parse(card))];
        Ask("getDailyOffers"); // Saves the changed state, so that the refusal doesn't undo it.
        var money = Money();
        // The same fields go to all four commands, although a command needs only some of them.
        // Only the added "v" makes this request differ from the one below that must succeed.
        Assert.Equal("OUTDATED_PRICE", _player.Ask(command, [.. wish, ("v", "old")]).GetString("err"));
        Assert.Equal(money, Money());
        Ask(command, wish);
        Assert.NotEqual(money, Money());

        // The text of the whole money table is compared, so a change in any currency is noticed,
        // whichever one the command charges.
        string Money() => $"{State["money"]}";
    }

    [Fact]
    public void The_cards_of_a_chest_can_be_swapped_a_limited_number_of_times()
    {
        var item = Storage.AddChest(MobileBankItems.BehaviourE.replace).Id;
        // The number of swaps comes from the reply and not from a constant, so the test still
        // holds if the content allows more or fewer.
        var left = Ask("purchaseBankItem", ("bankItemId", item))["bankChests"][$"{item}"].GetInt("leftReplace");
        Assert.True(left > 0);
        var cards = CountCards();
        // Stops before the last swap, which behaves differently. With 3 swaps the loop makes two,
        // and expects 2 and then 1 to be left.
        for (; left > 1; left--)
        {
            Assert.Equal(left - 1, Ask("bankChestRerollSlot", ("bankItemId", item), ("slotId", 1))["bankChest"].GetInt("leftReplace"));
        }

        // While swaps are left, the cards lie in the chest and aren't yet the player's.
        Assert.Equal(cards, CountCards());
        // The last swap also empties the chest: the reply has a log of the goods, and the cards
        // are added to the collection.
        Assert.NotEqual(0, Ask("bankChestRerollSlot", ("bankItemId", item), ("slotId", 1))["bonusLog"].AssocSize());
        Assert.True(CountCards() > cards);
        // The chest was handed out with the last swap, so taking it as well would pay twice.
        Refused("bankChestTake", ("bankItemId", item));
    }

    [Fact]
    public void A_swap_is_not_used_up_if_there_is_no_other_card()
    {
        var item = Storage.AddChest(MobileBankItems.BehaviourE.replace).Id;
        var chest = Ask("purchaseBankItem", ("bankItemId", item))["bankChests"][$"{item}"];
        // Slots are counted from 1 in requests, but the list is counted from 0, so slot 1 is
        // compared with the first card entry.
        var (left, card) = (chest.GetInt("leftReplace"), FindCards(chest)[0].GetInt("cardId"));
        foreach (var league in Storage.SortedLeagues)
        {
            // Leaves the drawn card as the only one of its rarity in the leagues. Cards of other
            // rarities stay, so the test also fails if a swap changes the rarity.
            league.Cards.RemoveAll(id => id != card && Storage.Cards[id].Rarity == Storage.Cards[card].Rarity);
        }

        var after = Ask("bankChestRerollSlot", ("bankItemId", item), ("slotId", 1))["bankChest"];
        // Both the card and the number of swaps must be as before: a swap that can't change
        // anything costs nothing.
        Assert.Equal((left, card), (after.GetInt("leftReplace"), FindCards(after)[0].GetInt("cardId")));
    }

    [Fact]
    public void A_chest_can_offer_a_choice_between_two_cards()
    {
        var item = Storage.AddChest(MobileBankItems.BehaviourE.choice).Id;
        var cards = FindCards(Ask("purchaseBankItem", ("bankItemId", item))["bankChests"][$"{item}"]);
        // Only entries with a "cards" field leave a choice open. Their positions are kept, because
        // the slot number sent below is the position plus 1.
        var open = Enumerable.Range(0, cards.Count).Where(i => cards[i].ContainsKey("cards")).ToList();
        Assert.NotEmpty(open);
        foreach (var i in open)
        {
            // An index beyond the two cards is refused, and the choice stays open for the valid
            // request that follows.
            Refused("bankChestSelectReward", ("bankItemId", item), ("slotId", i + 1), ("selectIndex", 3));
            var isLast = i == open[^1];
            // The goods are logged only with the last open choice. With two open slots, the first
            // reply has no "bonusLog" and the second one has it.
            Assert.Equal(isLast, Ask("bankChestSelectReward", ("bankItemId", item), ("slotId", i + 1), ("selectIndex", 2)).ContainsKey("bonusLog"));
            // Earlier choices haven't been handed out yet, so the collection is checked only after
            // the last one. Index 2 stands for the first entry under "cards".
            Assert.True(!isLast || State["cards"].ContainsKey(cards[i]["cards"].GetString("0")));
        }
    }

    /// <summary>
    /// The chest has two draws for common cards, which can find the same card. The game would show both as one, with
    /// only one choice.
    /// </summary>
    [Fact]
    public void A_chest_with_a_choice_contains_different_cards()
    {
        var item = Storage.AddChest(MobileBankItems.BehaviourE.choice);
        foreach (var drop in item.GetLootbox()!.DropCards)
        {
            // Both draws are the same, so without a rule against it they would sometimes find the
            // same card.
            var draw = new Amf { ["rarity"] = "Common", ["count"] = 1, ["chance"] = 1 };
            drop.Cards = [new(Storage, draw), new(Storage, draw)];
        }

        // The draws are random, so one chest would prove little. Many rounds make it very likely
        // that a repeated card shows up.
        for (var i = 0; i < 200; i++)
        {
            // Refills the balance to exactly the price, so that the number of rounds doesn't
            // depend on the starting gems.
            State["money"]["1"] = item.GetPrice();
            var chest = Ask("purchaseBankItem", ("bankItemId", item.Id))["bankChests"][$"{item.Id}"];
            var cards = FindCards(chest).ConvertAll(static entry => entry.GetInt("cardId"));
            Assert.Equal(2, cards.Count);
            // Distinct keeps the order and drops repeats, so the two sequences are equal only if
            // no card occurs twice.
            Assert.Equal(cards.Distinct(), cards);
            // An unemptied chest blocks the next purchase, so each round has to end with this.
            Ask("bankChestTake", ("bankItemId", item.Id));
        }
    }

    [Fact]
    public void A_chest_can_show_its_contents_before_it_is_bought()
    {
        var item = Storage.AddChest(MobileBankItems.BehaviourE.fortune);
        var seen = Look();
        // A second look must not draw again, or a player could look until the contents are good.
        Assert.Equal(seen, Look());
        var log = Ask("purchaseBankItem", ("bankItemId", item.Id))["bonusLog"];
        Assert.Equal(seen, Describe(log));
        // The chest itself may contain gems. With a price of 100 and 20 gems inside, the balance
        // falls by only 80.
        Assert.Equal(StartGems - item.GetPrice() + log.CountMoney(MoneyId.Gems), Gems);

        List<(int Card, int Count, int Money)> Look() =>
            Describe(Ask("bankChestFortuneInit", ("bankItemId", item.Id))["bankChests"][$"{item.Id}"]["bonusLog"]);

        // Turns the entries into tuples, which are compared by value. Two replies can then be
        // compared entry by entry, without the fields that don't matter here.
        static List<(int Card, int Count, int Money)> Describe(Amf contents) =>
            contents.ToList().ConvertAll(static entry => (entry.GetInt("cardId"), entry.GetInt("count"), entry.GetInt("money")));
    }

    [Fact]
    public void Offers_end_when_they_are_bought_and_chains_go_step_by_step()
    {
        // Without other offers, nothing can compete with the ones added here for a turn, and they
        // all start with the first request below.
        Storage.Offers.Clear();
        var (offer, once) = (Storage.AddOffer("cooldown"), Storage.AddOffer("limited"));
        // The steps are offers of their own, to which the chain refers by id. The last one gets a
        // store price, so the chain is tested with both ways to pay.
        List<Offers> steps = [Storage.AddOffer("limited", isStep: true), Storage.AddOffer("limited", isStep: true), Storage.AddOffer("limited", isStep: true)];
        (steps[^1].Price, steps[^1].PriceType) = (new ExternalStores(Storage, new Amf()), Offers.PriceE.External);
        var chain = Storage.AddOffer("chain");
        chain.TypeAsChain!.List = steps.ConvertAll(static step => step.Id);
        // Starts the offers. Until then the player's state has no end time for them.
        _player.Ask("getCurrentOffers");
        // Despite its name, "duration" holds the moment when the offer ends, in Unix seconds, and
        // not a length of time.
        Assert.Equal(_player.Clock.Now.AddDays(2).ToUnixTimeSeconds(), State["offers"][$"{offer.Id}"].GetDouble("duration"));
        Buy(offer);
        Refuse(offer);
        Buy(once);
        // At each step only the current one can be bought: the later ones are refused before it,
        // and it is refused itself afterwards. With three steps, the first round refuses steps 2
        // and 3, buys step 1 and then refuses step 1.
        foreach (var (i, step) in steps.Index())
        {
            Assert.True(IsRunning());
            Assert.All(steps.Skip(i + 1), Refuse);
            Buy(step);
            Refuse(step);
        }

        // The chain ends with its last step, although its time isn't over: the clock hasn't moved
        // since it started.
        Assert.False(IsRunning());
        // The clock has stood still since the purchase, so this is one second before the cooldown
        // ends. One second later the offer must be back, while the limited one stays gone.
        _player.Clock.Now += TimeSpan.FromSeconds(offer.Cooldown - 1);
        Refuse(offer);
        _player.Clock.Now += TimeSpan.FromSeconds(1);
        Buy(offer);
        Refuse(once);

        bool IsRunning() => State["offers"][$"{chain.Id}"].GetDouble("duration") > _player.Clock.Now.ToUnixTimeSeconds();

        void Refuse(Offers offer)
        {
            // The player can afford the offer, so the refusal can't be due to a lack of gems.
            State["money"]["1"] = 40;
            Refused("purchaseOffer", ("offerId", offer.Id));
        }

        // The player has exactly as much money as the offer costs.
        void Buy(Offers offer)
        {
            (State["money"]["1"], State["money"]["2"]) = (offer.PriceIsExternal ? 0 : 40, 0);
            if (offer.PriceIsExternal)
            {
                Pay("bankPendingAdd", offer.Id);
            }
            else
            {
                Ask("purchaseOffer", ("offerId", offer.Id));
            }

            // An offer for gems uses up all 40, and one with a store price starts with none, so
            // both end with 0 gems. The 70 gold are exactly the goods, since gold was set to 0.
            Assert.Equal((0, 70), (Gems, Gold));
        }
    }

    /// <summary>
    /// Some offers can't run at the same time, for example two offers for watching videos. Over time, all offers must
    /// get their turn.
    /// </summary>
    [Fact]
    public void Offers_of_the_same_kind_take_turns()
    {
        // The first offer of this group can come back before the last one has had its turn.
        Enumerable.Range(0, 6).ToList().ForEach(_ => Storage.AddOffer("cooldown", group: 999));
        // Offers that should run at some time, and offers that did. Both grow day by day and are
        // compared at the end.
        var (seen, due) = (new HashSet<int>(), new HashSet<int>());
        for (var day = CountDaysOfOffers(); day > 0; day--)
        {
            // Collected anew each day, because the conditions are checked against the clock and an
            // offer may suit the player only on some days.
            due.UnionWith(Storage.Offers.Values.Where(IsForPlayer)
                .Where(static offer => !offer.NoGive && !offer.TypeIsBankDaily).Select(static offer => offer.Id));
            _player.Ask("getCurrentOffers");
            // The state also keeps offers that have ended, so only those with an end time in the
            // future count as running.
            var running = State["offers"].Content.Where(offer => offer.Value.GetDouble("duration") > _player.Clock.Now.ToUnixTimeSeconds())
                .Select(offer => Storage.Offers[int.Parse(offer.Key)]).ToList();
            Assert.True(running.Count(static offer => offer.TypeIsChain) <= 1 && running.Count(static offer => offer.TypeIsAd) <= 1);
            // Offers without a positive group number are not limited by a group, so they are left
            // out before the check for repeats.
            Assert.Distinct(running.Select(static offer => offer.GroupId).Where(static group => group > 0));
            seen.UnionWith(running.Select(offer => offer.Id));
            _player.Clock.Now += TimeSpan.FromDays(1);
        }

        // Fails in both directions: if an offer never got its turn, and if one ran that wasn't
        // meant for this player.
        Assert.Equal(due.Order(), seen.Order());
    }

    /// <summary>Only one epic card isn't complete yet, so most random cards would be of no use.</summary>
    [Fact]
    public void Players_with_complete_cards_get_only_offers_without_cards()
    {
        CardCollection.Complete(State, _player.Storage);
        // If an offer named the unfinished card, that offer would be useful and would rightly
        // appear. The card is therefore chosen from those that no offer names.
        var named = Storage.Offers.Values.SelectMany(FindCards).Select(static card => card.CardId).ToHashSet();
        var epic = Storage.Cards.Values.Last(card => card.ShowInDeck && card.Rarity!.Rarity == "Epic" && !named.Contains(card));
        State["cards"][$"{epic.Id}"]["level"] = 0;

        // One offer has 15 copies of a card, and the player needs only one more.
        var (offer, almost) = (Storage.AddOffer("cooldown"), Storage.Cards[Storage.SortedLeagues[0].Cards[0]]);
        offer.BonusId!.Elements[0].Data = Storage.CreateCards(almost.Id, 15);
        var last = almost.Rarity!.Upgrades;
        // One copy short of the last upgrade. If that costs 10 copies, the player has 9, and 14 of
        // the 15 in the offer would be of no use.
        State["cards"][$"{almost.Id}"] = new Amf { ["level"] = last.Count - 1, ["count"] = last[^1].CardCost - 1 };
        // This query runs only when it is compared at the end, so the conditions are checked with
        // the clock after the last day. A chain is left out if any of its steps contains a card.
        var due = Storage.Offers.Values.Where(IsForPlayer)
            .Where(offer => !offer.NoGive && !offer.TypeIsBankDaily && !StepsOf(offer).Append(offer).SelectMany(FindCards).Any())
            .Select(static offer => $"{offer.Id}");
        // Removes offers that may have started before the cards were completed.
        State.Unset("offers");
        var seen = new HashSet<string>();
        for (var day = CountDaysOfOffers(); day > 0; day--)
        {
            _player.Ask("getCurrentOffers");
            // Takes all recorded offers and not just the running ones, so an unsuitable offer is
            // noticed even if it has already ended.
            seen.UnionWith(State["offers"].Content.Keys);
            _player.Clock.Now += TimeSpan.FromDays(1);
        }

        Assert.Equal(due.Order(), seen.Order());

        // An offer without a bundle gives an empty list, and contents other than cards are
        // skipped. Inside this test, this function hides the class's method of the same name,
        // which takes a chest.
        static IEnumerable<Bonus.BonusCard> FindCards(Offers offer) =>
            offer.BonusId?.Elements.Select(static element => element.Data.Data).OfType<Bonus.BonusCard>() ?? [];
    }

    /// <summary>Some offers sell only gold, which players need for the upgrades of their cards.</summary>
    [Theory, InlineData(true), InlineData(false)]
    public void Players_who_have_finished_all_cards_are_not_offered_gold(bool hasFinished)
    {
        CardCollection.Complete(State, _player.Storage);
        if (!hasFinished)
        {
            // A single unfinished card is enough to make gold useful again.
            State["cards"][$"{Storage.Cards.Values.Last(static card => card.ShowInDeck).Id}"]["level"] = 0;
        }

        // The two offers are in different groups, so both would appear on the same day if the
        // player had a use for both.
        SellDaily((1, 50, Storage.CreateMoney(MoneyId.Gold, 70)), (2, 50, Storage.CreateChest(Storage.Lootboxes.Keys.First())));
        Assert.Equal(
            hasFinished ? ["lootbox"] : ["money", "lootbox"],
            State["dailyOffers"].ToList().Select(static place => place["bonusElement"].GetString("choice")));
    }

    [Fact]
    public void A_daily_deal_is_sold_once_a_day_and_the_daily_gift_is_given_once()
    {
        // Makes the second video further down come too early, as the clock doesn't move between
        // the two.
        Storage.OffersSettings.ResetAdCooldown = TimeSpan.FromHours(1);
        // Group 1 has only the free gift, and group 2 has two deals. A reset can therefore replace
        // the deal but has nothing to put in place of the gift.
        SellDaily((1, 0, Storage.CreateMoney(MoneyId.Gems, 5)), (2, 50, CreateCommonCards(4)), (2, 50, CreateCommonCards(4)));
        var (gift, offer) = (State["dailyOffers"]["1"].GetInt("offerId"), State["dailyOffers"]["2"].GetInt("offerId"));

        // The player looked at a deal before midnight. The deal now has another card, so the purchase must be refused.
        var card = State["dailyOffers"]["2"]["bonusElement"].GetInt("cardId");
        Refused("dailyOfferPurchase", ("offerId", offer), ("slotNum", 2), ("cardId", card + 1));
        // Exactly the price in gold, so that the balance must be 0 after the purchase.
        State["money"]["2"] = 50;
        var cards = CountCards();
        Ask("dailyOfferPurchase", ("offerId", offer), ("slotNum", 2), ("cardId", card));
        Assert.Equal((0, cards + 4), (Gold, CountCards()));
        Ask("dailyOfferPurchase", ("offerId", gift), ("slotNum", 1));
        Refused("dailyOfferPurchase", ("offerId", gift), ("slotNum", 1));
        Assert.Equal(StartGems + 5, Gems);

        // The ids are copied before the video is reported, since the reply to it already has the
        // new deals.
        var before = State["dailyOffers"].ToList().ConvertAll(place => place.GetInt("offerId"));
        var after = Ask("videoViewed", ("source", "dailyOffers"), ("status", 3))["dailyOffers"].ToList();
        // Of the earlier offers only the gift remains. It also keeps its mark as bought, so a
        // video can't be used to get it again.
        Assert.Equal([gift], after.ConvertAll(place => place.GetInt("offerId")).Intersect(before));
        Assert.Equal([gift], after.FindAll(place => place.GetBool("bought")).ConvertAll(place => place.GetInt("offerId")));
        Refused("videoViewed", ("source", "dailyOffers"), ("status", 3));
        _player.Clock.Now += TimeSpan.FromDays(1);
        // The next day clears all marks, including that of the gift.
        Assert.All(Ask("getDailyOffers")["dailyOffers"].ToList(), place => Assert.False(place.GetBool("bought")));
    }

    /// <summary>
    /// The price of a daily chest follows the current rating, so its contents must too. The player reached the highest
    /// league but has fallen back to the second one.
    /// </summary>
    [Fact]
    public void A_daily_chest_contains_what_the_current_league_pays_for()
    {
        // Only the current rating is lowered. The highest rating stays at the top, so the wrong
        // choice between the two gives a different amount below.
        State["rating"] = Storage.SortedLeagues[1].GetRatingToAchieve();
        var chest = Storage.Lootboxes.Values.First();
        // Each league's row pays as much gold as the league's rank, so the amount received shows
        // which row was used.
        chest.DropCards = [.. Storage.SortedLeagues.Select(league => new Lootboxes.StructDropCards(Storage, new Amf { ["leagueId"] = league.Id })
        {
            Money = [Storage.CreatePrice(MoneyId.Gold, league.Ord)],
        })];
        SellDaily((1, 0, Storage.CreateChest(chest.Id)));
        var log = Ask("dailyOfferPurchase", ("offerId", State["dailyOffers"]["1"].GetInt("offerId")), ("slotNum", 1))["bonusLogs"].ToList();
        Assert.Equal(Storage.SortedLeagues[1].Ord, Assert.Single(log).GetInt("money"));
    }

    /// <summary>
    /// A deal must not be for a card that is already complete or that comes from a later league, and must not be the
    /// same as on the day before. The last of the three deals begins at the second league.
    /// </summary>
    [Fact]
    public void Daily_deals_are_useful_and_differ_from_those_of_the_day_before()
    {
        var owned = new Player(State, Storage).CardIds.ToList();
        // An owned common card is completed, because the deals below draw common cards and would
        // otherwise be able to pick it.
        var complete = owned.Find(id => Storage.Cards[id].Rarity!.Rarity == "Common");
        State["cards"][$"{complete}"]["level"] = Storage.Cards[complete].Rarity!.Upgrades.Count;
        // Dividing by 2 gives the groups 0, 0, 1, 1, 2, 2. With two offers in each group, there is
        // another one to change to on the next day.
        SellDaily([.. Enumerable.Range(0, 6).Select(i => (i / 2, 50, CreateCommonCards(4)))]);
        foreach (var offer in Storage.Offers.Values.Where(static offer => offer is { TypeIsBankDaily: true, GroupId: 2 }))
        {
            offer.BeginAt(Storage.SortedLeagues[1]);
        }

        foreach (var league in Storage.SortedLeagues)
        {
            State["rating"] = State["ratingMax"] = league.GetRatingToAchieve();
            // Starts empty for each league, so the first day in a league isn't compared with the
            // last day in the one before.
            var before = new HashSet<int>();
            for (var day = 0; day < 20; day++)
            {
                _player.Clock.Now += TimeSpan.FromDays(1);
                _player.Ask("fp");
                var places = State["dailyOffers"].ToList();
                // Both offers of the last group begin at the second league, so in the first league
                // that place is missing.
                Assert.Equal(league == Storage.SortedLeagues[0] ? 2 : 3, places.Count);
                Assert.All(places, place =>
                {
                    var card = place["bonusElement"].GetInt("cardId");
                    // A card the player already owns is fine even if it comes from a later league,
                    // as its copies can be used.
                    Assert.True(card != complete && (owned.Contains(card) || Storage.FindLeagueByCardId(card)!.Ord <= league.Ord));
                });
                var offers = places.Select(place => place.GetInt("offerId")).ToHashSet();
                Assert.True(day == 0 || !offers.Overlaps(before));
                before = offers;
            }
        }
    }

    /// <summary>Two of the day's offers contain common cards.</summary>
    [Theory, InlineData(false), InlineData(true)]
    public void The_shop_offers_a_card_twice_on_one_day_only_if_no_other_fits(bool hasOneLeft)
    {
        State["rating"] = State["ratingMax"] = 0;
        SellDaily((1, 50, CreateCommonCards(5)), (2, 50, CreateCommonCards(5)));
        if (hasOneLeft)
        {
            CardCollection.Complete(State, _player.Storage);
            // Only one card can still be improved, so both deals must be for it or one place must
            // stay without a card.
            State["cards"][$"{Storage.SortedLeagues[0].Cards[0]}"]["level"] = 0;
        }

        // Each day is played only when the check below asks for it. That check stops at the first
        // repeated card, so all 100 days pass only if there is none.
        var days = Enumerable.Range(0, 100).Select(_ =>
        {
            _player.Clock.Now += TimeSpan.FromDays(1);
            return Ask("getDailyOffers")["dailyOffers"].ToList().Select(static place => place["bonusElement"].GetInt("cardId")).Where(static id => id > 0);
        });
        // Days with a repeated card must occur when one card is left, and must not occur when
        // there is a choice.
        Assert.Equal(hasOneLeft, days.Any(static cards => cards.CountBy(static id => id).Any(static card => card.Value > 1)));
    }

    [Fact]
    public void A_purchase_in_the_store_is_handed_out_once()
    {
        _player.Ask("getCurrentOffers");
        var (item, gold) = (Storage.AddGold(new Amf { ["choice"] = "external" }), Gold);
        var paid = Pay("bankPendingAdd", item.Id);
        // The two logs are the goods and the extra for the first purchase of an item. The next
        // purchase has only one.
        Assert.Equal(("bankPayment", item.Id, 2), (paid.GetString("ec"), paid["data"].GetInt("rateId"), paid["data"]["bonusLogs"].AssocSize()));
        Assert.Equal(gold + 70 + 30, Gold);

        // The first request below only repeats the previous one, whose reply was lost. The second one is a new
        // purchase.
        Assert.Equal("bankPayment", _player.AskAgain("bankPendingAdd", ("id", item.Id), ("transaction", ""))["ev"].ToList()[0].GetString("ec"));
        Assert.Equal(gold + 70 + 30, Gold);
        Assert.Equal(1, Pay("bankPendingAdd", item.Id)["data"]["bonusLogs"].AssocSize());
        // Two purchases and one extra: 140 + 30 = 170 gold. The repeated request has added
        // nothing.
        Assert.Equal(gold + (2 * 70) + 30, Gold);

        // The store reports the same purchase again after a restart of the game. The player must get the goods only
        // once.
        Pay("bankPendingAdd", item.Id, "first");
        _player.LogIn();
        // Drops the messages of the login, so that the last message is the reply to the payment
        // below.
        _player.Link.Messages.Clear();
        // The repeated transaction is still answered with a log of the goods, but the balance
        // check below shows that they aren't added again: three paid purchases give 210 + 30 gold.
        Assert.Equal(1, Pay("bankPendingAdd", item.Id, "first")["data"]["bonusLogs"].AssocSize());
        Assert.Equal(gold + (3 * 70) + 30, Gold);
        // The event carries the balance itself, so the game shows the right amount even after a
        // repeated report.
        Assert.Equal(Gold, _player.Link.Messages[^1]["ev"].ToList()[0]["data"]["money"].GetInt("2"));

        var offer = Storage.AddOffer("limited");
        // Writes the end time directly and so starts the offer without waiting for its turn.
        State["offers"][$"{offer.Id}"] = new Amf { ["duration"] = (double)_player.Clock.Now.AddHours(1).ToUnixTimeSeconds() };
        (offer.Price, offer.PriceType) = (item.Price, Offers.PriceE.External);
        paid = Pay("bankPendingAdd", offer.Id);
        Assert.Equal(("offerPayment", offer.Id), (paid.GetString("ec"), paid["data"].GetInt("offerId")));
        // Everything that isn't sold in the store: offers for in-game money, offers that aren't
        // given, chains as a whole, daily deals, and a bank item for in-game money. The loop adds
        // the limited offer just bought and two more ids.
        var refused = Storage.Offers.Values.Where(static offer => offer.PriceAsInGame != null || offer.NoGive || offer.TypeIsChain || offer.TypeIsBankDaily)
            .Select(static offer => offer.Id).Append(Storage.MobileBankItems.Values.First(static item => item.PriceAsInGame != null).Id);
        foreach (var id in refused.Concat([offer.Id, 0, 999]))
        {
            Refused("bankPendingAdd", ("id", id));
        }

        // Nothing may be left waiting after the payments, or it could be handed out later.
        Assert.False(State.ContainsKey("bankPending"));
    }

    [Fact]
    public void The_battle_pass_can_be_bought_with_ten_stages()
    {
        var stages = Storage.SeasonSettings.GetBattlePassSeason(_player.Clock.Now.UtcDateTime)!.Stages;
        var (pass, season) = (Storage.BattlePassSettings, Storage.SeasonSettings.GetBattlePassSeason(_player.Clock.Now.UtcDateTime)!);
        // Sets the contents of the item to the pass and ten stages, so that the result below
        // doesn't depend on the loaded content.
        pass.PremiumPlusBankItem!.BonusBuy!.Fill(
            new Bonus(Storage, new Amf { ["choice"] = "skill", ["skill"] = Skill.BattlePassPremium, ["func"] = "set", ["value"] = 1 }),
            new Bonus(Storage, new Amf { ["choice"] = "battlePassStage", ["stages"] = 10 }));
        // Five points past the second to last stage, so the ten stages cross the end of the
        // regular ones.
        State["skills"]["BATLLE_PASS_SCORES"] = stages[^2].Points + 5;
        Pay("bankPendingAdd", pass.PremiumPlusBankItem.Id);
        // The first of the ten stages leads to the last regular one, and the other nine are bonus
        // levels. With stages at 900 and 1000 points and 50 per bonus level, 905 becomes 1000 +
        // 450 + 5 = 1455, and the 5 points are kept.
        Assert.Equal(stages[^1].Points + (9 * season.BonusLevelPoints) + 5, State["skills"].GetInt("BATLLE_PASS_SCORES"));
        Assert.Equal(1, State["skills"].GetInt("BATLLE_PASS_PREMIUM"));
        // The pass is already active, so the cheaper item that contains only the pass must not be
        // sold on top of it.
        Refused("bankPendingAdd", ("id", pass.PremiumBankItem!.Id));
    }

    [Fact]
    public void A_new_chest_cannot_be_bought_before_the_previous_one_is_emptied()
    {
        var (first, second) = (Storage.AddChest(MobileBankItems.BehaviourE.replace), Storage.AddChest(MobileBankItems.BehaviourE.choice));
        Ask("purchaseBankItem", ("bankItemId", first.Id));
        Refused("purchaseBankItem", ("bankItemId", first.Id));
        // The open chest blocks other chests too, and not just another one of the same item.
        Refused("purchaseBankItem", ("bankItemId", second.Id));
        // Only one price is missing, so the refused purchases have cost nothing.
        Assert.Equal(StartGems - first.GetPrice(), Gems);
        Ask("bankChestTake", ("bankItemId", first.Id));
        Ask("purchaseBankItem", ("bankItemId", second.Id));
    }

    [Fact]
    public void Some_videos_fill_the_progress_to_a_chest()
    {
        Storage.UseVideos();
        for (var i = 1; i <= Storage.VideoSettings.ChestProgressLimit; i++)
        {
            // At this point at most one video less than the limit has been watched, so the chest
            // must stay closed.
            Refused("videoChestBonusOpen");
            Assert.Equal(i, Ask("videoViewed", ("source", "chest"), ("status", 3)).GetInt("chestAdProgress"));
            // The clock hasn't moved since the last video, so the cooldown refuses this one.
            // Moving it by exactly the cooldown is enough for the next round.
            Refused("videoViewed", ("source", "chest"), ("status", 3));
            _player.Clock.Now += TimeSpan.FromSeconds(Storage.VideoSettings.ChestCooldown);
        }

        // The cooldown is over here, so this refusal comes from the full progress: the chest has
        // to be opened first.
        Refused("videoViewed", ("source", "chest"), ("status", 3));
        Ask("videoChestBonusOpen");
        // Progress starts again from 0 after the chest, so the next video makes it 1.
        Assert.Equal(1, Ask("videoViewed", ("source", "chest"), ("status", 3)).GetInt("chestAdProgress"));
    }

    [Fact]
    public void A_video_swaps_a_quest_for_another_one()
    {
        // Loaded separately and used only to look up which of the player's quests can be swapped.
        var storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
        var old = State["quests"].Content.Keys.First(id => storage.Quests[int.Parse(id)].CanReroll);
        var count = State["quests"].AssocSize();
        Ask("videoViewed", ("source", "questReroll"), ("status", 3), ("params", new Amf { ["questId"] = old }));
        Assert.Equal((false, count), (State["quests"].ContainsKey(old), State["quests"].AssocSize()));
        // The new quest is recognised by its mark, and there must be exactly one.
        var next = Assert.Single(State["quests"].Content, static quest => quest.Value.GetInt("rerolled") == 1).Key;
        // The old quest is no longer there, and the new one has used up its swap, so neither can
        // be swapped.
        foreach (var quest in (string[])[old, next])
        {
            Refused("videoViewed", ("source", "questReroll"), ("status", 3), ("params", new Amf { ["questId"] = quest }));
        }
    }

    [Fact]
    public void Letters_give_their_reward_once_and_stay_deleted()
    {
        var (gift, news) = (Storage.AddNews(_player.Clock.Now), Storage.AddNews(_player.Clock.Now));
        // A letter without contents, to check that asking for its reward is refused.
        news.BonusLog.Clear();
        _player.Ask("fp");
        // Read after the letters have arrived and before the reward, so that only the letter's 70
        // gold count.
        var gold = Gold;
        Ask("readLetter", ("key", $"{gift.Id}"));
        Ask("getRewardLetter", ("key", $"{gift.Id}"));
        Refused("getRewardLetter", ("key", $"{gift.Id}"));
        Refused("getRewardLetter", ("key", $"{news.Id}"));
        Assert.Equal(gold + 70, Gold);
        Ask("deleteLetter", ("key", $"{gift.Id}"));
        _player.Clock.Now += TimeSpan.FromDays(1);
        // The letter is still in the content after a day, but the player deleted it and must not
        // get it back. The other letter is still there.
        Refused("readLetter", ("key", $"{gift.Id}"));
        Ask("readLetter", ("key", $"{news.Id}"));
    }

    [Fact]
    public void Challenges_and_events_pay_once_for_each_step()
    {
        Storage.UseEvents();
        // Removes the player's events from before the content changed, so that the next request
        // sets them up again.
        State.Unset("adventures");
        _player.Ask("fp");
        Refused("challengeFinishQuest", ("challengeId", 1), ("stageNum", 1), ("taskIndex", 1));
        var tasks = new Amf();
        // Lists count from 0 and requests from 1, so the list's stage 1 is the stage with number 2
        // in the requests and in the player's state.
        var all = Enumerable.Range(1, Storage.Challenges[1].Stages[1].Tasks.Count).ToArray();
        foreach (var task in all)
        {
            tasks[$"{task}"] = new Amf { ["status"] = 2, ["value"] = 3 };
        }

        State["challenges"]["1"]["stages"]["2"] = new Amf { ["complete"] = 0, ["tasks"] = tasks };
        foreach (var (i, part) in Storage.Challenges[1].Stages.Index())
        {
            // Each stage and each task pays a different amount, so a reward from the wrong place
            // is noticed. The second stage pays 20.
            part.Reward = Storage.CreateMoney(MoneyId.Gold, 10 * (i + 1));
            foreach (var (task, record) in part.Tasks.Index())
            {
                record.Reward = Storage.CreateMoney(MoneyId.Gold, task + 1);
            }
        }

        var gold = Gold;
        foreach (var task in all)
        {
            Ask("challengeFinishQuest", ("challengeId", 1), ("stageNum", 2), ("taskIndex", task));
            // The task with number n pays n gold, and the sum is carried along. With three tasks,
            // the balance rises by 1, 2 and 3.
            Assert.Equal(gold += task, Gold);
        }

        Assert.True(Ask("challengeCollectReward", ("challengeId", 1), ("stageNum", 2))["challenges"]["1"]["stages"]["2"].GetBool("complete"));
        Refused("challengeCollectReward", ("challengeId", 1), ("stageNum", 2));
        Assert.Equal(gold + 20, Gold);

        var (key, running) = State["adventures"].Content.First(static entry => entry.Value.GetInt("openStages") > 0);
        var (fair, stage) = (Storage.Adventures[int.Parse(key)], running["stages"]["1"]);
        var (taskId, points) = (fair.Stages[0].Tasks[0], $"{fair.MoneyType!.Code}");
        // Adds the task's first stage once more as a second one, so that finishing the first leads
        // to stage 2 and doesn't end the task.
        Storage.AdventureTasks[taskId].Stages.Add(Storage.AdventureTasks[taskId].Stages[0]);
        stage[$"{taskId}"]["status"] = 2;
        var finished = Ask("adventureFinishQuest", ("adventureId", fair.Id), ("stage", 1), ("taskId", taskId));
        Assert.Equal(2, finished["adventures"][key]["stages"]["1"][$"{taskId}"].GetInt("stage"));
        Assert.Equal(
            Storage.AdventureTasks[taskId].Stages[0].Reward.Sum(static reward => reward.CountMoney(MoneyId.EventPoints)), State["money"].GetInt(points));
        (string, Amf)[] reward = [("adventureId", fair.Id), ("points", fair.Progress[0].Points)];
        // One point too few is refused, and the exact number is enough. The same reward can't be
        // collected again, although the request is unchanged.
        State["money"][points] = fair.Progress[0].Points - 1;
        Refused("adventureCollectReward", reward);
        State["money"][points] = fair.Progress[0].Points;
        Ask("adventureCollectReward", reward);
        Refused("adventureCollectReward", reward);
    }

    /// <summary>
    /// Reports a payment and returns its event. The goods of a payment are described in the reply's
    /// "ev" list, so Ask, which returns "data", doesn't fit here.
    /// </summary>
    private Amf Pay(string command, int id, string transaction = "")
    {
        var reply = _player.Ask(command, ("id", id), ("transaction", transaction));
        Assert.Equal("", reply.GetString("err"));
        return Assert.Single(reply["ev"].ToList());
    }

    /// <summary>
    /// To simulate many more players, use <c>dotnet run -c Release --project tests/Benchmarks -- shop</c>.
    /// </summary>
    [Fact]
    public void Random_shoppers_always_pay_the_price_and_never_have_a_negative_balance()
    {
        Assert.NotNull(Storage.AddChest(MobileBankItems.BehaviourE.replace));
        Assert.NotNull(Storage.AddChest(MobileBankItems.BehaviourE.fortune));
        // A fixed seed, so that a failure can be repeated.
        var crowd = new Shoppers(Storage, seed: 1);
        crowd.Play(players: 20, days: 4);
        Assert.Empty(crowd.Faults);
        // Each entry must have at least one refusal and at least one success. With 10 requests, 1
        // to 9 may be refused; 0 or 10 would mean that one of the two cases was never tested.
        Assert.All(crowd.Book.Values, line => Assert.InRange(line.Refused, 1, line.Asked - 1));
    }

    /// <summary>
    /// Adds up the copies and not the different cards, so a card the player already owns counts
    /// too.
    /// </summary>
    private int CountCards() => State["cards"].ToList().Sum(card => card.GetInt("count"));

    private static List<Amf> FindCards(Amf chest) => chest["bonusLog"].ToList().FindAll(static entry => entry.GetString("choice") == "card");

    /// <summary>
    /// An offer that isn't a chain has no steps and gives an empty list.
    /// </summary>
    private List<Offers> StepsOf(Offers chain) => chain.TypeAsChain?.List.ConvertAll(step => Storage.Offers[step]) ?? [];

    /// <summary>
    /// Builds the player from the present state at each call, so changes made by a test are taken
    /// into account.
    /// </summary>
    private bool IsForPlayer(Offers offer) => new Player(State, Storage).Satisfies(offer.Conditions.Data, _player.Clock.Now);

    /// <summary>Number of days in which each offer gets its turn, even if all of them take turns.</summary>
    private int CountDaysOfOffers() => Storage.Offers.Values.Where(static offer => !offer.NoGive && !offer.TypeIsBankDaily)
        .Sum(static offer => (offer.Duration / 86400) + 1);

    /// <summary>
    /// Names a rarity and no card, so the server has to pick the card. The tests on repeated and
    /// useless cards depend on this.
    /// </summary>
    private Bonus CreateCommonCards(int count) => new(Storage, new Amf { ["choice"] = "card", ["rarity"] = "Common", ["count"] = count });

    /// <summary>
    /// Replaces all daily offers with these, and lets the next day begin. Each day has one offer of each group. The
    /// prices are in gold.
    /// </summary>
    private void SellDaily(params (int Group, int Price, Bonus Reward)[] offers)
    {
        // The matches are copied to a list first, because the loop removes entries from the same
        // collection.
        foreach (var old in Storage.Offers.Values.Where(static offer => offer.TypeIsBankDaily).ToList())
        {
            Storage.Offers.Remove(old.Id);
        }

        foreach (var (group, price, reward) in offers)
        {
            // One more than the highest id, so it can't replace an existing offer. At least one
            // offer must be left after the removal above, as there is no highest id in an empty
            // collection.
            var id = Storage.Offers.Keys.Max() + 1;
            Storage.Offers[id] = new(Storage, new Amf
            {
                ["id"] = id, ["groupId"] = group, ["type"] = new Amf { ["choice"] = "bankDaily" }, ["bonusId"] = Storage.AddBundle(reward).Id,
                ["price"] = new Amf { ["choice"] = "inGame", ["money"] = price, ["moneyType"] = (int)MoneyId.Gold },
            });
        }

        // The deals of a day are already chosen, so the new offers appear only after a change of
        // day and a request.
        _player.Clock.Now += TimeSpan.FromDays(1);
        _player.Ask("fp");
    }

    private Amf Ask(string name, params (string Key, Amf Value)[] fields)
    {
        var reply = _player.Ask(name, fields);
        Assert.Equal("", reply.GetString("err"));
        return reply["data"];
    }

    private void Refused(string name, params (string Key, Amf Value)[] fields)
    {
        var reply = _player.Ask(name, fields);
        // A refusal needs both a text and a positive error code.
        Assert.True(reply.GetString("err").Length > 0 && reply.GetInt("errcode") > 0);
    }

    /// <summary>
    /// Simulates at least 13 weeks, which is the length of a season. Each week must have new quests and exactly one
    /// event, and each event must get its turn.
    /// </summary>
    [Fact]
    public void Every_week_of_a_season_has_new_quests()
    {
        var storage = Storage;
        storage.UseEvents();
        State.Unset("adventures");
        foreach (var card in storage.Cards.Values.Where(card => card.ShowInDeck))
        {
            // The player owns all cards that can be in a deck, each with the record of the first
            // one, so that few quests are out of reach for lack of a card.
            State["cards"][$"{card.Id}"] = State["cards"].ToList()[0];
        }

        var (offers, events, quests) = (new HashSet<int>(), new HashSet<string>(), new HashSet<string>());
        // Long enough for all events to run one after the other. Events that last 112 days in
        // total need 16 weeks, and with fewer than 91 days it stays at 13.
        var weeks = Math.Max(13, (int)Math.Ceiling(storage.Adventures.Values.Sum(static fair => fair.Duration.TotalDays) / 7));
        for (var week = 0; week < weeks; week++)
        {
            // The end of a season lowers the rating, and some events are only for high leagues.
            State["rating"] = State["ratingMax"] = Storage.GetTopRating();
            _player.Ask("checkQuests");
            _player.Ask("getCurrentOffers");
            _player.Ask("fp");
            offers.UnionWith(State["dailyOffers"].ToList().Select(offer => offer.GetInt("offerId")));
            // Single also checks that exactly one event is open this week.
            events.Add(Assert.Single(State["adventures"].Content, entry => entry.Value.GetInt("openStages") > 0).Key);
            foreach (var (id, quest) in State["quests"].Content.Where(entry => !storage.Quests[int.Parse(entry.Key)].Type!.IsDaily))
            {
                Assert.Equal(1, quest.GetInt("status"));
                // A quest may come back only if its place had no other one that the player hasn't
                // had and could do.
                Assert.True(
                    quests.Add(id) || !HasOther(storage.Quests[int.Parse(id)]),
                    $"{storage.Quests[int.Parse(id)].Title} comes back in week {week}: this type needs more quests, or fewer at a time");
                // Marks the quest as done, so that it doesn't stay in its place next week.
                quest["status"] = 3;
            }

            _player.Clock.Now += TimeSpan.FromDays(7);
        }

        // A few quests may not suit the player.
        var due = storage.Quests.Values.Where(static quest => !quest.Type!.IsDaily).GroupBy(static quest => (quest.Type, quest.SlotId))
            .Sum(place => Math.Min(place.Count(), weeks * place.Key.Type!.SlotGenerate[place.Key.SlotId]));
        // A place counts with all its quests or with as many as the weeks can use, whichever is
        // less. At one a week for 13 weeks, 5 quests count as 5 and 30 count as 13. A quarter may
        // be missing.
        Assert.InRange(quests.Count, due * 3 / 4, due);
        Assert.InRange(offers.Count, 10, storage.Offers.Values.Count(static offer => offer.TypeIsBankDaily));
        Assert.Equal(storage.Adventures.Count, events.Count);

        // Whether the player could have got another errand in the same place that they haven't had yet.
        bool HasOther(Quest quest) => storage.Quests.Values.Any(other => other.Type == quest.Type && other.SlotId == quest.SlotId
            && !quests.Contains($"{other.Id}") && IsPossible(other.Target));

        // A quest counts as possible if the player can reach its target and make progress towards
        // it, and hasn't already met the goal. Advancing by 0 gives the present progress without
        // adding to it.
        bool IsPossible(TargetQuests target)
        {
            var (player, goal) = (new Player(State, storage), Targets.GoalOf(target));
            return Targets.IsWithinReach(target, player, storage) && Targets.CanAdvance(target, goal, player, divisor: 5)
                && new Standing(player, storage).Advance(target, 0) < goal;
        }
    }
}
