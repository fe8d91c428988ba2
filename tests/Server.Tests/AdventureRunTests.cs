using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Quests;

namespace Kesh.Server;

/// <summary>Tests adventure runs: when they use up a map, and which rewards their battles give.</summary>
public sealed class AdventureRunTests : IDisposable
{
    private const int FreeMap = 1;
    private const int RareMap = 2;

    /// <summary>Id of a map that gives chests as extra rewards.</summary>
    private const int GreatMap = 3;
    private const int MapsADay = 3;
    private const int EasyBot = 101;
    private const int OpenChests = 13;
    private const int EarnPennies = 31;

    private readonly TestPlayer _player = new(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")));
    private int _fights;

    private Amf Items => _player.State["items"];

    public void Dispose() => _player.Dispose();

    [Fact]
    public void Maps_beyond_the_daily_number_are_not_taken_away()
    {
        Items[$"{FreeMap}"] = MapsADay + 4;
        Start(0);
        Assert.Equal(MapsADay + 4, Items.GetInt($"{FreeMap}"));
        _player.Clock.Now += TimeSpan.FromDays(1);
        Start(FreeMap);
        Assert.Equal(MapsADay + 3, Items.GetInt($"{FreeMap}"));
    }

    [Fact]
    public void A_map_is_only_used_up_by_the_first_match_of_its_run()
    {
        Items[$"{RareMap}"] = 1;
        Choose(RareMap);
        _player.LogIn();
        Assert.Equal(1, Items.GetInt($"{RareMap}"));
        Choose(RareMap);
        Choose(0);
        BeginMatch();
        Assert.Equal(1, Items.GetInt($"{RareMap}"));
        Choose(RareMap);
        BeginMatch();
        Assert.Equal(0, Items.GetInt($"{RareMap}"));
        Assert.Equal((true, true), Fight(won: true));
    }

    [Fact]
    public void Free_maps_are_refilled_with_the_first_run_of_a_day()
    {
        Assert.Equal(_player.Clock.Now.ToUnixTimeSeconds(), Start(0)["data"].GetDouble("adventureLastRestore"));
        Assert.Equal(MapsADay, Items.GetInt($"{FreeMap}"));
        for (var map = 0; map < MapsADay; map++)
        {
            Assert.False(Start(FreeMap).ContainsKey("err"));
        }

        Assert.True(Choose(FreeMap).ContainsKey("err"));
        Assert.True(Choose(RareMap).ContainsKey("err"));
        Assert.True(Choose(-5).ContainsKey("err"));
        Assert.False(Start(0).ContainsKey("err"));
        _player.Clock.Now += TimeSpan.FromDays(1);
        Items[$"{RareMap}"] = 1;
        Assert.False(Start(RareMap).ContainsKey("err"));
        Assert.Equal((MapsADay, 0), (Items.GetInt($"{FreeMap}"), Items.GetInt($"{RareMap}")));
    }

    /// <summary>
    /// Without a map, a run gives no extra rewards. But each victory gives the gold of a won duel, which also counts
    /// for the quest to earn gold.
    /// </summary>
    [Fact]
    public void A_victory_without_a_map_pays_the_gold_of_a_won_duel()
    {
        _player.State["quests"][$"{EarnPennies}"] = new Amf { ["value"] = 0, ["goal"] = 2500, ["status"] = 1, ["rerolled"] = 0 };
        var (before, pay) = (_player.State["money"].GetInt("2"), _player.Storage.SortedLeagues[0].WinReward.Money!.Data.Money);
        Choose(0);
        Assert.Equal((true, false), Fight(won: true));
        Assert.Equal(before + pay, _player.State["money"].GetInt("2"));
        Assert.Equal(pay, _player.State["quests"][$"{EarnPennies}"].GetInt("value"));
        Fight(won: false);
        Assert.Equal(before + pay, _player.State["money"].GetInt("2"));
    }

    [Fact]
    public void A_map_gives_extra_rewards_until_its_run_is_lost()
    {
        Choose(0);
        Assert.Equal((true, false), Fight(won: true));
        Items[$"{RareMap}"] = 1;
        Choose(RareMap);
        Assert.Equal((true, true), Fight(won: true));
        Assert.Equal((false, false), Fight(won: null));
        Assert.Equal((true, true), Fight(won: true));
        Assert.Equal((false, false), Fight(won: false));
        Assert.Equal((true, false), Fight(won: true));
    }

    /// <summary>
    /// After the last match, this game sends one more result for the same run. It must not get the map's rewards again.
    /// </summary>
    [Fact]
    public void A_map_gives_no_extra_rewards_after_the_last_match_of_its_run()
    {
        Items[$"{RareMap}"] = 1;
        Choose(RareMap);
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
        (Items[$"{RareMap}"], Items[$"{GreatMap}"]) = (1, 1);
        Choose(RareMap);
        BeginMatch();
        Choose(0);
        Assert.Equal((true, false), Fight(won: true, EasyBot + 1));
        Choose(GreatMap);
        Assert.Equal((true, true), Finish(won: true));
        Assert.Equal(1, Items.GetInt($"{GreatMap}"));

        // A late defeat doesn't end the next run either.
        BeginMatch();
        Items[$"{RareMap}"] = 1;
        Choose(RareMap);
        BeginMatch(EasyBot + 1);
        Assert.Equal((false, false), Finish(won: false));
        Assert.Equal((true, true), Finish(won: true, EasyBot + 1));
    }

    [Theory]
    [InlineData(0, 0)]
    [InlineData(FreeMap, 1)]
    [InlineData(GreatMap, 1)]
    public void Using_any_map_counts_for_the_task_to_use_a_map(int map, int count) =>
        Assert.Equal(count, new AdventureStarted(map).Advance(_player.Storage.AdventureTasks[3].Stages[0].Target, 0));

    [Fact]
    public void A_chest_from_a_fight_counts_as_an_opened_chest()
    {
        _player.State["quests"][$"{OpenChests}"] = new Amf { ["value"] = 0, ["goal"] = 2, ["status"] = 1, ["rerolled"] = 0 };
        Items[$"{GreatMap}"] = 1;
        Choose(GreatMap);
        Assert.Equal((true, true), Fight(won: true));
        Assert.Equal(1, _player.State["quests"][$"{OpenChests}"].GetInt("value"));
    }

    [Fact]
    public void Rerolling_the_adventure_deck_costs_gems()
    {
        _player.State["money"]["1"] = 30;
        Assert.False(_player.Ask("adventureDeckReroll").ContainsKey("err"));
        Assert.True(_player.Ask("adventureDeckReroll").ContainsKey("err"));
        Assert.Equal(10, _player.State["money"].GetInt("1"));
    }

    private Amf Choose(int map) => _player.Ask("adventureStart", ("itemId", map));

    private void BeginMatch(int bot = EasyBot) =>
        _player.Ask("fightStarted", ("type", "adventure"), ("botId", bot), ("fightNumber", ++_fights));

    private Amf Start(int map)
    {
        var reply = Choose(map);
        BeginMatch();
        return reply;
    }

    private (bool Own, bool Buried) Fight(bool? won, int bot = EasyBot)
    {
        BeginMatch(bot);
        return Finish(won, bot);
    }

    private (bool Own, bool Buried) Finish(bool? won, int bot = EasyBot)
    {
        var result = _player.Ask(
            "fightFinish", ("type", "adventure"), ("battleResult", won is { } isWon ? (isWon ? 1 : 2) : 0),
            ("botId", bot), ("fightNumber", _fights))["ev"].ToList()
            .Find(static entry => entry.GetString("ec") == "fightResult")!["data"];
        return (result["bonusLog"].AssocSize() > 0, result.ContainsKey("treasureMapBonus") && result["treasureMapBonus"].AssocSize() > 0);
    }
}
