/*
 * Plays single commands against a simulated player and checks that the reply's log, the stored
 * state and the content agree on what was given. A test first changes the loaded content or the
 * player's state so that the amounts are known. It then sends commands with Ask, through Log where
 * the bonus log matters or Refused where an error is due, and moves the clock by hand when a
 * pause, a day or a season must pass. xUnit creates a new instance for every test case, so these
 * changes to content, state and clock don't reach another test.
 */
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Rewards;

namespace Kesh.Server;

/// <summary>Tests rewards from the game's own content. Each must be given once, and only when it is due.</summary>
public sealed class RewardTests : IDisposable
{
    /// <summary>Price of a stage of the pass, in gems.</summary>
    private const int StageCost = 60;

    /// <summary>
    /// Loads the content anew for each test case, from the folder beside the test's binaries. Tests
    /// may therefore overwrite chests, prices and bonuses in Storage without restoring them.
    /// </summary>
    private readonly TestPlayer _player = new(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")));

    /// <summary>
    /// Number of the latest fight. It is raised before a fight begins, so the first one has number
    /// 1. Where a test sends both fightStarted and fightFinish, only the first raises it, because
    /// both must name the same fight.
    /// </summary>
    private int _fights;

    /// <summary>
    /// Runs before the test's body, so that the video settings are in place when a test reads
    /// Videos or sends videoViewed.
    /// </summary>
    public RewardTests() => _player.Storage.UseVideos();

    private VideoSettings Videos => _player.Storage.VideoSettings;

    public void Dispose() => _player.Dispose();

    [Fact]
    public void The_reward_for_a_rating_is_given_once_it_is_reached()
    {
        var reward = _player.Storage.SortedLeagues[0].RatingRewards[0];
        var (gold, amount) = (_player.State["money"].GetInt("2"), 70);
        reward.Bonus!.Fill(_player.Storage.CreateMoney(MoneyId.Gold, amount));
        // Tests both sides of the limit: one point less is refused, and exactly the reward's
        // rating is enough. The highest rating counts here, so the test leaves the current one
        // alone.
        _player.State["ratingMax"] = reward.Rating - 1;
        Refused("leagueRewardCollect", ("rating", reward.Rating));
        _player.State["ratingMax"] = reward.Rating;
        Assert.Equal(amount, Log("leagueRewardCollect", ("rating", reward.Rating))["0"].GetInt("money"));
        Assert.Equal(gold + amount, _player.State["money"].GetInt("2"));
        // The first refusal shows that the reward can't be collected twice. The second asks for a
        // rating one above the player's best.
        Refused("leagueRewardCollect", ("rating", reward.Rating));
        Refused("leagueRewardCollect", ("rating", reward.Rating + 1));
    }

    [Fact]
    public void Each_day_has_one_reward()
    {
        var (week, next) = FindCalendars();
        Assert.Equal(week.Id, _player.State.GetInt("dailyRewardsId"));
        // Goes one day beyond the week, to see the index start again. With seven rewards, day 8
        // expects (8 - 1) % 7 + 1 = 1, and that reward already comes from the next calendar, which
        // the check after the loop confirms.
        for (var day = 1; day <= week.Rewards.Count + 1; day++)
        {
            Assert.Equal((day - 1) % week.Rewards.Count + 1, _player.State.GetInt("dailyRewardsIndex"));
            Assert.NotEqual(0, Log("dailyRewardGet").AssocSize());
            Refused("dailyRewardGet");

            // The next reward waits for the next day, even if that begins in an hour.
            _player.Clock.Now = new DateTimeOffset(_player.Clock.Now.UtcDateTime.Date, TimeSpan.Zero).AddHours(23);
            Refused("dailyRewardGet");
            // Moves from 23:00 to midnight UTC. Days are calendar days in UTC, not spans of 24
            // hours since the last reward, so one hour is enough here.
            _player.Clock.Now += TimeSpan.FromHours(1);
        }

        Assert.Equal(next.Id, _player.State.GetInt("dailyRewardsId"));
    }

    /// <summary>The calendar shows all amounts of a week when the week begins.</summary>
    /// <param name="lastDay">Day of the calendar after which the season ends.</param>
    [Theory]
    [InlineData(2)]
    [InlineData(7)]
    public void A_week_of_daily_rewards_keeps_its_amounts_if_a_new_season_lowers_the_league(int lastDay)
    {
        var leagues = _player.Storage.SortedLeagues;
        // Empties the additional bonuses of all chests, because CountGold below adds up only a
        // chest's Money. Gold from a bonus would appear in the log but not in the expected
        // amounts.
        foreach (var drop in _player.Storage.Lootboxes.Values.SelectMany(static chest => chest.DropCards))
        {
            drop.Bonus.Clear();
        }

        _player.State["rating"] = _player.State["ratingMax"] = leagues[^1].GetRatingToAchieve();
        var gold = new List<int>();
        for (var day = 1; day <= 10; day++)
        {
            var log = Log("dailyRewardGet").Content.Values.ToList();
            // Leaves out gold that was given in place of something else, which the log marks with
            // the key RewardGiver.InsteadOf. CountGold can't foresee it, as it depends on what the
            // player has.
            gold.Add(log.Where(static entry => entry.GetInt("moneyType") == (int)MoneyId.Gold && !entry.ContainsKey(RewardGiver.InsteadOf))
                .Sum(static entry => entry.GetInt("money")));
            _player.Clock.Now += TimeSpan.FromDays(1);
            // The league falls after this day's reward was taken and before the next request. With
            // 2, the rest of the week must still pay the amounts of the top league. With 7 and a
            // week of seven rewards, the fall comes between two weeks, so taking the last reward
            // must not already fix the amounts of the next week.
            if (day == lastDay)
            {
                _player.State["rating"] = _player.State["ratingMax"] = leagues[2].GetRatingToAchieve();
            }
        }

        // The next week fits the new league.
        var (week, next) = FindCalendars();
        // Joins the first week in the top league with the next week in the lower one and cuts the
        // list to the ten days played. With seven rewards a week, days 1 to 7 use leagues[^1] and
        // days 8 to 10 use leagues[2]. Days without gold count as 0, so that both lists stay
        // aligned by day.
        Assert.Equal(
            week.Rewards.ConvertAll(day => CountGold(day, leagues[^1])).Concat(next.Rewards.ConvertAll(day => CountGold(day, leagues[2]))).Take(10), gold);

        // Chests contain gold, too.
        static int CountGold(DailyRewards.RewardsChoiceItem day, Leagues league) => day.Rewards switch
        {
            DailyRewards.RewardsChoiceItem.MoneyStruct { MoneyType.Code: (int)MoneyId.Gold } money => money.Counts.Find(count => count.Covers(league))!.Value,
            DailyRewards.RewardsChoiceItem.LootboxStruct { LootboxId: { } chest } => chest.DropCards.Find(drop => drop.LeagueId == league)!.Money
                .Where(static money => money.Data.MoneyType!.Code == (int)MoneyId.Gold).Sum(static money => money.Data.Money),
            _ => 0,
        };
    }

    [Fact]
    public void Every_kind_of_reward_gives_its_whole_amount()
    {
        var (storage, state, now) = (_player.Storage, _player.State, _player.Clock.Now);
        var (chest, map, avatar) = (storage.Lootboxes.Values.First(), storage.Items.Keys.First(), storage.Avatars.Values.Last());
        // A card with a chance of 0 must never be drawn. The check near the end that the log has
        // no card relies on it.
        var improbable = new Amf { ["rarity"] = "Common", ["count"] = 5, ["chance"] = 0 };

        // Chests depend on the highest league that the player has reached, even if they have fallen back.
        (state["rating"], state["ratingMax"]) = (0, storage.GetTopRating());
        // Offers two drops: one for the top league with 1 + 2 = 3 gold, and an empty one without a
        // league. The amount comes out right only if the drop of the player's highest league is
        // used, and if both its money and its bonus are given.
        chest.DropCards =
        [
            new(storage, new Amf { ["leagueId"] = storage.SortedLeagues[^1].Id, ["cards"] = Amf.Parse(new[] { improbable }) })
            {
                Money = [storage.CreatePrice(MoneyId.Gold, 1)], Bonus = [storage.CreateMoney(MoneyId.Gold, 2)],
            },
            new(storage, new Amf()),
        ];
        avatar.Duration = TimeSpan.FromDays(2);
        // One bundle is worth 13 gold: 3 from the chest and 10 directly. It is given three times
        // below, which makes the expected 39 and shows that the count applies to everything in the
        // bundle.
        var bundle = storage.AddBundle(storage.CreateChest(chest.Id), storage.CreateMoney(MoneyId.Gold, 10));
        // A player who has no items yet may lack the whole "items" entry, so its absence counts as
        // 0.
        var (gold, maps) = (state["money"].GetInt("2"), state.ContainsKey("items") ? state["items"].GetInt($"{map}") : 0);
        var rewards = new RewardGiver(new Player(state, storage), storage, now);
        rewards.Give(new Bonus(storage, new Amf { ["choice"] = "bonus", ["bonus"] = bundle.Id, ["count"] = 3 }));
        rewards.Give(new Bonus(storage, new Amf { ["choice"] = "item", ["itemId"] = map, ["count"] = 4 }));
        rewards.Give(new Bonus(storage, new Amf { ["choice"] = "avatar", ["avatarId"] = avatar.Id }));
        rewards.Give(new Bonus(storage, new Amf { ["choice"] = "battlePassPoints", ["value"] = 5 }));
        Assert.Equal((gold + 39, maps + 4), (state["money"].GetInt("2"), state["items"].GetInt($"{map}")));
        Assert.Equal(5, state["skills"].GetInt(Skill.BattlePassScores));
        Assert.DoesNotContain(rewards.Log.ToList(), static won => won.GetString("choice") == "card");
        Assert.Equal(now.AddDays(2).ToUnixTimeSeconds(), state["avatars"][$"{avatar.Id}"].GetDouble("expireAt"));
    }

    /// <summary>
    /// A chest may promise a rare card although a new player's league has none. It must then give another card of that
    /// league.
    /// </summary>
    [Fact]
    public void Random_cards_come_from_the_players_own_leagues()
    {
        var storage = _player.Storage;
        // The cards that may be won: those of the lowest league and those in the player's own
        // CardIds. A card of a rarity that is missing there must be replaced by one from this
        // list.
        var (cardCount, newcomers) = (0, storage.SortedLeagues[0].Cards.Union(new Player(_player.State, storage).CardIds).ToList());
        foreach (var rarity in storage.CardRaritys.Values)
        {
            // Draws repeatedly because the choice is random. Each rarity must yield 20 * 2 = 40
            // copies, all found in the log's first entry, so a replaced card must keep the full
            // count.
            for (var i = 0; i < 20; i++)
            {
                var bonus = new Bonus(storage, new Amf { ["choice"] = "card", ["rarity"] = rarity.Rarity, ["count"] = 2 });
                var won = RewardGiver.Draw(_player.State, storage, _player.Clock.Now, rewards => rewards.Give(bonus))["0"];
                Assert.Contains(won.GetInt("cardId"), newcomers);
                cardCount += won.GetInt("count");
            }
        }

        Assert.Equal(storage.CardRaritys.Count * 40, cardCount);
    }

    [Fact]
    public void A_battle_pass_reward_is_given_once_for_its_points()
    {
        SetStageCost();
        // Pays for exactly one stage, so the second purchase below fails for lack of gems.
        _player.State["money"]["1"] = StageCost;
        Assert.False(_player.Ask("battlePassBuyRewardLevel").ContainsKey("err"));
        // The push after the purchase must contain these parts of the state and no others. The
        // keys are sorted first, so their order in the message doesn't matter.
        Assert.Equal(["money", "regeneration", "skills"], _player.Link.Messages[^1]["ev"][0]["data"].Content.Keys.Order());
        Refused("battlePassBuyRewardLevel");
        // The purchase lifts the points to those of the stage, and collecting names a reward by
        // its points. The free and the premium reward share that number and differ only in
        // isPremium.
        var points = _player.State["skills"].GetInt("BATLLE_PASS_SCORES");
        Assert.NotEqual(0, Log("battlePassRewardCollect", ("points", points), ("isPremium", Amf.Parse(false))).AssocSize());
        Refused("battlePassRewardCollect", ("points", points), ("isPremium", Amf.Parse(false)));
        Refused("battlePassRewardCollect", ("points", points), ("isPremium", Amf.Parse(true)));

        // The next season starts with 0 points.
        _player.Clock.Now = new DateTimeOffset(_player.Storage.SeasonSettings.GetNextSeasonStart(_player.Clock.Now.UtcDateTime), TimeSpan.Zero).AddDays(1);
        var data = _player.Ask("battlePassCheckSeason")["data"];
        Assert.Equal(0, data["skills"].GetInt("BATLLE_PASS_SCORES"));
        Assert.Equal(0, data["battlePassRewardCollected"]["free"].AssocSize());
    }

    [Fact]
    public void Points_already_collected_for_a_stage_that_is_bought_count_for_the_next_one()
    {
        const int Collected = 5;
        SetStageCost();
        _player.State["money"]["1"] = 2 * StageCost;
        _player.State["skills"]["BATLLE_PASS_SCORES"] = Collected;
        // A purchase must raise the points by the distance between two stages instead of setting
        // them to the stage's limit. With limits of 10 and 20, for example, 5 points become 15 and
        // then 25. This needs Collected to be less than the first stage's points.
        foreach (var stage in _player.Storage.SeasonSettings.GetBattlePassSeason(_player.Clock.Now.UtcDateTime)!.Stages.Take(2))
        {
            _player.Ask("battlePassBuyRewardLevel");
            Assert.Equal(stage.Points + Collected, _player.State["skills"].GetInt("BATLLE_PASS_SCORES"));
        }
    }

    /// <summary>
    /// The player needs two more copies of each card. Instead of the others they get gold: 1 for each common copy, 8
    /// for a rare one and so on. The game adds what the log says, and must have the same as the server afterwards.
    /// </summary>
    [Fact]
    public void Copies_that_no_upgrade_needs_become_gold()
    {
        _player.State["rating"] = _player.State["ratingMax"] = _player.Storage.GetTopRating();
        _player.State["money"]["1"] = 100_000;
        foreach (var card in _player.Storage.SortedLeagues.SelectMany(static league => league.Cards))
        {
            var last = _player.Storage.Cards[card].Rarity!.Upgrades;
            // Puts each card before its last upgrade with two copies missing. If that upgrade
            // costs 100 copies, the player has 98, so a third copy is already too many.
            _player.State["cards"][$"{card}"] = new Amf { ["level"] = last.Count - 1, ["count"] = last[^1].CardCost - 2 };
        }

        var epic = _player.Storage.Cards.Values.First(static card => card is { ShowInDeck: true, Rarity.Rarity: "Epic" });
        var cards = _player.Storage.CreateCards(epic.Id, 3);
        // Remembers the letters that exist already, so that the new one can be found by its key
        // afterwards.
        var known = _player.State["mail"].Content.Keys.ToList();
        new Mailbox(new Player(_player.State, _player.Storage), _player.Storage).Send(Letters.SeasonPlace, _player.Clock.Now, rewards =>
        {
            rewards.Give(cards);
            rewards.Give(cards);
        });
        var letter = _player.State["mail"].Content.Keys.Except(known).Single();
        var log = Take("bonusLog", "getRewardLetter", ("key", letter));
        // The letter brings 2 * 3 = 6 copies. Two are needed and four become gold, which makes 4 *
        // 80 = 320. It must be a single entry, although the cards were given in two calls.
        Assert.Equal(4 * 80, Assert.Single(log, static won => won.GetString("choice") == "money").GetInt("money"));

        Take("bonusLog", "videoViewed", ("source", "chest"), ("status", 3));
        Take("bonusLog", "purchaseBankItem", ("bankItemId", _player.Storage.AddChest(MobileBankItems.BehaviourE.fortune).Id));
        var chest = _player.Storage.AddChest(MobileBankItems.BehaviourE.replace).Id;
        _player.Ask("purchaseBankItem", ("bankItemId", chest));
        Assert.Contains(Take("bonusLog", "bankChestTake", ("bankItemId", chest)), static won => won.GetInt("compensationCardId") > 0);
        var offer = _player.Storage.AddOffer("cooldown");
        offer.BonusId!.Fill(cards);
        // Opens the offer for the player. In spite of its name, "duration" holds the time at which
        // it ends, in Unix seconds, here an hour from now.
        _player.State["offers"][$"{offer.Id}"] = new Amf { ["duration"] = (double)_player.Clock.Now.AddHours(1).ToUnixTimeSeconds() };
        Take("bonusLogs", "purchaseOffer", ("offerId", offer.Id));

        // Sends a command and does the game's sums: the amounts before it plus those in the log
        // must equal the server's state after it. Counts also have to add up: of 6 copies with a
        // realCount of 2, the log must report 4 as compensated. Falls back to "bonusLog" if the
        // reply lacks the given key.
        List<Amf> Take(string key, string command, params (string, Amf)[] fields)
        {
            var (gold, count) = (Gold(), Cards());
            var data = _player.Ask(command, fields)["data"];
            var won = data[data.ContainsKey(key) ? key : "bonusLog"].ToList();
            Assert.NotEmpty(won);
            Assert.Equal(
                (gold + won.Where(static entry => entry.GetInt("moneyType") == 2).Sum(static entry => entry.GetInt("money")),
                    count + won.Sum(static entry => entry.GetInt("realCount"))),
                (Gold(), Cards()));
            Assert.Equal(
                won.Sum(static entry => entry.GetInt("count") - entry.GetInt("realCount")), won.Sum(static entry => entry.GetInt("compensationCardCount")));
            return won;
        }

        int Gold() => _player.State["money"].GetInt("2");

        int Cards() => _player.State["cards"].Content.Values.Sum(static card => card.GetInt("count"));
    }

    /// <summary>
    /// The player gets a chest only for a video that they have watched to its end. The next chest of the same kind is
    /// available after a pause.
    /// </summary>
    [Theory]
    [InlineData("PVPChestWin")]
    [InlineData("PVPChestHelp")]
    public void A_video_after_a_fight_gives_a_chest_and_another_one_after_a_pause(string source)
    {
        var chest = source == "PVPChestWin" ? Videos.WinnerChestId! : Videos.HelpChestId!;
        // Makes each chest pay its own id in gold, so the amount in the log tells which chest was
        // opened.
        foreach (var (id, other) in _player.Storage.Lootboxes)
        {
            other.DropCards = [new(_player.Storage, new Amf()) { Money = [_player.Storage.CreatePrice(MoneyId.Gold, id)] }];
        }

        // Status 2 is accepted without an error but gives nothing, and it must not start the pause
        // either, since status 3 succeeds right after it.
        Assert.Equal(0, Log("videoViewed", ("source", source), ("status", 2)).AssocSize());
        Assert.Equal(chest.Id, Assert.Single(Log("videoViewed", ("source", source), ("status", 3)).ToList()).GetInt("money"));
        Refused("videoViewed", ("source", source), ("status", 3));
        // The other kind of chest is available at once, so each source needs a pause of its own.
        // Afterwards exactly ChestCooldown seconds are enough for the first kind.
        Log("videoViewed", ("source", source == "PVPChestWin" ? "PVPChestHelp" : "PVPChestWin"), ("status", 3));
        _player.Clock.Now += TimeSpan.FromSeconds(Videos.ChestCooldown);
        Assert.Equal(chest.Id, Assert.Single(Log("videoViewed", ("source", source), ("status", 3)).ToList()).GetInt("money"));
    }

    [Fact]
    public void Videos_before_a_fight_give_a_bonus_for_the_next_duel()
    {
        // The second day shows that the counter starts again at 1 and that the limit applies anew.
        for (var day = 0; day < 2; day++)
        {
            for (var i = 0; i < Videos.PvpVideoDailyLimit; i++)
            {
                Assert.False(_player.Ask("videoViewed", ("source", "PVP"), ("status", 3)).ContainsKey("err"));
                Assert.Equal(i + 1, _player.State.GetInt("pvpVideoCounter"));
            }

            Refused("videoViewed", ("source", "PVP"), ("status", 3));
            _player.Clock.Now += TimeSpan.FromDays(1);
        }

        // A co-op battle neither gets the bonus nor uses it up. The next duel gets 70 gold once,
        // however many videos were watched before, and the duel after it gets nothing.
        Assert.False(Fight("coop").ContainsKey("videoBonus"));
        Assert.Equal(70, Assert.Single(Fight("duel")["videoBonus"].ToList()).GetInt("money"));
        Assert.False(Fight("duel").ContainsKey("videoBonus"));

        Amf Fight(string type) => _player.Ask("fightFinish", ("type", type), ("battleResult", 2), ("fightNumber", ++_fights))["ev"].ToList()
            .Find(pushed => pushed.GetString("ec") == "fightResult")!["data"];
    }

    /// <summary>
    /// The game doubles the gold by itself. The server must do the same exactly once, so that both have the same
    /// amount.
    /// </summary>
    [Fact]
    public void A_video_after_a_co_op_battle_doubles_its_gold_once()
    {
        _player.Storage.SortedLeagues[0].CoopPvPRoundBonusId!.Fill(_player.Storage.CreateMoney(MoneyId.Gold, 70));
        var rating = new Amf { ["rating"] = 100 };
        // Without a finished battle there is nothing to double. The source is the same as for
        // videos before a fight, and only the rating in "params" marks the request as one for
        // doubling.
        Refused("videoViewed", ("source", "PVP"), ("status", 3), ("params", rating));
        _player.Ask("fightStarted", ("type", "coop"), ("fightNumber", ++_fights));
        var before = Gold();
        _player.Ask("fightFinish", ("type", "coop"), ("battleResult", 2), ("winRoundCount", 2), ("fightNumber", _fights));
        var won = Gold() - before;
        Assert.Equal(2 * 70, won);
        Assert.False(_player.Ask("videoViewed", ("source", "PVP"), ("status", 3), ("params", rating)).ContainsKey("err"));
        // Two rounds won bring 2 * 70 = 140, and the video adds the same again, so the player ends
        // 280 above the start.
        Assert.Equal(before + (2 * won), Gold());
        Refused("videoViewed", ("source", "PVP"), ("status", 3), ("params", rating));

        int Gold() => _player.State["money"].GetInt("2");
    }

    /// <summary>The game doubles the battle's gold, but not the gold for cards that the player didn't need.</summary>
    [Fact]
    public void A_video_after_a_co_op_battle_does_not_double_the_gold_for_unneeded_cards()
    {
        _player.State["rating"] = _player.State["ratingMax"] = _player.Storage.GetTopRating();
        foreach (var card in _player.Storage.SortedLeagues.SelectMany(static league => league.Cards))
        {
            // Puts all cards at their last level, so that no copy is of use and each one won turns
            // into gold.
            _player.State["cards"][$"{card}"] = new Amf { ["level"] = _player.Storage.Cards[card].Rarity!.Upgrades.Count, ["count"] = 0 };
        }

        _player.Ask("fightStarted", ("type", "coop"), ("fightNumber", ++_fights));
        var log = _player.Ask("fightFinish", ("type", "coop"), ("battleResult", 1), ("winRoundCount", 2), ("fightNumber", _fights))["ev"].ToList()
            .Find(static pushed => pushed.GetString("ec") == "fightResult")!["data"]["bonusLog"].ToList().FindAll(static won => won.GetInt("moneyType") == 2);
        // Makes sure that the battle did bring gold for cards. Otherwise the comparison below
        // would hold even if that gold were doubled.
        Assert.Contains(log, static won => won.GetInt("compensationCardId") > 0);
        var gold = _player.State["money"].GetInt("2");
        _player.Ask("videoViewed", ("source", "PVP"), ("status", 3), ("params", new Amf { ["rating"] = 100 }));
        Assert.Equal(
            gold + log.Where(static won => won.GetInt("compensationCardId") == 0).Sum(static won => won.GetInt("money")), _player.State["money"].GetInt("2"));
    }

    /// <summary>Lets a stage of the pass cost gems.</summary>
    private void SetStageCost() => _player.Storage.BattlePassSettings.StageCost = _player.Storage.CreatePrice(MoneyId.Gems, StageCost);

    /// <summary>Returns the calendar with which new players begin, and the one that follows it.</summary>
    private (DailyRewards First, DailyRewards Next) FindCalendars()
    {
        // Sorts by Order, because the sequence of calendars must not depend on that of the
        // dictionary. After the last calendar the first one follows again. A default that isn't in
        // the list gives index -1 and makes the test fail with an exception.
        var calendars = _player.Storage.DailyRewards.Values.OrderBy(static calendar => calendar.Order).ToList();
        var at = calendars.IndexOf(_player.Storage.GameSettings.DefaultDailyRewardId!);
        return (calendars[at], calendars[(at + 1) % calendars.Count]);
    }

    /// <summary>
    /// Sends a command that must succeed and returns its bonus log. The error is checked first, so
    /// a refusal shows its text instead of failing later on missing data.
    /// </summary>
    private Amf Log(string command, params (string, Amf)[] fields)
    {
        var reply = _player.Ask(command, fields);
        Assert.Equal("", reply.GetString("err"));
        return reply["data"]["bonusLog"];
    }

    /// <summary>
    /// Accepts any error, whatever its text. A refusal therefore says most beside the same command
    /// succeeding under slightly different conditions.
    /// </summary>
    private void Refused(string command, params (string, Amf)[] fields) =>
        Assert.True(_player.Ask(command, fields).ContainsKey("err"));
}
