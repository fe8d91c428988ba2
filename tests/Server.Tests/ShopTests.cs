using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server;

/// <summary>What the bank sells in the game's own content.</summary>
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
    public void Money_for_money()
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
    public void A_chest_whose_cards_can_be_swapped()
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

    [Fact]
    public void A_chest_with_one_of_two_cards()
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

    [Fact]
    public void A_chest_that_one_looks_into_first()
    {
        var seen = Ask("bankChestFortuneInit", ("bankItemId", 4))["bankChests"]["4"]["bonusLog"];
        Assert.Equal(seen.AssocSize(), Ask("purchaseBankItem", ("bankItemId", 4))["bonusLog"].AssocSize());
        Assert.Equal(650, Gems);
    }

    [Fact]
    public void Offers_end_when_they_are_taken_and_chains_go_step_by_step()
    {
        _player.Ask("getCurrentOffers");
        Ask("purchaseOffer", ("offerId", 2));
        Refused("purchaseOffer", ("offerId", 2));
        Refused("purchaseOffer", ("offerId", 9));
        Ask("purchaseOffer", ("offerId", 8));
        Ask("purchaseOffer", ("offerId", 9));
        Refused("purchaseOffer", ("offerId", 9));
        Assert.Equal(1000 - 320 - 90, Gems);
        _player.Clock.Now += TimeSpan.FromDays(8);
        _player.Ask("getCurrentOffers");
        Ask("purchaseOffer", ("offerId", 2));
    }

    [Fact]
    public void A_deal_of_the_day_is_sold_once_a_day()
    {
        var free = Ask("getDailyOffers")["dailyOffers"].Content.First(place => place.Value.GetInt("offerId") == 4).Key;
        Assert.NotEqual(0, Ask("dailyOfferPurchase", ("offerId", 4), ("slotNum", free))["bonusLogs"].AssocSize());
        Refused("dailyOfferPurchase", ("offerId", 4), ("slotNum", free));
        _player.Clock.Now += TimeSpan.FromDays(1);
        Assert.All(Ask("getDailyOffers")["dailyOffers"].ToList(), place => Assert.False(place.GetBool("bought")));
    }

    [Fact]
    public void Videos_fill_a_row_of_chests()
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
    public void A_video_swaps_a_quest()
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
    public void Letters_are_read_emptied_once_and_stay_deleted()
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
    public void Challenges_and_adventures_pay_for_each_step()
    {
        _player.Ask("fp");
        var tasks = new Amf();
        foreach (var task in (int[])[1, 2, 3])
        {
            tasks[$"{task}"] = new Amf { ["status"] = 2, ["value"] = 3 };
        }

        State["challenges"]["1"]["stages"]["1"] = new Amf { ["complete"] = 0, ["tasks"] = tasks };
        foreach (var task in (int[])[1, 2, 3])
        {
            Ask("challengeFinishQuest", ("challengeId", 1), ("stageNum", 1), ("taskIndex", task));
        }

        Assert.True(Ask("challengeCollectReward", ("challengeId", 1), ("stageNum", 1))["challenges"]["1"]["stages"]["1"].GetBool("complete"));
        Refused("challengeCollectReward", ("challengeId", 1), ("stageNum", 1));

        (string, Amf)[] duels = [("adventureId", 1), ("stage", 1), ("taskId", 2)];
        State["adventures"]["1"]["stages"]["1"]["2"]["status"] = 2;
        Assert.Equal(2, Ask("adventureFinishQuest", duels)["adventures"]["1"]["stages"]["1"]["2"].GetInt("stage"));
        Assert.Equal(10, State["money"].GetInt("5"));
        Refused("adventureCollectReward", ("adventureId", 1), ("points", 20));
        State["money"]["5"] = 20;
        Ask("adventureCollectReward", ("adventureId", 1), ("points", 20));
        Refused("adventureCollectReward", ("adventureId", 1), ("points", 20));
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

    /// <summary>For three months each week's quests are new, and so are most deals; one event follows another.</summary>
    [Fact]
    public void A_season_brings_something_new_every_week()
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
        Assert.InRange(offers.Count, 10, 13);
        Assert.Equal(4, events.Count);
    }
}
