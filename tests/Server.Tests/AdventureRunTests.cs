/*
 * Plays adventure runs by sending commands for a test player, then checks the replies and the
 * player's stored items, money and quests. The constructor adds maps, bots and one more difficulty
 * to the loaded content, so the tests know which rewards to expect. A run begins when a map is
 * chosen, and its matches are then begun and finished one after the other. Begin and finish share
 * a running fight number, so a result can only be sent after a match has begun. Some tests send
 * these steps out of order on purpose, to imitate late results.
 */
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Quests;

namespace Kesh.Server;

/// <summary>Tests adventure runs: when they use up a map, and which rewards their battles give.</summary>
public sealed class AdventureRunTests : IDisposable
{
    private readonly TestPlayer _player = new(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")));
    /// <summary>
    /// The map that is refilled daily. Its id is that of the currency item in the adventure
    /// settings.
    /// </summary>
    private readonly int _freeMap;
    /// <summary>
    /// Gives 5 gems as its extra reward, but only against bots of the first difficulty.
    /// </summary>
    private readonly int _rareMap;

    /// <summary>Id of a map that gives chests as extra rewards.</summary>
    private readonly int _greatMap;
    /// <summary>
    /// Read from the new player's skill before any test changes the state. It is both the number
    /// that a refill reaches and the number of free runs a day.
    /// </summary>
    private readonly int _mapsADay;
    /// <summary>
    /// The opponent in each match for which a test names no other bot.
    /// </summary>
    private readonly int _bot;
    /// <summary>
    /// Has the same difficulty as the first bot, so both can give a map's reward. Only the id tells
    /// their matches apart.
    /// </summary>
    private readonly int _otherBot;

    /// <summary>Id of a bot for whose difficulty no map has a reward.</summary>
    private readonly int _harderBot;
    /// <summary>
    /// Number of the match begun last. Finishing a match sends it unchanged.
    /// </summary>
    private int _fights;

    public AdventureRunTests()
    {
        var (storage, settings) = (_player.Storage, _player.Storage.AdventureSettings);
        (_freeMap, _mapsADay) = (settings.CurrencyItem!.Id, new Player(_player.State, storage).GetSkill(settings.CurrencySkillLimit!.Code));
        // The 5 gems become the difficulty's own reward, which a victory gives even without a map.
        var (difficulty, gems) = (storage.AdventureDifficultys.Values.First(), storage.CreateMoney(MoneyId.Gems, 5));
        difficulty.BonusId!.Fill(gems);
        (_rareMap, _greatMap) = (AddMap(gems), AddMap(storage.CreateChest(storage.Lootboxes.Keys.First())));
        // One above the highest id can't be in use yet, so no map names this difficulty. It shares
        // the first one's reward: a victory there still pays the 5 gems, but nothing from a map.
        var harder = storage.AdventureDifficultys.Keys.Max() + 1;
        storage.AdventureDifficultys[harder] = new(storage, new Amf { ["id"] = harder, ["bonusId"] = difficulty.BonusId!.Id });
        (_bot, _otherBot, _harderBot) = (AddBot(difficulty.Id), AddBot(difficulty.Id), AddBot(harder));

        int AddMap(Bonus reward)
        {
            // The highest id is read anew in each call, after the previous map was stored, so the
            // two maps get different ids. The single entry limits the reward to one difficulty.
            var (id, buried) = (storage.Items.Keys.Max() + 1, new Amf { ["difficulty"] = difficulty.Id, ["bonusId"] = storage.AddBundle(reward).Id });
            storage.Items[id] = new(storage, new Amf
            {
                ["id"] = id, ["type"] = new Amf { ["choice"] = "treasureMap", ["bonuses"] = Amf.Parse(new[] { buried }) },
            });
            return id;
        }

        int AddBot(int level)
        {
            var id = storage.Bots.Keys.Max() + 1;
            storage.Bots[id] = new(storage, new Amf { ["id"] = id, ["type"] = new Amf { ["choice"] = "adventure", ["difficulty"] = level } });
            return id;
        }
    }

    /// <summary>
    /// Holds the number of each item under its id as text. Tests write to it directly to give the
    /// player maps.
    /// </summary>
    private Amf Items => _player.State["items"];

    public void Dispose() => _player.Dispose();

    /// <summary>
    /// A refill raises the count to the daily number but must not lower it. With a daily number of
    /// 3, the player would keep 7 maps after the first run, and have 6 after using one on the next
    /// day.
    /// </summary>
    [Fact]
    public void Maps_beyond_the_daily_number_are_not_taken_away()
    {
        Items[$"{_freeMap}"] = _mapsADay + 4;
        // A run with map 0 uses no map, but as the first of the day it still triggers the refill.
        Start(0);
        Assert.Equal(_mapsADay + 4, Items.GetInt($"{_freeMap}"));
        _player.Clock.Now += TimeSpan.FromDays(1);
        Start(_freeMap);
        Assert.Equal(_mapsADay + 3, Items.GetInt($"{_freeMap}"));
    }

    [Fact]
    public void A_map_is_only_used_up_by_the_first_match_of_its_run()
    {
        Items[$"{_rareMap}"] = 1;
        Choose(_rareMap);
        // Logging in between the choice and the first match must not cost the map.
        _player.LogIn();
        Assert.Equal(1, Items.GetInt($"{_rareMap}"));
        Choose(_rareMap);
        // The second choice replaces the first before a match has begun, so the match that follows
        // takes no rare map.
        Choose(0);
        BeginMatch();
        Assert.Equal(1, Items.GetInt($"{_rareMap}"));
        Choose(_rareMap);
        BeginMatch();
        Assert.Equal(0, Items.GetInt($"{_rareMap}"));
        // This is already the second match of the run. The player has no such map left, yet the
        // run still pays its reward.
        Assert.Equal((true, true), Fight(won: true));
    }

    [Fact]
    public void Free_maps_are_refilled_with_the_first_run_of_a_day()
    {
        // The time of the refill is in the reply to the choice itself, not in the reply to the
        // match.
        Assert.Equal(_player.Clock.Now.ToUnixTimeSeconds(), Start(0)["data"].GetDouble("adventureLastRestore"));
        Assert.Equal(_mapsADay, Items.GetInt($"{_freeMap}"));
        for (var map = 0; map < _mapsADay; map++)
        {
            Assert.False(Start(_freeMap).ContainsKey("err"));
        }

        // Three choices are refused: a free map when all are used up, a rare map that the player
        // doesn't own, and an id that belongs to no item.
        Assert.True(Choose(_freeMap).ContainsKey("err"));
        Assert.True(Choose(_rareMap).ContainsKey("err"));
        Assert.True(Choose(-5).ContainsKey("err"));
        Assert.False(Start(0).ContainsKey("err"));
        _player.Clock.Now += TimeSpan.FromDays(1);
        Items[$"{_rareMap}"] = 1;
        // The first run of the new day uses a rare map, and the free maps are refilled all the
        // same.
        Assert.False(Start(_rareMap).ContainsKey("err"));
        Assert.Equal((_mapsADay, 0), (Items.GetInt($"{_freeMap}"), Items.GetInt($"{_rareMap}")));
    }

    /// <summary>
    /// Without a map, a run gives no extra rewards. But each victory gives the gold of a won duel, which also counts
    /// for the quest to earn gold.
    /// </summary>
    [Fact]
    public void A_victory_without_a_map_pays_the_gold_of_a_won_duel()
    {
        // The errand must be in place before the fight, because it only counts what happens
        // afterwards.
        var errand = HoldErrand("COLLECT_GOLD");
        var (before, gems) = (_player.State["money"].GetInt("2"), _player.State["money"].GetInt("1"));
        // The expected pay is the victory reward of the lowest league, so the test relies on the
        // new player being in that league.
        var pay = _player.Storage.SortedLeagues[0].WinReward.Money!.Data.Money;
        Choose(0);
        Assert.Equal((true, false), Fight(won: true));
        Assert.Equal(gems + 5, _player.State["money"].GetInt("1"));
        Assert.Equal(before + pay, _player.State["money"].GetInt("2"));
        Assert.Equal(pay, errand.GetInt("value"));
        // A defeat must leave the gold as it was after the victory.
        Fight(won: false);
        Assert.Equal(before + pay, _player.State["money"].GetInt("2"));
    }

    [Fact]
    public void A_map_gives_extra_rewards_until_its_run_is_lost()
    {
        Choose(0);
        Assert.Equal((true, false), Fight(won: true));
        Items[$"{_rareMap}"] = 1;
        Choose(_rareMap);
        Assert.Equal((true, true), Fight(won: true));
        // The map has no reward for this bot's difficulty, so only the difficulty's own reward
        // arrives. The run goes on.
        Assert.Equal((true, false), Fight(won: true, _harderBot));
        // A battle without a winner pays nothing but doesn't end the run, as the next victory
        // shows.
        Assert.Equal((false, false), Fight(won: null));
        Assert.Equal((true, true), Fight(won: true));
        Assert.Equal((false, false), Fight(won: false));
        // The defeat before has ended the run, so the map's reward is gone while the difficulty's
        // own reward remains.
        Assert.Equal((true, false), Fight(won: true));
    }

    /// <summary>
    /// After the last match, this game sends one more result for the same run. It must not get the map's rewards again.
    /// </summary>
    [Fact]
    public void A_map_gives_no_extra_rewards_after_the_last_match_of_its_run()
    {
        Items[$"{_rareMap}"] = 1;
        Choose(_rareMap);
        // Wins as many matches as a run can have, and each must pay the map's reward. The victory
        // after the loop is one too many and pays only the difficulty's own reward.
        for (var match = 0; match < _player.Storage.AdventureSettings.MaxMatches; match++)
        {
            Assert.Equal((true, true), Fight(won: true));
        }

        Assert.Equal((true, false), Fight(won: true));
    }

    /// <summary>
    /// The result of a battle arrives only after the player has started another run on another device.
    /// </summary>
    [Fact]
    public void A_late_victory_gets_the_rewards_of_its_own_runs_map_and_leaves_the_next_run_alone()
    {
        (Items[$"{_rareMap}"], Items[$"{_greatMap}"]) = (1, 1);
        Choose(_rareMap);
        // Begins the match whose result comes late. It must begin before the next choice, so that
        // it belongs to the rare map's run.
        BeginMatch();
        Choose(0);
        Assert.Equal((true, false), Fight(won: true, _otherBot));
        Choose(_greatMap);
        // The result names the first bot but carries the number of the later match, so only the
        // bot leads back to the rare map's run.
        Assert.Equal((true, true), Finish(won: true));
        // The great map is chosen, but its run has had no match yet. The late victory must not
        // count as one and use it up.
        Assert.Equal(1, Items.GetInt($"{_greatMap}"));

        // A late defeat doesn't end the next run either.
        BeginMatch();
        Items[$"{_rareMap}"] = 1;
        Choose(_rareMap);
        BeginMatch(_otherBot);
        // This defeat belongs to the great map's run. The rare map's run, begun later, must still
        // pay its reward in the next line.
        Assert.Equal((false, false), Finish(won: false));
        Assert.Equal((true, true), Finish(won: true, _otherBot));
    }

    /// <summary>
    /// The argument is a map's id, not a number of maps: id 3 counts once, not three times, and 0
    /// means that no map was used.
    /// </summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(1, 1)]
    [InlineData(3, 1)]
    public void Using_any_map_counts_for_the_task_to_use_a_map(int map, int count) =>
        Assert.Equal(
            count, new AdventureStarted(map).Advance(new TargetQuests(_player.Storage, new Amf { ["statisticId"] = "USE_TREASURE_MAP", ["value"] = 1 }), 0));

    [Fact]
    public void A_chest_from_a_fight_counts_as_an_opened_chest()
    {
        // Held before the fight, so that the chest in the map's reward raises its value from 0 to
        // 1.
        var errand = HoldErrand("LOOTBOX_OPEN");
        Items[$"{_greatMap}"] = 1;
        Choose(_greatMap);
        Assert.Equal((true, true), Fight(won: true));
        Assert.Equal(1, errand.GetInt("value"));
    }

    [Fact]
    public void Rerolling_the_adventure_deck_costs_gems()
    {
        const int Price = 20;
        // Sets its own price, so the test doesn't depend on the content. With 19 gems the command
        // fails, and with 20 it leaves exactly 0.
        _player.Storage.AdventureSettings.RerollCost = _player.Storage.CreatePrice(MoneyId.Gems, Price);
        _player.State["money"]["1"] = Price - 1;
        Assert.True(_player.Ask("adventureDeckReroll").ContainsKey("err"));
        _player.State["money"]["1"] = Price;
        Assert.False(_player.Ask("adventureDeckReroll").ContainsKey("err"));
        Assert.Equal(0, _player.State["money"].GetInt("1"));
    }

    /// <summary>Gives the player an errand to do something a hundred thousand times, and returns its entry.</summary>
    private Amf HoldErrand(string deed)
    {
        // Gives an existing quest a new target. The high goal keeps the errand unfinished, so its
        // value stays the plain sum of what was counted.
        var errand = _player.Storage.Quests.Values.First();
        errand.Target = new TargetQuests(_player.Storage, new Amf { ["statisticId"] = deed, ["value"] = 100_000 });
        // Returns the same entry that it puts into the state, so a test can read the progress from
        // it after later commands.
        return _player.State["quests"][$"{errand.Id}"] = new Amf { ["value"] = 0, ["goal"] = 100_000, ["status"] = 1, ["rerolled"] = 0 };
    }

    /// <summary>
    /// Only chooses the map, with 0 for none. The map is used up when the first match begins.
    /// </summary>
    private Amf Choose(int map) => _player.Ask("adventureStart", ("itemId", map));

    /// <summary>
    /// Raises the fight number first, so each match gets a new one.
    /// </summary>
    private void BeginMatch(int bot = 0) =>
        _player.Ask("fightStarted", ("type", "adventure"), ("botId", bot > 0 ? bot : _bot), ("fightNumber", ++_fights));

    private Amf Start(int map)
    {
        // Keeps the reply to the choice, because errors and the refill time are read from it. The
        // reply to the match is dropped.
        var reply = Choose(map);
        BeginMatch();
        return reply;
    }

    private (bool Own, bool Buried) Fight(bool? won, int bot = 0)
    {
        BeginMatch(bot);
        return Finish(won, bot);
    }

    private (bool Own, bool Buried) Finish(bool? won, int bot = 0)
    {
        // Sends 1 for a victory, 2 for a defeat and 0 if nobody won, then picks the fight's result
        // from the events in the reply.
        var result = _player.Ask(
            "fightFinish", ("type", "adventure"), ("battleResult", won is { } isWon ? (isWon ? 1 : 2) : 0),
            ("botId", bot > 0 ? bot : _bot), ("fightNumber", _fights))["ev"].ToList()
            .Find(static entry => entry.GetString("ec") == "fightResult")!["data"];
        // The first value tells whether the battle itself gave anything, the second whether the
        // map did. A missing map reward and an empty one both count as none.
        return (result["bonusLog"].AssocSize() > 0, result.ContainsKey("treasureMapBonus") && result["treasureMapBonus"].AssocSize() > 0);
    }
}
