using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Month;

namespace Kesh.Server;

/// <summary>Tests the bank, quests, events and letters with the game's own content.</summary>
public sealed class ShopTests : IDisposable
{
    private readonly TestPlayer _player = new(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")));

    public ShopTests()
    {
        _player.State["rating"] = 5000;
        _player.State["ratingMax"] = 5000;
        _player.State["money"]["1"] = 1000;
    }

    private Amf State => _player.State;

    private int Gems => State["money"].GetInt("1");

    public void Dispose() => _player.Dispose();

    [Fact]
    public void Gold_can_be_bought_for_gems()
    {
        var gold = State["money"].GetInt("2");
        Assert.NotEqual(0, Ask("purchaseBankItem", ("bankItemId", 5))["bonusLog"].AssocSize());
        Assert.Equal((960, gold + 400), (Gems, State["money"].GetInt("2")));
        Assert.Equal(1, State["purchasedBankItems"].GetInt("5"));
        State["money"]["1"] = 39;
        Refused("purchaseBankItem", ("bankItemId", 5));
        Refused("purchaseBankItem", ("bankItemId", 8));
        Refused("purchaseBankItem", ("bankItemId", 12345));
    }

    [Fact]
    public void The_cards_of_a_chest_can_be_swapped_a_limited_number_of_times()
    {
        var chest = Ask("purchaseBankItem", ("bankItemId", 2))["bankChests"]["2"];
        var left = chest.GetInt("leftReplace");
        Assert.True(left > 0);
        var cards = CountCards();
        for (; left > 1; left--)
        {
            Assert.Equal(left - 1, Ask("bankChestRerollSlot", ("bankItemId", 2), ("slotId", 1))["bankChest"].GetInt("leftReplace"));
        }

        Assert.Equal(cards, CountCards());
        Assert.NotEqual(0, Ask("bankChestRerollSlot", ("bankItemId", 2), ("slotId", 1))["bonusLog"].AssocSize());
        Assert.True(CountCards() > cards);
        Refused("bankChestTake", ("bankItemId", 2));
    }

    /// <summary>In the second league, players can get only one rare card, so it can't be swapped.</summary>
    [Fact]
    public void A_swap_is_not_used_up_if_there_is_no_other_card()
    {
        State["rating"] = State["ratingMax"] = 300;
        var chest = Ask("purchaseBankItem", ("bankItemId", 2))["bankChests"]["2"];
        var (left, rare) = (chest.GetInt("leftReplace"), chest["bonusLog"]["2"].GetInt("cardId"));
        var after = Ask("bankChestRerollSlot", ("bankItemId", 2), ("slotId", 2))["bankChest"];
        Assert.Equal((left, rare), (after.GetInt("leftReplace"), after["bonusLog"]["2"].GetInt("cardId")));
    }

    [Fact]
    public void A_chest_can_offer_a_choice_between_two_cards()
    {
        var contents = Ask("purchaseBankItem", ("bankItemId", 3))["bankChests"]["3"]["bonusLog"].ToList();
        var cards = contents.FindAll(entry => entry.GetString("choice") == "card");
        var open = Enumerable.Range(0, cards.Count).Where(i => cards[i].ContainsKey("cards")).ToList();
        Assert.NotEmpty(open);
        foreach (var i in open)
        {
            Refused("bankChestSelectReward", ("bankItemId", 3), ("slotId", i + 1), ("selectIndex", 3));
            var isLast = i == open[^1];
            Assert.Equal(isLast, Ask("bankChestSelectReward", ("bankItemId", 3), ("slotId", i + 1), ("selectIndex", 2)).ContainsKey("bonusLog"));
            Assert.True(!isLast || State["cards"].ContainsKey(cards[i]["cards"].GetString("0")));
        }
    }

    /// <summary>
    /// In the fourth league, players get rare cards instead of epic ones, so two draws can find the same card. The game
    /// would show both as one, with only one choice.
    /// </summary>
    [Fact]
    public void A_chest_with_a_choice_contains_different_cards()
    {
        State["rating"] = State["ratingMax"] = 1000;
        State["money"]["1"] = 100_000;
        for (var i = 0; i < 200; i++)
        {
            var contents = Ask("purchaseBankItem", ("bankItemId", 3))["bankChests"]["3"]["bonusLog"].ToList();
            var cards = contents.FindAll(static entry => entry.GetString("choice") == "card").ConvertAll(static entry => entry.GetInt("cardId"));
            Assert.Equal(cards.Distinct(), cards);
            Ask("bankChestTake", ("bankItemId", 3));
        }
    }

    [Fact]
    public void A_chest_can_show_its_contents_before_it_is_bought()
    {
        var seen = Ask("bankChestFortuneInit", ("bankItemId", 4))["bankChests"]["4"]["bonusLog"];
        Assert.Equal(seen.AssocSize(), Ask("purchaseBankItem", ("bankItemId", 4))["bonusLog"].AssocSize());
        Assert.Equal(650, Gems);
    }

    [Fact]
    public void Offers_end_when_they_are_bought_and_chains_go_step_by_step()
    {
        _player.Ask("getCurrentOffers");
        Ask("purchaseOffer", ("offerId", 102));
        Refused("purchaseOffer", ("offerId", 102));
        Refused("purchaseOffer", ("offerId", 109));
        Ask("purchaseOffer", ("offerId", 108));
        Ask("purchaseOffer", ("offerId", 109));
        Refused("purchaseOffer", ("offerId", 109));
        Assert.Equal(1000 - 320 - 50, Gems);
        Assert.True(IsRunning(107));
        Ask("bankPendingAdd", ("id", 110));
        Assert.False(IsRunning(107));
        _player.Clock.Now += TimeSpan.FromDays(8);
        _player.Ask("getCurrentOffers");
        Ask("purchaseOffer", ("offerId", 102));

        bool IsRunning(int offer) => State["offers"][$"{offer}"].GetDouble("duration") > _player.Clock.Now.ToUnixTimeSeconds();
    }

    /// <summary>
    /// Some offers can't run at the same time, for example two offers for watching videos. Over time, all offers must
    /// get their turn.
    /// </summary>
    [Fact]
    public void Offers_of_the_same_kind_take_turns()
    {
        var seen = new HashSet<int>();
        for (var day = 0; day < 40; day++)
        {
            _player.Ask("getCurrentOffers");
            var running = State["offers"].Content.Where(offer => offer.Value.GetDouble("duration") > _player.Clock.Now.ToUnixTimeSeconds())
                .Select(offer => _player.Storage.Offers[int.Parse(offer.Key)]).ToList();
            Assert.True(running.Count(offer => offer.TypeIsChain) <= 1 && running.Count(offer => offer.GroupId == 7) <= 1);
            seen.UnionWith(running.Select(offer => offer.Id));
            _player.Clock.Now += TimeSpan.FromDays(1);
        }

        var all = _player.Storage.Offers.Values.Where(static offer => !offer.NoGive && !offer.TypeIsBankDaily).Select(static offer => offer.Id);
        Assert.Equal(all.Order(), seen.Order());
    }

    /// <summary>Only one epic card isn't complete yet, so most random cards would be of no use.</summary>
    [Fact]
    public void Players_with_complete_cards_get_only_offers_without_cards()
    {
        CardCollection.Complete(State, _player.Storage);
        var epic = _player.Storage.Cards.Values.Last(static card => card.ShowInDeck && card.Rarity!.Rarity == "Epic");
        State["cards"][$"{epic.Id}"]["level"] = 0;

        // Uncle Morel's offer has 15 copies, and the player needs only one more.
        var morel = _player.Storage.Offers[128].BonusId!.Elements.Select(static element => element.Data.Data).OfType<Bonus.BonusCard>().Single().CardId!;
        var last = morel.Rarity!.Upgrades;
        State["cards"][$"{morel.Id}"] = new Amf { ["level"] = last.Count - 1, ["count"] = last[^1].CardCost - 1 };
        State.Unset("offers");
        var seen = new HashSet<string>();
        for (var day = 0; day < 40; day++)
        {
            _player.Ask("getCurrentOffers");
            seen.UnionWith(State["offers"].Content.Keys);
            _player.Clock.Now += TimeSpan.FromDays(1);
        }

        Assert.Equal(["103", "127"], seen.Order());
    }

    /// <summary>The offers 125 and 126 sell only gold, which players need for the upgrades of their cards.</summary>
    [Theory, InlineData(true), InlineData(false)]
    public void Players_who_have_finished_all_cards_are_not_offered_gold(bool hasFinished)
    {
        CardCollection.Complete(State, _player.Storage);
        State["cards"][$"{_player.Storage.Cards.Values.Last(static card => card.ShowInDeck).Id}"]["level"] = hasFinished ? 20 : 0;
        (State["rating"], State["ratingMax"]) = (900, 900);
        var seen = new HashSet<int>();
        for (var day = 0; day < 20; day++)
        {
            _player.Clock.Now += TimeSpan.FromDays(1);
            seen.UnionWith(Ask("getDailyOffers")["dailyOffers"].ToList().Select(static place => place.GetInt("offerId")));
        }

        // The free gift and the chests stay.
        Assert.Equal([104, 106], seen.Intersect([104, 106]).Order());
        Assert.Equal(hasFinished ? [] : [125, 126], seen.Intersect([125, 126]).Order());
    }

    [Fact]
    public void A_daily_deal_is_sold_once_a_day_and_the_daily_gift_is_given_once()
    {
        var free = Ask("getDailyOffers")["dailyOffers"].Content.First(place => place.Value.GetInt("offerId") == 104).Key;
        var cards = CountCards();
        var deal = State["dailyOffers"].Content.First(place => place.Value["bonusElement"].GetInt("cardId") > 0 && place.Key != free);
        State["money"]["2"] = 1000;

        // The player looked at a deal before midnight. The deal now has another card, so the purchase must be refused.
        var (offer, card) = (deal.Value.GetInt("offerId"), deal.Value["bonusElement"].GetInt("cardId"));
        Refused("dailyOfferPurchase", ("offerId", offer), ("slotNum", deal.Key), ("cardId", card + 1));
        Ask("dailyOfferPurchase", ("offerId", offer), ("slotNum", deal.Key), ("cardId", card));
        Assert.Equal(cards + deal.Value["bonusElement"].GetInt("count"), CountCards());
        Assert.Equal(1, Ask("dailyOfferPurchase", ("offerId", 104), ("slotNum", free))["bonusLogs"].AssocSize());
        Refused("dailyOfferPurchase", ("offerId", 104), ("slotNum", free));

        var before = State["dailyOffers"].ToList().ConvertAll(place => place.GetInt("offerId"));
        var after = Ask("videoViewed", ("source", "dailyOffers"), ("status", 3))["dailyOffers"].ToList();
        Assert.Equal([104], after.ConvertAll(place => place.GetInt("offerId")).Intersect(before));
        Assert.Equal([104], after.FindAll(place => place.GetBool("bought")).ConvertAll(place => place.GetInt("offerId")));
        Refused("videoViewed", ("source", "dailyOffers"), ("status", 3));
        _player.Clock.Now += TimeSpan.FromDays(1);
        Assert.All(Ask("getDailyOffers")["dailyOffers"].ToList(), place => Assert.False(place.GetBool("bought")));
    }

    /// <summary>
    /// The price of a daily chest follows the current rating, so its contents must too. The player reached the highest
    /// league but has fallen back to the second one.
    /// </summary>
    [Fact]
    public void A_daily_chest_contains_what_the_current_league_pays_for()
    {
        State["rating"] = 300;
        _player.Clock.Now += TimeSpan.FromDays(1);
        _player.Ask("fp");
        var (slot, deal) = State["dailyOffers"].Content.First(static place => place.Value["bonusElement"].GetInt("lootboxId") > 0);
        var chest = _player.Storage.Lootboxes[deal["bonusElement"].GetInt("lootboxId")];
        var drop = chest.DropCards.Single(static drop => drop.LeagueId!.Ord == 2);
        State["money"]["2"] = 10000;
        var log = Ask("dailyOfferPurchase", ("offerId", deal.GetInt("offerId")), ("slotNum", slot))["bonusLogs"].ToList();
        var money = log.FindAll(static won => won.GetString("choice") == "money").ConvertAll(static won => won.GetInt("money"));
        Assert.Equal(drop.Money.Select(static money => money.Data.Money), money);
    }

    /// <summary>
    /// A deal must not be for a card that is already complete or that comes from a later league, and must not be the
    /// same as on the day before.
    /// </summary>
    [Fact]
    public void Daily_deals_are_useful_and_differ_from_those_of_the_day_before()
    {
        var complete = State["cards"].Content.First().Key;
        State["cards"][complete]["level"] = _player.Storage.Cards[int.Parse(complete)].Rarity!.Upgrades.Count;
        foreach (var league in _player.Storage.SortedLeagues)
        {
            State["rating"] = State["ratingMax"] = league.GetRatingToAchieve();
            var before = new HashSet<int>();
            for (var day = 0; day < 20; day++)
            {
                _player.Clock.Now += TimeSpan.FromDays(1);
                _player.Ask("fp");
                var places = State["dailyOffers"].ToList();
                Assert.InRange(places.Count, league.Ord == 1 ? 4 : 6, 6);
                Assert.All(places, place =>
                {
                    var card = place["bonusElement"].GetInt("cardId");
                    Assert.True(card == 0 || (card != int.Parse(complete) && _player.Storage.FindLeagueByCardId(card)!.Ord <= league.Ord));
                });
                var offers = places.Select(place => place.GetInt("offerId")).Where(id => id != 104).ToHashSet();
                Assert.True(day == 0 || !offers.Overlaps(before));
                before = offers;
            }
        }
    }

    /// <summary>In the first league, the daily gift and one of the deals often contain common cards.</summary>
    [Theory, InlineData(false), InlineData(true)]
    public void The_shop_offers_a_card_twice_on_one_day_only_if_no_other_fits(bool hasOneLeft)
    {
        State["rating"] = State["ratingMax"] = 0;
        if (hasOneLeft)
        {
            CardCollection.Complete(State, _player.Storage);
            State["cards"][$"{_player.Storage.SortedLeagues[0].Cards[0]}"]["level"] = 0;
        }

        var days = Enumerable.Range(0, 100).Select(_ =>
        {
            _player.Clock.Now += TimeSpan.FromDays(1);
            return Ask("getDailyOffers")["dailyOffers"].ToList().Select(static place => place["bonusElement"].GetInt("cardId")).Where(static id => id > 0);
        });
        Assert.Equal(hasOneLeft, days.Any(static cards => cards.CountBy(static id => id).Any(static card => card.Value > 1)));
    }

    [Fact]
    public void A_purchase_in_the_store_is_handed_out_once()
    {
        _player.Ask("getCurrentOffers");
        var paid = Pay("bankPendingAdd", 8);
        Assert.Equal(("bankPayment", 8, 2), (paid.GetString("ec"), paid["data"].GetInt("rateId"), paid["data"]["bonusLogs"].AssocSize()));
        Assert.Equal(1200, Gems);

        // The first request below only repeats the previous one, whose reply was lost. The second one is a new
        // purchase.
        Assert.Equal("bankPayment", _player.AskAgain("bankPendingAdd", ("id", 8), ("transaction", ""))["ev"].ToList()[0].GetString("ec"));
        Assert.Equal(1200, Gems);
        Assert.Equal(1, Pay("bankPendingAdd", 8)["data"]["bonusLogs"].AssocSize());
        Assert.Equal(1300, Gems);

        // The store reports the same purchase again after a restart of the game. The player must get the goods only
        // once.
        Pay("bankPendingAdd", 8, "first");
        _player.LogIn();
        _player.Link.Messages.Clear();
        Assert.Equal(1, Pay("bankPendingAdd", 8, "first")["data"]["bonusLogs"].AssocSize());
        Assert.Equal(1400, Gems);
        Assert.Equal(1400, _player.Link.Messages[^1]["ev"].ToList()[0]["data"]["money"].GetInt("1"));

        Assert.Equal(("offerPayment", 101), (Pay("bankPendingAdd", 101) is var offer ? offer.GetString("ec") : "", offer["data"].GetInt("offerId")));
        foreach (var id in (int[])[101, 5, 102, 110, 107, 104, 0, 999])
        {
            Refused("bankPendingAdd", ("id", id));
        }

        Assert.False(State.ContainsKey("bankPending"));
    }

    [Fact]
    public void The_battle_pass_can_be_bought_with_ten_stages()
    {
        var stages = _player.Storage.SeasonSettings.GetBattlePassSeason(_player.Clock.Now.UtcDateTime)!.Stages;
        State["skills"]["BATLLE_PASS_SCORES"] = stages[24].Points + 5;
        Pay("bankPendingAdd", 12);
        Assert.Equal(stages[^1].Points + (5 * 200) + 5, State["skills"].GetInt("BATLLE_PASS_SCORES"));
        Assert.Equal(1, State["skills"].GetInt("BATLLE_PASS_PREMIUM"));
        Refused("bankPendingAdd", ("id", 11));
    }

    [Fact]
    public void A_new_chest_cannot_be_bought_before_the_previous_one_is_emptied()
    {
        Ask("purchaseBankItem", ("bankItemId", 2));
        Refused("purchaseBankItem", ("bankItemId", 2));
        Refused("purchaseBankItem", ("bankItemId", 3));
        Assert.Equal(940, Gems);
        Ask("bankChestTake", ("bankItemId", 2));
        Ask("purchaseBankItem", ("bankItemId", 3));
    }

    [Fact]
    public void Five_videos_fill_the_progress_to_a_chest()
    {
        for (var i = 1; i <= 5; i++)
        {
            Refused("videoChestBonusOpen");
            Assert.Equal(i, Ask("videoViewed", ("source", "chest"), ("status", 3)).GetInt("chestAdProgress"));
            Refused("videoViewed", ("source", "chest"), ("status", 3));
            _player.Clock.Now += TimeSpan.FromHours(2);
        }

        Refused("videoViewed", ("source", "chest"), ("status", 3));
        Ask("videoChestBonusOpen");
        Ask("videoViewed", ("source", "chest"), ("status", 3));
    }

    [Fact]
    public void A_video_swaps_a_quest_for_another_one()
    {
        var storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
        var old = State["quests"].Content.Keys.First(id => storage.Quests[int.Parse(id)].CanReroll);
        var count = State["quests"].AssocSize();
        (string, Amf)[] video = [("source", "questReroll"), ("status", 3), ("params", new Amf { ["questId"] = old })];
        Ask("videoViewed", video);
        Assert.Equal((false, count), (State["quests"].ContainsKey(old), State["quests"].AssocSize()));
        Assert.Single(State["quests"].ToList(), quest => quest.GetInt("rerolled") == 1);
        Refused("videoViewed", video);
    }

    [Fact]
    public void Letters_give_their_reward_once_and_stay_deleted()
    {
        var key = State["mail"].Content.First(letter => letter.Value["bonusLog"].AssocSize() > 0).Key;
        var news = State["mail"].Content.First(letter => letter.Value["bonusLog"].AssocSize() == 0).Key;
        Ask("readLetter", ("key", key));
        Assert.Equal(2, Ask("getRewardLetter", ("key", key))["bonusLog"].AssocSize());
        Refused("getRewardLetter", ("key", key));
        Refused("getRewardLetter", ("key", news));
        Ask("deleteLetter", ("key", news));
        _player.Clock.Now += TimeSpan.FromDays(1);
        Refused("readLetter", ("key", news));
    }

    [Fact]
    public void Challenges_and_events_pay_once_for_each_step()
    {
        _player.Ask("fp");
        var tasks = new Amf();
        var all = Enumerable.Range(1, _player.Storage.Challenges[1].Stages[1].Tasks.Count).ToArray();
        foreach (var task in all)
        {
            tasks[$"{task}"] = new Amf { ["status"] = 2, ["value"] = 3 };
        }

        State["challenges"]["1"]["stages"]["2"] = new Amf { ["complete"] = 0, ["tasks"] = tasks };
        foreach (var task in all)
        {
            Ask("challengeFinishQuest", ("challengeId", 1), ("stageNum", 2), ("taskIndex", task));
        }

        Assert.True(Ask("challengeCollectReward", ("challengeId", 1), ("stageNum", 2))["challenges"]["1"]["stages"]["2"].GetBool("complete"));
        Refused("challengeCollectReward", ("challengeId", 1), ("stageNum", 2));

        (string, Amf)[] duels = [("adventureId", 1), ("stage", 1), ("taskId", 2)];
        State["adventures"]["1"]["stages"]["1"]["2"]["status"] = 2;
        Assert.Equal(2, Ask("adventureFinishQuest", duels)["adventures"]["1"]["stages"]["1"]["2"].GetInt("stage"));
        Assert.Equal(10, State["money"].GetInt("5"));
        Refused("adventureCollectReward", ("adventureId", 1), ("points", 20));
        State["money"]["5"] = 20;
        Ask("adventureCollectReward", ("adventureId", 1), ("points", 20));
        Refused("adventureCollectReward", ("adventureId", 1), ("points", 20));
    }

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
        var crowd = new Shoppers(_player.Storage, seed: 1);
        crowd.Play(players: 20, days: 4);
        Assert.Empty(crowd.Faults);
        Assert.All(crowd.Book.Values, line => Assert.InRange(line.Refused, 1, line.Asked - 1));
    }

    private int CountCards() => State["cards"].ToList().Sum(card => card.GetInt("count"));

    private Amf Ask(string name, params (string Key, Amf Value)[] fields)
    {
        var reply = _player.Ask(name, fields);
        Assert.Equal("", reply.GetString("err"));
        return reply["data"];
    }

    private void Refused(string name, params (string Key, Amf Value)[] fields)
    {
        var reply = _player.Ask(name, fields);
        Assert.True(reply.GetString("err").Length > 0 && reply.GetInt("errcode") > 0);
    }

    /// <summary>
    /// Simulates 13 weeks, which is the length of a season. Each week must have new quests and exactly one event, and
    /// each event must get its turn.
    /// </summary>
    [Fact]
    public void Every_week_of_a_season_has_new_quests()
    {
        var storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
        foreach (var card in storage.Cards.Values.Where(card => card.ShowInDeck))
        {
            State["cards"][$"{card.Id}"] = State["cards"].ToList()[0];
        }

        var (offers, events, quests) = (new HashSet<int>(), new HashSet<string>(), new HashSet<string>());
        for (var week = 0; week < 13; week++)
        {
            _player.Ask("checkQuests");
            _player.Ask("getCurrentOffers");
            _player.Ask("fp");
            offers.UnionWith(State["dailyOffers"].ToList().Select(offer => offer.GetInt("offerId")));
            events.Add(Assert.Single(State["adventures"].Content, entry => entry.Value.GetInt("openStages") > 0).Key);
            foreach (var (id, quest) in State["quests"].Content.Where(entry => !storage.Quests[int.Parse(entry.Key)].Type!.IsDaily))
            {
                Assert.Equal(1, quest.GetInt("status"));
                Assert.True(quests.Add(id), $"{id} came back in week {week}");
                quest["status"] = 3;
            }

            _player.Clock.Now += TimeSpan.FromDays(7);
        }

        Assert.InRange(quests.Count, 30, 39);
        Assert.InRange(offers.Count, 10, storage.Offers.Values.Count(static offer => offer.TypeIsBankDaily));
        Assert.Equal(storage.Adventures.Count, events.Count);
    }
}
