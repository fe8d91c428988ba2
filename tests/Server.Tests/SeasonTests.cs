/*
 * Tests what the end of a season does to a player: rating, chests, ladder and quest rewards,
 * offers, news and the battle pass. A test typically writes the player's state directly, moves the
 * clock past the start of a season and then sends a command, usually "fp". The server notices the
 * new season while it handles that command or a login, and reports it in "ev". The player and the
 * tests use the same content in _storage, so a test can replace rewards in it to know the amounts
 * to expect.
 */
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Quests;
using Microsoft.Data.Sqlite;

namespace Kesh.Server;

public sealed class SeasonTests : IDisposable
{
    private readonly Storage _storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
    private readonly TestPlayer _player;

    public SeasonTests()
    {
        // The content is changed before the player is created, so that their first quests already
        // come from it.
        _storage.UseFourSeasons();
        _storage.UseQuestDays();
        _player = new TestPlayer(_storage);
    }

    /// <summary>A rating of the highest league.</summary>
    private int High => _storage.GetTopRating() + 200;

    public void Dispose() => _player.Dispose();

    [Fact]
    public void Players_in_the_season_leagues_start_a_new_season_lower_and_with_a_chest()
    {
        // A chest with exactly 70 gold replaces the league's own, so the amount to expect is
        // known.
        _storage.FindLeagueByRating(High)!.EndSeasonLootbox!.DropCards =
            [new(_storage, new Amf()) { Money = [_storage.CreatePrice(MoneyId.Gold, 70)] }];
        // The best rating is 200 above the current one, which shows that the season's end reports
        // the best.
        _player.State["rating"] = High - 200;
        _player.State["ratingMax"] = High;
        _player.Clock.Now += TimeSpan.FromDays(100);
        var end = _player.Ask("fp")["ev"][0];
        Assert.Equal(("seasonEnd", High), (end.GetString("ec"), end["data"].GetInt("seasonLastRatingMax")));
        Assert.Equal(70, Assert.Single(end["data"]["bonusLog"].ToList()).GetInt("money"));
        Assert.Equal(_storage.GetSeasonRating(), _player.State.GetInt("ratingMax"));
        Assert.Equal(High, _player.State.GetInt("seasonBestRating"));
        Assert.Equal(0, _player.Ask("fp")["ev"].IndexedSize());
    }

    /// <summary>
    /// The disk is full when the season ends, so the player's login fails. When they log in again, they must still get
    /// their rewards.
    /// </summary>
    [Fact]
    public void A_player_still_gets_the_end_of_a_season_after_a_full_disk()
    {
        var file = Path.Combine(Path.GetTempPath(), $"kesh-{Guid.NewGuid():N}.db");
        using var player = new TestPlayer(_storage, file: file);
        player.State["rating"] = player.State["ratingMax"] = High;
        player.Ask("fp");
        player.Clock.Now += TimeSpan.FromDays(100);
        using (var disk = new Database(file))
        {
            // The trigger aborts each update of the players' table, so saving fails as on a full
            // disk while reading still works.
            disk.Run("CREATE TRIGGER full BEFORE UPDATE ON players BEGIN SELECT RAISE(ABORT, 'The disk is full'); END");
            Assert.Throws<SqliteException>(() => player.LogIn());
            disk.Run("DROP TRIGGER full");
        }

        player.LogIn();
        // If the failed login had already used up the season's end, this event would be missing.
        Assert.Equal("seasonEnd", player.Link.Messages[0]["ev"][0].GetString("ec"));
    }

    /// <summary>
    /// The game shows the end of the season, and the new day's quests, although its command was refused.
    /// </summary>
    [Fact]
    public void A_refused_command_does_not_take_back_what_a_new_season_has_brought()
    {
        _player.State["rating"] = _player.State["ratingMax"] = High;
        _player.Ask("fp");
        _player.Clock.Now += TimeSpan.FromDays(100);
        // The new season takes effect even though the command fails, so the reply contains both
        // the refusal and the event.
        var reply = _player.Ask("leagueRewardCollect", ("rating", 0));
        Assert.Equal(("NO_REWARD", "seasonEnd"), (reply.GetString("err"), reply["ev"][0].GetString("ec")));
        var told = _player.Link.Messages[^1]["ev"][0]["data"];
        // What the game was told must match the state that was kept. Otherwise, it would show
        // quests that the server doesn't know.
        Assert.Equal(_player.State["quests"].Content.Keys, told["quests"].Content.Keys);
        Assert.Equal(_storage.GetSeasonRating(), told.GetInt("ratingMax"));

        // The player has got it once and for all.
        var quests = _player.State["quests"].Content.Keys.ToList();
        // The repeated command gets the event again, but a new command gets none, and the quests
        // aren't drawn a second time.
        Assert.Equal("seasonEnd", _player.AskAgain("leagueRewardCollect", ("rating", 0))["ev"][0].GetString("ec"));
        Assert.Equal(0, _player.Ask("fp")["ev"].IndexedSize());
        Assert.Equal(quests, _player.State["quests"].Content.Keys);
    }

    [Fact]
    public void Players_below_the_season_leagues_keep_their_rating()
    {
        _player.State["rating"] = _player.State["ratingMax"] = 50;
        _player.Clock.Now += TimeSpan.FromDays(100);
        Assert.Equal(0, _player.Ask("fp")["ev"].IndexedSize());
        Assert.Equal(50, _player.State.GetInt("rating"));
    }

    [Fact]
    public void Uncollected_ladder_rewards_are_sent_by_mail_once()
    {
        var gold = new[] { 10, 20, 30, 40 }.Select(amount => _storage.AddBundle(_storage.CreateMoney(MoneyId.Gold, amount))).ToList();
        var (league, start) = (_storage.LeagueSettings.SeasonsStartLeague!, _storage.GetSeasonRating());
        // The rewards of 10, 20, 30 and 40 gold belong to the ratings start to start + 3.
        league.RatingRewards = [.. gold.Select((bundle, i) => new Leagues.OnceRewardData(_storage, new Amf { ["rating"] = start + i, ["bonus"] = bundle.Id }))];
        _player.State["rating"] = _player.State["ratingMax"] = start + 3;
        Assert.False(_player.Ask("leagueRewardCollect", ("rating", start + 1)).ContainsKey("err"));
        _player.Clock.Now += TimeSpan.FromDays(100);
        _player.Ask("fp");

        var letter = Assert.Single(_player.State["mail"].Content, static letter => letter.Value.GetInt("mailId") == (int)Letters.LadderRewards);
        // The 10 gold for the starting rating aren't included, and the 20 were collected in time,
        // so 30 and 40 remain.
        Assert.Equal(30 + 40, letter.Value["bonusLog"].CountMoney(MoneyId.Gold));
        Assert.False(_player.Ask("getRewardLetter", ("key", letter.Key)).ContainsKey("err"));

        // The player climbs the ladder again. Rewards from the letter can't be taken again. The reward for the rating
        // with which the season began wasn't in the letter, so they can still take it.
        _player.State["ratingMax"] = start + 3;
        Assert.Equal("NO_REWARD", _player.Ask("leagueRewardCollect", ("rating", start + 2)).GetString("err"));
        Assert.False(_player.Ask("leagueRewardCollect", ("rating", start)).ContainsKey("err"));
    }

    /// <summary>
    /// The same chest contains more in higher leagues. The player earned it in a high league, but begins the next
    /// season in a lower one.
    /// </summary>
    [Fact]
    public void Uncollected_ladder_chests_keep_the_contents_of_the_league_in_which_they_were_earned()
    {
        const int GoldCode = 2;
        _player.State["rating"] = _player.State["ratingMax"] = High;
        var league = _storage.FindLeagueByRating(High)!;
        _player.Clock.Now += TimeSpan.FromDays(100);
        _player.Ask("fp");
        var (key, letter) = _player.State["mail"].Content.Single(static letter => letter.Value.GetInt("mailId") == (int)Letters.LadderRewards);
        var rewards = letter["bonusLog"].ToList().ConvertAll(reward => new Bonus(_storage, reward).Data);
        // A chest can have drops for several leagues. Single fails unless exactly one belongs to
        // the league in which the chest was earned.
        var chests = rewards.OfType<Bonus.BonusLootbox>().Select(chest => chest.LootboxId!.DropCards.Single(drop => drop.LeagueId == league)).ToList();
        // The letter may hold money itself and money in chests. Both are added up, and other
        // currencies are left out.
        var promised = rewards.OfType<IMoney>().Concat(chests.SelectMany(static drop => drop.Money.Select(static money => money.Data)))
            .Where(static money => money.MoneyType!.Code == GoldCode).Sum(static money => money.Count);
        // Without a chest in the letter, the test would prove nothing about chests.
        Assert.NotEmpty(chests);
        _player.State["money"][$"{GoldCode}"] = 0;
        _player.Ask("getRewardLetter", ("key", key));
        Assert.Equal(promised, _player.State["money"].GetInt($"{GoldCode}"));
    }

    /// <summary>
    /// The end of the season takes the player back to a lower league, and some offers are only for higher ones.
    /// </summary>
    [Fact]
    public void A_season_ends_running_offers_that_the_player_could_not_get_any_more()
    {
        _storage.AddOffer("cooldown");
        // This offer begins at the highest league, so it must end with the season, while the first
        // one has no such limit.
        _storage.AddOffer("cooldown").BeginAt(_storage.SortedLeagues[^1]);
        _player.State["rating"] = _player.State["ratingMax"] = High;
        // The clock goes from five minutes before the new season to five minutes after it, so that
        // the season and not the passing time ends the offers.
        _player.Clock.Now = new DateTimeOffset(_storage.SeasonSettings.GetNextSeasonStart(_player.Clock.Now.UtcDateTime), TimeSpan.Zero).AddMinutes(-5);
        _player.Ask("fp");
        var before = FindRunning();
        _player.Clock.Now += TimeSpan.FromMinutes(10);
        _player.Ask("fp");
        var after = FindRunning().FindAll(before.Contains);
        // The last check could pass without proving anything if no offer stayed or none ended.
        Assert.NotEmpty(after);
        Assert.NotEqual(before, after);
        Assert.Equal(before.FindAll(id => new Player(_player.State, _storage).Satisfies(_storage.Offers[id].Conditions.Data, _player.Clock.Now)), after);

        // The value "duration" is compared with the clock as a Unix time in seconds, so it's the
        // moment at which the offer ends.
        List<int> FindRunning() => [.. _player.State["offers"].Content
            .Where(offer => offer.Value.GetDouble("duration") > _player.Clock.Now.ToUnixTimeSeconds()).Select(static offer => int.Parse(offer.Key))];
    }

    /// <summary>
    /// When daily quests are replaced overnight, the player gets the rewards of the finished ones in a letter. When a
    /// season ends, they get those of all finished quests. In both cases, there must be only one letter. Each quest
    /// gives a different number of points.
    /// </summary>
    [Theory]
    [InlineData(1, 1)]
    [InlineData(100, 2)]
    public void Uncollected_quest_rewards_are_sent_in_one_letter(int days, int types)
    {
        _player.State["skills"][Skill.BattlePassPremium] = 1;
        var finished = new List<(QuestTypes Type, int Points)>();
        foreach (var (id, entry) in _player.State["quests"].Content)
        {
            entry["status"] = QuestBook.RewardWaits;
            // The points are powers of two, 1, 2, 4 and so on, so each set of quests has its own
            // sum. A total of 5 can come only from the first and the third.
            var (quest, points) = (_storage.Quests[int.Parse(id)], 1 << finished.Count);
            finished.Add((quest.Type!, points));
            // Daily quests are replaced overnight and the others stay, whatever the content says.
            quest.Type!.Behaviour = quest.Type.IsDaily ? QuestTypes.BehaviourE.replace : QuestTypes.BehaviourE.add;
            var reward = _storage.AddBundle(new Bonus(
                _storage, new Amf { ["choice"] = "skill", ["skill"] = Skill.BattlePassScores, ["func"] = "add", ["value"] = points }));
            quest.UpdateData(_storage, new Amf
            {
                ["id"] = quest.Id, ["type"] = quest.Type.Id, ["slotId"] = quest.SlotId, ["isPremium"] = quest.IsPremium ? 1 : 0, ["bonusId"] = reward.Id,
            });
        }

        // Both cases need quests of two types: after one day, just the daily ones pay, and after
        // 100 days both do.
        Assert.Equal(2, finished.Select(static quest => quest.Type).Distinct().Count());
        _player.Clock.Now += TimeSpan.FromDays(days);
        _player.Ask("fp");
        _player.Ask("fp");
        var promised = finished.Where(quest => quest.Type.IsDaily || types == 2).Sum(static quest => quest.Points);
        var (key, letter) = Assert.Single(_player.State["mail"].Content, static letter => letter.Value.GetInt("mailId") == (int)Letters.FinishedErrands);
        // The points of all these quests are merged into one entry.
        Assert.Single(letter["bonusLog"].ToList(), static reward => reward.GetString("choice") == "skill");
        _player.State["skills"][Skill.BattlePassScores] = 0;
        _player.Ask("getRewardLetter", ("key", key));
        Assert.Equal(promised, _player.State["skills"].GetInt(Skill.BattlePassScores));
    }

    [Fact]
    public void Each_season_begins_with_one_letter()
    {
        Assert.Equal(0, CountNews());
        _player.Clock.Now += TimeSpan.FromDays(91);
        _player.Ask("fp");
        _player.Clock.Now += TimeSpan.FromHours(1);
        _player.Ask("fp");
        // The content may have no news for the season. Then CountNews compares with null and finds
        // no letter, so 0 is right.
        Assert.Equal(_storage.SeasonSettings.NewsId == null ? 0 : 1, CountNews());

        int CountNews() => _player.State["mail"].Content.Values.Count(letter => letter.GetInt("mailId") == _storage.SeasonSettings.NewsId?.Id);
    }

    [Fact]
    public void Uncollected_battle_pass_rewards_can_be_collected_as_gold_season_by_season()
    {
        const int GoldCode = 2;
        ReachStages(3);
        // Three stages are reached and one is collected, which leaves two at 50 gold each.
        _player.Ask("battlePassRewardCollect", ("points", GetPass().Stages[0].Points), ("isPremium", Amf.Parse(false)));
        _player.Clock.Now += TimeSpan.FromDays(91);
        _player.Ask("fp");
        ReachStages(1);
        _player.Clock.Now += TimeSpan.FromDays(91);
        _player.Ask("fp");

        var before = _player.State["money"].GetInt($"{GoldCode}");
        Assert.Equal([100, 50], _player.State["battlePassLastSeasonReward"].Content.Values.Select(left => left.GetInt("money")));
        // The latest season is paid first: 50 gold for its one stage, then the 100 of the season
        // before.
        Assert.Equal(50, _player.Ask("battlePassGetRewardLastSeason")["data"]["bonusLog"]["0"].GetInt("money"));
        Assert.Equal(100, _player.Ask("battlePassGetRewardLastSeason")["data"]["bonusLog"]["0"].GetInt("money"));
        Assert.Equal("NO_REWARD", _player.Ask("battlePassGetRewardLastSeason").GetString("err"));
        Assert.Equal(before + 150, _player.State["money"].GetInt($"{GoldCode}"));

        // The player has also completed two levels after the last stage.
        var pass = GetPass();
        ReachStages(pass.Stages.Count);
        new Player(_player.State, _storage).AddSkill(Skill.BattlePassScores, 2 * pass.BonusLevelPoints);
        _player.Clock.Now += TimeSpan.FromDays(91);
        _player.Ask("fp");
        // Uncollected stages count 50 gold each if they have a free reward, and each level after
        // the last stage pays its own money.
        Assert.Equal(
            (pass.Stages.Count(static stage => stage.Bonus != null) * 50) + (2 * pass.BonusLevelReward.Data.Money),
            _player.Ask("battlePassGetRewardLastSeason")["data"]["bonusLog"]["0"].GetInt("money"));
    }

    /// <summary>
    /// The passes return every year. By then, players have the emoji and pictures, so each stage needs something else.
    /// </summary>
    [Fact]
    public void Each_stage_of_the_pass_also_gives_something_to_players_who_had_it_before()
    {
        foreach (var season in _storage.BattlePassSeasons.Values)
        {
            // The free and the premium bundle are checked separately, so neither can rely on the
            // other's cards or money.
            Assert.All(season.Stages.SelectMany(static stage => (Bonuses[])[stage.Bonus!, stage.PremiumBonus!]), bundle => Assert.True(
                bundle.Elements.Exists(static element => element.Data.Data is not (Bonus.BonusEmoji or Bonus.BonusAvatar or Bonus.BonusAvatarFrame)),
                $"\"{bundle.Title}\" gives nothing to players who have had it in an earlier year. Add cards or money to it in bonuses.jsonc"));
        }
    }

    /// <summary>
    /// Sets the score to exactly what the stage needs, counted from 1, in the season of the
    /// player's clock. So the clock must be moved first.
    /// </summary>
    private void ReachStages(int count)
    {
        var player = new Player(_player.State, _storage);
        player.SetSkill(Skill.BattlePassScores, GetPass().Stages[count - 1].Points);
    }

    private BattlePassSeason GetPass() => _storage.SeasonSettings.GetBattlePassSeason(_player.Clock.Now.UtcDateTime)!;
}
