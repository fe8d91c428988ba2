/*
 * Brings a player's state to the point where a reward is due, then hands the command that collects
 * it to Check, along with similar requests that must have no effect. Check and Refuse send
 * commands through the shared TestPlayer and judge them by comparing snapshots of the whole state,
 * taken by Holdings before and after. Check ends with a server restart and a refusal, so a test
 * can chain several calls, each of which starts from the state that the previous one left.
 */
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server;

/// <summary>
/// Tests rewards that a player has to collect. Each must be given exactly once, even if the reply is lost or the server
/// restarts. Requests that come too early must be refused.
/// </summary>
public sealed class OnceOnlyTests : IDisposable
{
    /// <summary>
    /// The database is a file, so that the data can outlive RestartServer. The GUID in its name
    /// keeps tests apart, as xUnit creates a new instance of the class for each of them.
    /// </summary>
    private readonly TestPlayer _player = new(
        ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")), file: Path.Combine(Path.GetTempPath(), $"kesh-{Guid.NewGuid():N}.db"));

    public OnceOnlyTests() => _player.Storage.UseVideos();

    /// <summary>
    /// Asks the player each time instead of keeping the object, so checks after a restart see the
    /// state that applies then.
    /// </summary>
    private Amf State => _player.State;

    public void Dispose() => _player.Dispose();

    [Fact]
    public void The_daily_reward_is_given_once() => Check("dailyRewardGet", []);

    [Fact]
    public void The_gift_for_visiting_a_community_is_given_once()
    {
        var storage = _player.Storage;
        var (community, other, unknown) = (1001, 1002, 1003);
        foreach (var id in (int[])[community, other])
        {
            // Both communities get a gift of their own. Otherwise, the request for 1002, which is
            // never visited, could fail just because there is nothing to give.
            var gift = storage.AddBundle(storage.CreateMoney(MoneyId.Gold, 70));
            storage.Communities[id] = new(storage, new Amf { ["id"] = id, ["bonusId"] = gift.Id });
        }

        Refuse("getCommunityReward", ("communityId", community));
        _player.Ask("visitCommunity", ("communityId", community));
        // This community isn't in the content. Even after a visit, asking for its gift must change
        // nothing.
        _player.Ask("visitCommunity", ("communityId", unknown));
        Check("getCommunityReward", [("communityId", community)], [("communityId", other)], [("communityId", unknown)], []);
        // Another visit must not make the gift available again.
        _player.Ask("visitCommunity", ("communityId", community));
        Refuse("getCommunityReward", ("communityId", community));

        // The game shows gifts as new again unless the server has marked them with this number.
        Assert.Equal(3, State["communityRewards"].GetInt($"{community}"));
    }

    [Fact]
    public void Rewards_of_the_league_ladder_and_the_battle_pass_are_given_once()
    {
        var ratings = _player.Storage.SortedLeagues[0].RatingRewards.ConvertAll(static reward => reward.Rating);
        // The rating is exactly that of the first reward, so this also tests that reaching the
        // limit is enough. The second reward must still be out of reach.
        State["rating"] = State["ratingMax"] = ratings[0];
        Check("leagueRewardCollect", [("rating", ratings[0])], [("rating", ratings[1])], [("rating", -ratings[0])], []);
        var points = _player.Storage.SeasonSettings.GetBattlePassSeason(_player.Clock.Now.UtcDateTime)!.Stages[0].Points;
        // Just enough points for the first stage. Premium hasn't been bought, so the same stage's
        // premium reward is among the wrong requests below.
        State["skills"]["BATLLE_PASS_SCORES"] = points;
        _player.Ask("fp");
        Check(
            "battlePassRewardCollect", [("points", points), ("isPremium", Amf.Parse(false))],
            [("points", points), ("isPremium", Amf.Parse(true))], [("points", 9999), ("isPremium", Amf.Parse(false))], []);
    }

    [Theory]
    [InlineData("PVPChestWin")]
    [InlineData("PVPChestHelp")]
    public void A_chest_for_a_video_after_a_fight_is_given_once(string source) =>
        Check("videoViewed", [("source", source), ("status", 3)], [("source", source), ("status", 1)]);

    [Fact]
    public void The_last_video_of_the_day_counts_once()
    {
        var limit = _player.Storage.VideoSettings.PvpVideoDailyLimit;
        // Leaves one video for Check: with a limit of 5, the loop sends 4.
        for (var i = 1; i < limit; i++)
        {
            _player.Ask("videoViewed", ("source", "PVP"), ("status", 3));
        }

        Check("videoViewed", [("source", "PVP"), ("status", 3)], [("source", "PVP"), ("status", 0)], [("source", "nothing"), ("status", 3)]);
        // The counter stands exactly at the limit, so neither the wrong requests nor the repeated
        // ones were counted.
        Assert.Equal((limit, true), (State.GetInt("pvpVideoCounter"), State.GetBool("pvpVideoBonusIsActive")));
    }

    [Fact]
    public void The_contents_of_a_chest_are_given_once()
    {
        var item = BuyChest(MobileBankItems.BehaviourE.replace);
        Check("bankChestTake", [("bankItemId", item)], [("bankItemId", FindOther(item))], []);
    }

    [Fact]
    public void A_card_chosen_from_a_chest_is_given_once()
    {
        var item = BuyChest(MobileBankItems.BehaviourE.choice);
        var contents = State["bankChests"][$"{item}"]["bonusLog"].ToList().FindAll(entry => entry.GetString("choice") == "card");
        // Slots are counted from 1, and only among the entries that offer a choice of cards. If
        // the first of these has cards, FindIndex returns 0 and the slot is 1. If none had any,
        // the slot would be 0, which is one of the wrong requests below.
        var slot = contents.FindIndex(entry => entry.ContainsKey("cards")) + 1;
        Check(
            "bankChestSelectReward", [("bankItemId", item), ("slotId", slot), ("selectIndex", 2)],
            [("bankItemId", FindOther(item)), ("slotId", slot), ("selectIndex", 2)], [("bankItemId", item), ("slotId", 99), ("selectIndex", 2)],
            [("bankItemId", item), ("slotId", 0), ("selectIndex", 1)], [("bankItemId", item), ("slotId", slot), ("selectIndex", 0)],
            [("bankItemId", item), ("slotId", -1), ("selectIndex", 1)]);
    }

    [Fact]
    public void The_last_swap_of_a_chests_cards_counts_once()
    {
        var item = BuyChest(MobileBankItems.BehaviourE.replace);
        // The number of swaps is read only once, before the loop, which then uses up all but one:
        // if 3 are left, it sends 2 requests.
        for (var left = State["bankChests"][$"{item}"].GetInt("leftReplace"); left > 1; left--)
        {
            _player.Ask("bankChestRerollSlot", ("bankItemId", item), ("slotId", 1));
        }

        Check(
            "bankChestRerollSlot", [("bankItemId", item), ("slotId", 1)],
            [("bankItemId", FindOther(item)), ("slotId", 1)], [("bankItemId", item), ("slotId", 99)]);
    }

    [Fact]
    public void The_rewards_of_a_challenge_and_its_tasks_are_given_once()
    {
        var storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
        var count = storage.Challenges[1].Stages[0].Tasks.Count;
        var tasks = Amf.NewArray();
        for (var task = 1; task <= count; task++)
        {
            // Only task 1 has a reward to collect (status 2). The others have status 3, for which
            // a request must give nothing, so task 1 alone holds up the reward of the stage.
            tasks[$"{task}"] = new Amf { ["status"] = task == 1 ? 2 : 3, ["value"] = 1 };
        }

        State["challenges"]["1"]["stages"]["1"] = new Amf { ["complete"] = 0, ["tasks"] = tasks };
        _player.Ask("fp");
        (string, Amf)[] stage = [("challengeId", 1), ("stageNum", 1)];
        // Refused while task 1 is open. The first Check below collects that task, which makes the
        // same request valid for the second.
        Refuse("challengeCollectReward", stage);
        Check(
            "challengeFinishQuest", [.. stage, ("taskIndex", 1)], [.. stage, ("taskIndex", 2)], [.. stage, ("taskIndex", 0)], [.. stage, ("taskIndex", 99)],
            [("challengeId", 1), ("stageNum", 2), ("taskIndex", 1)], [("challengeId", 99), ("stageNum", 1), ("taskIndex", 1)]);
        Check(
            "challengeCollectReward", stage, [("challengeId", 1), ("stageNum", 2)],
            [("challengeId", 1), ("stageNum", 0)], [("challengeId", 99), ("stageNum", 1)]);
    }

    [Fact]
    public void The_rewards_of_a_letter_and_a_quest_are_given_once()
    {
        var letter = $"{_player.Storage.AddNews(_player.Clock.Now).Id}";
        _player.Ask("fp");
        Check("getRewardLetter", [("key", letter)], [("key", "nobody's")], []);
        // A quest with status 1 is still running, so finishing it is refused until the status is
        // set to 2 below.
        var quest = State["quests"].Content.First(entry => entry.Value.GetInt("status") == 1).Key;
        Refuse("finishQuest", ("questId", quest));
        State["quests"][quest]["status"] = 2;
        _player.Ask("fp");
        Check("finishQuest", [("questId", int.Parse(quest))], [("questId", 99999)], []);
        // Has to come last, since the letter must exist while its reward is collected.
        Check("deleteLetter", [("key", letter)], [("key", "nobody's")]);
    }

    /// <summary>
    /// Raises rating and money so that the purchase succeeds, and returns the id of the chest's
    /// bank item. All this happens before Check takes its first snapshot, so the purchase isn't
    /// mistaken for the reward.
    /// </summary>
    private int BuyChest(MobileBankItems.BehaviourE behaviour)
    {
        var item = _player.Storage.AddChest(behaviour).Id;
        State["rating"] = State["ratingMax"] = _player.Storage.GetTopRating();
        State["money"]["1"] = 100_000;
        Assert.False(_player.Ask("purchaseBankItem", ("bankItemId", item)).ContainsKey("err"));
        return item;
    }

    private int FindOther(int item) => _player.Storage.MobileBankItems.Keys.First(other => other != item);

    /// <summary>
    /// Expects that the reward is due now. The requests in "wrong" are sent first, while it can
    /// still be collected, so a server that confused them with the right one would be caught.
    /// </summary>
    private void Check(string command, (string, Amf)[] fields, params (string, Amf)[][] wrong)
    {
        // Whatever this request changes in the state is thus part of the first snapshot.
        _player.Ask("fp");
        var before = Holdings();
        foreach (var other in wrong)
        {
            // The reply isn't examined, only that the state stays the same.
            _player.Ask(command, other);
            Assert.Equal(before, Holdings());
        }

        var reply = _player.Ask(command, fields);
        Assert.Equal("", reply.GetString("err"));
        var after = Holdings();
        // Without this, a command that does nothing would pass all the comparisons below.
        Assert.NotEqual(before, after);
        // Repeats the request as a game does that got no reply. It must get the same data again,
        // but no second reward.
        Assert.Equal(Text(reply["data"]), Text(_player.AskAgain(command, fields)["data"]));
        Assert.Equal(after, Holdings());
        _player.RestartServer();
        // The answer must also survive the restart, so the server can't keep it only in memory.
        Assert.Equal(Text(reply["data"]), Text(_player.AskAgain(command, fields)["data"]));
        // Unlike the repetitions above, this is a new request for the same reward, so it gets an
        // error.
        Refuse(command, fields);
        Assert.Equal(after, Holdings());
    }

    /// <summary>
    /// Demands both an error and an unchanged state, since a command could report a failure after
    /// it has already given something.
    /// </summary>
    private void Refuse(string command, params (string, Amf)[] fields)
    {
        var before = Holdings();
        Assert.NotEqual("", _player.Ask(command, fields).GetString("err"));
        Assert.Equal(before, Holdings());
    }

    /// <summary>
    /// Covers the whole state rather than single rewards, so a change to any counter or mark counts
    /// too.
    /// </summary>
    private string Holdings() => Text(State);

    /// <summary>
    /// Text stays as it is when the state changes later, and is compared by its content.
    /// </summary>
    private static string Text(Amf data) => Convert.ToBase64String(data.Encode());
}
