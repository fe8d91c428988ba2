/*
 * Checks the content that is packed beside the test binaries, so a failure here often means that a
 * record has to change rather than the code. Each test loads the folder "content" through
 * ServerContent.Load. Some tests read the resulting storage directly. Others put a TestPlayer on
 * top of it, move its Clock, send commands with Ask and then read the player's State. Where a
 * Player is made from that same State, it sees what the commands have changed, and the commands
 * see what it changes.
 */
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Text;
using Kesh.Runtime;
using Kesh.Server.Accounts;
using Kesh.Server.Quests;
using Kesh.Server.Rewards;

namespace Kesh.Server;

/// <summary>Tests the game's own content, as it is packed beside the executables.</summary>
public class OwnContentTests
{
    /// <summary>Names of the parts that a new player's data must contain.</summary>
    private const string MainRoad =
        "uid name isMusicOn isSoundOn tutorialPhaseIndex fightsCount winCount botId botLevel rating ratingMax skills money " +
        "regeneration cards decks deckIndex emoji emojiDeck avatarId avatarFrameId castleLevel registerTime " +
        "battlePassLastSeasonTime values";

    [Fact]
    public void A_new_player_can_fight_at_once()
    {
        using var quiet = Log.AddSink((_, _) => { });
        var storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
        // 57 years after 1970 is the start of 2027. A fixed moment keeps the result independent of
        // the day on which the test runs.
        var state = new PlayerRules(storage).Create(1000, DateTimeOffset.UnixEpoch.AddYears(57));
        var player = new Player(state, storage);

        // A deck with fewer entries than DeckSize would mean that the player must first find cards
        // before a fight.
        Assert.Equal(storage.GameSettings.DeckSize, state["decks"]["1"].AssocSize());
        Assert.Contains(state.GetInt("botId"), storage.Bots.Keys);
        Assert.All(state["cards"].Content.Keys, id => Assert.True(storage.Cards[int.Parse(id)].ShowInDeck));
        Assert.True(player.GetMoney(2) > 0);
        Assert.NotEmpty(storage.FindMyLeague(player)!.Bots);
        // One daily quest is enough here. The player may have quests of other types beside it.
        Assert.Contains(state["quests"].Content, quest => storage.Quests[int.Parse(quest.Key)].Type!.IsDaily);
        Assert.Equal(4, state["emojiDeck"].AssocSize());
        // Other letters may lie in the mail, but the welcome letter must be there exactly once.
        Assert.Single(state["mail"].ToList(), static letter => letter.GetInt("mailId") == (int)Letters.Welcome);
        // The key is also passed as the failure message, because a bare "false" wouldn't tell
        // which part is missing.
        Assert.All(MainRoad.Split(' '), key => Assert.True(state.ContainsKey(key), key));
    }

    /// <summary>
    /// The last value is the number of opponents whose seats are checked: seat 1 in a duel, seats 1
    /// to 3 in a co-op match.
    /// </summary>
    [Theory]
    [InlineData("matchingStart", "matchingSuccess", 1)]
    [InlineData("matchingCoopStart", "matchingCoopSuccess", 3)]
    public void A_new_player_first_meets_opponents_made_for_beginners(string search, string found, int bots)
    {
        using var player = new TestPlayer(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")));
        var (first, easy) = (player.Storage.GameSettings.FirstDuelsBot!.Id, player.Storage.GameSettings.FirstDuels);
        var own = player.Storage.SortedLeagues[0].Bots.Select(static entry => entry.Bot!.Id).ToList();
        // Tries both sides of the limit. If FirstDuels were 5, players with 0 and 4 fights would
        // have to meet the beginners' bot, and players with 5 fights a bot of the lowest league.
        foreach (var (fights, expected) in new (int, List<int>)[] { (0, [first]), (easy - 1, [first]), (easy, own) })
        {
            player.State["fightsCount"] = fights;
            player.Ask(search, ("pings", Amf.NewArray()));
            // The link keeps the messages of earlier rounds of this loop, so only the last
            // matching event belongs to the search just sent.
            var match = player.Link.Messages.SelectMany(static message => message["ev"].ToList()).Last(told => told.GetString("ec") == found);
            Assert.All(Enumerable.Range(1, bots), seat => Assert.Contains(match["data"]["players"][$"{seat}"].GetInt("botId"), expected));
        }
    }

    /// <summary>
    /// Compares each card in each deck of these bots with the card ids of the league itself. Adding
    /// a bot to the league, or a card to one of its decks, can therefore break this test.
    /// </summary>
    [Fact]
    public void Bots_of_the_first_league_use_only_cards_of_that_league()
    {
        var storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
        var first = storage.SortedLeagues[0];
        Assert.All(first.Bots.Select(static entry => entry.Bot!), bot => Assert.All(bot.Decks.SelectMany(static deck => deck.Cards), entry => Assert.True(
            first.Cards.Contains(entry.Card!.Id),
            $"Newcomers meet {bot.Title} with {entry.Card.Title}, which they can't have yet. Give this bot other cards in bots.jsonc")));
    }

    /// <summary>
    /// The device's clock was three years ahead, and the player took rewards. After the clock is right again, they must
    /// not have to wait three years for the next ones.
    /// </summary>
    [Fact]
    public void Nothing_waits_for_a_day_to_which_the_devices_clock_was_set_by_mistake()
    {
        using var player = new TestPlayer(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")));
        // With resets at midnight, a step of one day is sure to bring new daily quests, whatever
        // reset days the packed content has.
        player.Storage.UseQuestDays();
        var (today, map) = (player.Clock.Now, player.Storage.AdventureSettings.CurrencyItem!.Id);
        player.Clock.Now = today.AddYears(3);
        player.LogIn();
        Assert.Equal("", player.Ask("dailyRewardGet").GetString("err"));
        player.Ask("adventureStart", ("itemId", 0));
        // Takes away the map items received while the clock was wrong. Without this, the later
        // check for more than 0 could pass on these old ones.
        player.State["items"][$"{map}"] = 0;

        player.Clock.Now = today.AddHours(1);
        player.LogIn();
        // One hour after the true start, there is no second reward yet. It must come a day later,
        // not three years later.
        Assert.Equal("NO_REWARD", player.Ask("dailyRewardGet").GetString("err"));
        // These values are read after the login with the right clock, so they show what the server
        // has made of the dates from the future. The next day must bring another quest reset, but
        // no other season.
        var (season, quests) = (player.State.GetDouble("battlePassLastSeasonTime"), Quests());
        player.Clock.Now = today.AddDays(1).AddHours(1);
        Assert.Equal("", player.Ask("dailyRewardGet").GetString("err"));
        player.Ask("adventureStart", ("itemId", 0));
        Assert.True(player.State["items"].GetInt($"{map}") > 0);
        Assert.NotEqual(quests, Quests());
        Assert.Equal(season, player.State.GetDouble("battlePassLastSeasonTime"));
        // Here "duration" is compared with a moment in Unix seconds. An offer that still counted
        // from the wrong clock would lie about three years ahead, beyond the limit of one year.
        Assert.All(player.State["offers"].Content, offer => Assert.True(offer.Value.GetDouble("duration") < today.AddYears(1).ToUnixTimeSeconds()));
        // A start later than the present would be left over from the wrong clock.
        Assert.All(
            player.State["adventures"].Content, adventure => Assert.True(adventure.Value.GetDouble("startTime") <= player.Clock.Now.ToUnixTimeSeconds()));

        // Takes the latest reset time among the quest types, so a reset of the daily quests alone
        // is enough to change it.
        double Quests() => player.State["questTypeResetTime"].ToList().Max(static time => time.DoubleValue());
    }

    /// <summary>The server never hands out a quest whose target it doesn't know.</summary>
    [Fact]
    public void Every_quest_has_a_target_that_the_server_knows()
    {
        using var quiet = Log.AddSink((_, _) => { });
        var storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
        // Selects the ids so that a failure lists the quests in question.
        Assert.Empty(storage.Quests.Values.Where(static quest => quest.Target.Data == null).Select(static quest => quest.Id));
    }

    /// <summary>
    /// Some rewards of fights have a daily limit. Rewards that were promised to the player, for example by the battle
    /// pass, must be given in full even beyond it.
    /// </summary>
    [Fact]
    public void Promised_rewards_are_paid_in_full_even_beyond_daily_limits()
    {
        using var quiet = Log.AddSink((_, _) => { });
        using var player = new TestPlayer(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")));
        // The holder works on the same state as the test player, so its balance shows directly
        // what the rewards have added.
        var (storage, holder) = (player.Storage, new Player(player.State, player.Storage));
        // Collects the single rewards from season passes, quests, offers, events and challenges.
        // The first three name bundles, which are opened into their elements, and OfType drops the
        // places without a bundle. Events and challenges hold their rewards directly. A new source
        // of promised rewards must be added here, or it stays untested.
        var promised = storage.SeasonSettings.Schedule.SelectMany(static season => season.BattlePassRewards!.Stages)
            .SelectMany(static stage => new[] { stage.Bonus, stage.PremiumBonus })
            .Concat(storage.Quests.Values.Select(static quest => quest.BonusId))
            .Concat(storage.Offers.Values.Select(static offer => offer.BonusId))
            .OfType<Bonuses>().SelectMany(static bundle => bundle.Elements).Select(static element => element.Data)
            .Concat(storage.Adventures.Values.SelectMany(static adventure => adventure.Progress).Select(static step => step.Reward))
            .Concat(storage.Challenges.Values.SelectMany(static career => career.Stages)
                .SelectMany(static stage => stage.Tasks.Select(static task => task.Reward).Append(stage.Reward)));
        foreach (var reward in promised)
        {
            // Only money is checked. Cards, chests and other kinds of rewards are passed over, and
            // so is money without a type.
            if (reward.Data is Bonus.BonusMoney { MoneyType: { } type } money)
            {
                var (before, rewards) = (holder.GetMoney(type.Code), new RewardGiver(holder, storage, player.Clock.Now));
                // Gives the reward ten times at the same moment, so that the sum can pass a daily
                // limit that a single one would not reach. A reward of 70 gold must add 700.
                for (var i = 0; i < 10; i++)
                {
                    rewards.Give(reward);
                }

                // The currency's id stands on both sides only so that a failure names the
                // currency.
                Assert.Equal((type.Id, 10 * money.Money), (type.Id, holder.GetMoney(type.Code) - before));
            }
        }
    }

    /// <summary>
    /// The description of a portrait or frame from the ladder says at which rating the player gets it. This must be the
    /// rating at which the ladder gives it.
    /// </summary>
    [Fact]
    public void Avatars_and_frames_from_the_league_ladder_name_the_right_rating_in_their_description()
    {
        using var quiet = Log.AddSink((_, _) => { });
        var storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"), "en");
        // Only the first element of each rating reward is looked at. Rewards other than portraits
        // and frames become null here and are then filtered out.
        var looks = storage.SortedLeagues.SelectMany(static league => league.RatingRewards).Select(static reward =>
            (reward.Rating, Description: reward.Bonus?.Elements[0].Data.Data switch
            {
                Bonus.BonusAvatar { AvatarId: { } avatar } => avatar.Description,
                Bonus.BonusAvatarFrame { AvatarFrameId: { } frame } => frame.Description,
                _ => null,
            })).Where(static look => look.Description != null).ToList();
        // Assert.All passes on an empty list, so without this line the test would prove nothing if
        // the ladder had no such rewards.
        Assert.NotEmpty(looks);
        var format = PlayerNumbers.Of("en");
        // The spaces on both sides stop a rating of 500 from matching inside "1,500" or "5000".
        // They also mean that the description can't begin with the number or put a full stop or
        // comma right after it.
        Assert.All(looks, look => Assert.True(
            look.Description!.Contains($" {look.Rating.ToString("#,0", format)} ", StringComparison.Ordinal),
            $"Players get this for a rating of {look.Rating}, so change its description: {look.Description}"));
    }

    /// <summary>
    /// Groups the items by icon, so two items that share one fail together and are both named in
    /// the message.
    /// </summary>
    [Fact]
    public void Each_treasure_map_has_a_picture_of_its_own()
    {
        var storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
        Assert.All(storage.Items.Values.GroupBy(static map => map.Icon), static maps => Assert.True(
            maps.Count() == 1, $"Players can't tell these maps apart, so draw another picture for one of them: {string.Join(", ", maps)}"));
    }

    /// <summary>
    /// The player has only the first few cards. These aren't enough for an adventure, and none of them is from a later
    /// league.
    /// </summary>
    [Fact]
    public void Players_only_get_quests_and_tasks_that_they_can_finish()
    {
        using var player = new TestPlayer(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")), isDev: true);
        var asked = new HashSet<int>();
        // Sixty days pass through many resets, so the set holds far more quests than the player
        // has at one time.
        for (var day = 0; day < 60; day++)
        {
            player.Clock.Now += TimeSpan.FromDays(1);
            player.Ask("checkQuests");
            asked.UnionWith(player.State["quests"].Content.Keys.Select(int.Parse));
        }

        var holder = new Player(player.State, player.Storage);
        Assert.All(asked, id => Assert.True(Targets.IsWithinReach(player.Storage.Quests[id].Target, holder, player.Storage)));
        // False sorts before true, so this demands that both daily and other quests were seen.
        // Otherwise the check above might have covered only one kind.
        Assert.Equal([false, true], asked.Select(id => player.Storage.Quests[id].Type!.IsDaily).Distinct().Order());

        // Some events open as soon as players reach the second league.
        player.State["rating"] = player.State["ratingMax"] = player.Storage.SortedLeagues[1].GetRatingToAchieve();
        // The query runs only when the assertion below goes through it. By then the rating is
        // already that of the second league, and the holder sees it because it shares the player's
        // state.
        var events = player.Storage.Adventures.Values.Where(fair => holder.Satisfies(fair.Conditions.Data, player.Clock.Now));
        // Only the tasks of the first stage must be within reach at once, but with all of their
        // own stages.
        Assert.All(events.SelectMany(static fair => fair.Stages[0].Tasks).Select(id => player.Storage.AdventureTasks[id]), task => Assert.True(
            task.Stages.TrueForAll(stage => Targets.IsWithinReach(stage.Target, holder, player.Storage)),
            $"Players of the second league can't do \"{task.Title}\" yet. Choose another task for the first stage of their events"));

        // This player has a high rating, but still only the first few cards. They must not get quests for rare cards
        // that they don't have.
        player.State["rating"] = player.State["ratingMax"] = player.Storage.GetTopRating();
        for (var week = 0; week < 40; week++)
        {
            player.Clock.Now += TimeSpan.FromDays(7);
            // Empties the quests so that each week brings a new choice, instead of keeping those
            // not yet finished.
            player.State["quests"] = new Amf();
            // The rating is set again each week, because a new season within these 40 weeks may
            // lower it.
            player.State["rating"] = player.State["ratingMax"] = player.Storage.GetTopRating();
            player.Ask("checkQuests");
            // Counts different rare cards, not copies. With two of them, a quest that asks for two
            // is allowed, and one that asks for three fails.
            var rare = player.State["cards"].Content.Keys.Count(id => player.Storage.Cards[int.Parse(id)].Rarity?.RarityValue == CardRarity.RarityId.Rare);
            Assert.DoesNotContain(player.State["quests"].Content.Keys, id => player.Storage.Quests[int.Parse(id)].Target.Data
                is TargetQuests.StructHaveCardInFight { CardRarity.RarityValue: CardRarity.RarityId.Rare } fight && fight.Quantity > rare);
        }

        // A challenge opens only when the player has finished the previous one.
        player.State["rating"] = player.State["ratingMax"] = player.Storage.GetTopRating();
        player.Ask("checkQuests");
        Assert.Equal(["1"], player.State["challenges"].Content.Keys);
        // The stage equals the number of stages, which is one past the last index, so the first
        // challenge counts as finished. The second one appears at the next checkQuests.
        player.Ask("skipCareerTo", ("stage", player.Storage.Challenges[1].Stages.Count));
        player.Ask("checkQuests");
        Assert.Equal(["1", "2"], player.State["challenges"].Content.Keys);
    }

    /// <summary>
    /// The host packs the content again while the server runs. The server must not use a mixture of old and new
    /// templates.
    /// </summary>
    [Fact]
    public void The_server_reads_all_content_at_its_start()
    {
        using var quiet = Log.AddSink((_, _) => { });
        var folder = Directory.CreateTempSubdirectory("kesh-test").FullName;
        var packed = Path.Combine(AppContext.BaseDirectory, "content");
        // Works on a copy, because the test deletes the folder while other tests still need the
        // packed one. Relative paths keep the subfolders as they are.
        foreach (var file in Directory.EnumerateFiles(packed, "*.amf", SearchOption.AllDirectories))
        {
            var copy = Path.Combine(folder, Path.GetRelativePath(packed, file));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            File.Copy(file, copy);
        }

        var storage = ServerContent.Load(folder);
        // From here on, a template that had not been read yet could no longer be found.
        Directory.Delete(folder, recursive: true);
        // Last goes through all steps of the preloading, and the final one must report 1, which
        // means complete. An error on the way fails the test with its own text.
        Assert.Equal(1f, storage.Preload(static error => Assert.Fail($"{error}")).Last());
        Assert.NotEmpty(storage.MobileBankItems);
    }
}
