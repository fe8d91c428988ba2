/*
 * Fills a storage with small content tables and checks what the fight rules, the adventure run and
 * the mob generator make of them. xUnit creates the class anew for each test, so the constructor's
 * tables are fresh each time and a test can add its own over them. FightRules.Create gets the
 * storage together with the league, bot or tutorial script in play. Tests add their tables before
 * they create the objects that read them.
 */
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Content.Tests;
using Kesh.Simulation.Modes;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Tests;

/// <summary>Tests which rules the three fight modes take from the content's tables.</summary>
public class ModeTests
{
    private readonly Storage _storage = new();

    public ModeTests()
    {
        // The numbers differ between the tables, so that a wrong source shows up in the result.
        // For example, the shop limit is 4 here but 3 for co-op, and the abort timer is 3 or 4
        // seconds.
        Add("gameSettings", """
            {"maxRoundsCount": 5, "winRoundsCount": 3, "sameUnitsLimit": 1, "battleShopLimit": 4, "coopBattleShopLimit": 3,
            "battleBoostTimer": 60, "battleBoostFactor": 1.5, "battleFinalBoostTimer": 30, "battleFinalBoostFactor": 2, "coopBoostTimer": 40,
            "enableAbortSystem": true, "battleAbortNoUnitsTimer": 3, "coopAbortNoUnitsTimer": 4, "teamModeRounds": [
            {"startSummons": 7, "winSummons": 2, "defeatSummons": 3, "preparationTimer": 20, "fightTimer": 50, "roundMod": 1.5}]}
            """);
        // Only the first league round lowers the castle's hit points, so rounds 0 and 1 give
        // different results in a duel. Special cell 3 has weight 0 and must never be drawn.
        Add("leagues", """
            {"1": {"id": 1, "rating": 100, "rounds": [{"startSummons": 5, "winSummons": 1, "defeatSummons": 2, "preparationTimer": 15, "fightTimer": 30,
            "castleHpMod": 0.55},
            {"startSummons": 6, "fightTimer": 40, "castleHpMod": 1}], "specialCellsOptions": {"kindCount": 2, "spawnCount": 3,
            "spawnCells": [{"cell": 1, "weight": 1}, {"cell": 2, "weight": 1}, {"cell": 3, "weight": 0}]} } }
            """);
        Add("castleSettings", """{"levels": [{"level": 1, "hp": 101}, {"level": 5, "hp": 500}]}""");
        Add("adventureSettings", """{"countLifes": 4}""");
        Add("bots", """{"1": {"id": 1, "roundRewards": [{"startSummons": 9, "winSummons": 8}], "type": {"choice": "adventure", "lifes": 2} } }""");
        // Kind 2 is barred from row 1 of a half, which leaves it only the other row when a half
        // has two rows.
        Add("specialCells", """
            {"1": {"id": 1}, "2": {"id": 2, "conf": {"disableCells1x1": [{"row": 1, "col": 0}, {"row": 1, "col": 1}, {"row": 1, "col": 2}]} }, "3": {"id": 3} }
            """);
    }

    /// <summary>
    /// Picking takes one second more than the table's preparation timer: 15 becomes 16, and co-op's
    /// 20 becomes 21. Co-op doubles this to 42 for the whole preparation, while an adventure sets
    /// no limit.
    /// </summary>
    [Theory]
    [InlineData(FightMode.Duel, 30f, 16f, 16f, 55, 101, 9, 5, 8, 3, 4, 60f)]
    [InlineData(FightMode.Coop, 50f, 21f, 42f, 151, 151, 7, 7, 2, 3, 3, 40f)]
    [InlineData(FightMode.Adventure, 30f, 16f, FightSpeed.Endless, 55, 101, 9, 5, 8, 4, 4, 60f)]
    public void Each_fight_mode_takes_its_rules_from_the_right_tables(
        FightMode mode, float fight, float pick, float prepare, int castle, int second, int shared, int own, int botWin, int lives, int shop, float boost)
    {
        var rules = FightRules.Create(mode, _storage, new() { League = _storage.Leagues[1], Bot = _storage.Bots[1] });
        var seat = new BattleSeat(Team.Blue, 0) { CastleLevel = 1, RatingMax = 50 };

        Assert.Equal((fight, pick, prepare), (rules.GetFightDuration(0), rules.GetPickDuration(0), rules.GetPrepareDuration(0)));
        // Castle hit points lose their fraction: 101 * 0.55 gives 55, and co-op's 101 * 1.5 gives
        // 151. Co-op has only one row of rounds here, and that row also serves the second round.
        Assert.Equal((castle, second), (rules.GetCastleHp(0, false, [seat]), rules.GetCastleHp(1, true, [seat])));
        // Outside co-op, the bot's reward row provides the 9 starting summons and the 8 for its
        // victory, while the player's own 5 come from the league. Co-op takes all three values
        // from its own round table.
        Assert.Equal(
            (shared, own, botWin),
            (rules.GetStartRoundSummons(0, seat), rules.GetPlayerStartRoundSummons(0, seat), rules.GetFinishRoundSummons(FightResultType.Victory, 0, true)));
        Assert.Equal((lives, shop, boost, 1), (rules.FullPlayerLives, rules.BattleShopLimit, rules.Speed.BoostTimer, rules.SameUnitsLimit));
        Assert.Equal(mode == FightMode.Coop ? 4f : 3f, rules.Abort!.NoUnitsTimer);
    }

    /// <summary>
    /// The script's length sets the number of rounds. The lives are the smaller of that length and
    /// winRoundsCount, so 2 rounds need 2 victories, but 8 rounds still need only 3.
    /// </summary>
    [Theory]
    [InlineData(2, 2)]
    [InlineData(8, 3)]
    public void A_scripted_fight_needs_no_more_victories_than_others(int rounds, int lives)
    {
        var script = new TutorialPhaseConf { Rounds = [.. Enumerable.Range(0, rounds).Select(static _ => new TutorialRoundConf())] };
        var rules = FightRules.Create(FightMode.Duel, _storage, new() { League = _storage.Leagues[1], Tutorial = script });
        Assert.Equal((lives, rounds), (rules.FullOpponentLives, rules.MaxRoundsCount));
    }

    [Fact]
    public void The_opponents_units_are_revealed_unless_the_first_round_of_a_scripted_fight_has_no_intro()
    {
        var arena = new Arena().Card(1).Blue(1, 0, 0).Red(1, 0, 0);
        var reveal = RevealDuration.Get(arena.Fight.Units, isPvp: false);

        Assert.Equal(2.0666666f, reveal);
        // SkipIntro removes the reveal only in round 0; round 1 has the full duration again.
        var scripted = FightRules.Create(FightMode.Duel, _storage, new() { League = _storage.Leagues[1], Tutorial = new() { SkipIntro = true } });
        Assert.Equal((0f, reveal), (scripted.GetRevealDuration(0, arena.Fight.Units, false), scripted.GetRevealDuration(1, arena.Fight.Units, false)));
    }

    [Fact]
    public void A_bots_name_depends_on_the_mode_and_the_tutorial()
    {
        Add("phrases", """{"1": {"id": 1, "code": "TutorialBotNick", "title": "Teacher"}, "2": {"id": 2, "code": "x", "title": "Ogre"} }""");
        Add("bots", """{"1": {"id": 1, "type": {"choice": "adventure", "name": 2} } }""");
        Add("botSettings", "{}");
        // All calls share this dictionary, so a nick that one bot has taken isn't given to the
        // next one.
        Dictionary<int, List<string>> left = [];
        // Creates new rules on each call, so that each name is read from the tables as they are at
        // that moment.
        string Name(FightMode mode, string nick = "", TutorialPhaseConf? tutorial = null) => FightRules
            .Create(mode, _storage, new() { League = _storage.Leagues[1], Bot = _storage.Bots[1], Tutorial = tutorial })
            .GetBotNick(nick, 1, left, new(1));

        // Without any configured nicks, the bot falls back to a fixed name.
        Assert.Equal("Marauder", Name(FightMode.Duel));
        Add("botSettings", """{"botNicks": "Ann\nBob"}""");
        // Both calls use the same seed and still get different nicks. Sorting keeps the test
        // independent of which one comes first. The co-op call also shows that a tutorial doesn't
        // change the name in that mode.
        Assert.Equal(["Ann", "Bob"], new[] { Name(FightMode.Duel), Name(FightMode.Coop, tutorial: new()) }.Order());
        // A given nick comes before everything else. After that, an adventure uses the phrase that
        // its bot refers to, even in a tutorial, and a duel's tutorial uses the phrase with the
        // code TutorialBotNick.
        Assert.Equal("Given", Name(FightMode.Adventure, "Given", new()));
        Assert.Equal("Ogre", Name(FightMode.Adventure, tutorial: new()));
        Assert.Equal("Teacher", Name(FightMode.Duel, tutorial: new()));
    }

    [Fact]
    public void An_adventure_run_uses_every_bot_and_battlefield_once_before_it_repeats_any()
    {
        Add("adventureDifficulty", """{"1": {"id": 1, "level": 1}, "2": {"id": 2, "level": 2} }""");
        Add("adventureSettings", """{"maxMatches": 5, "incDifficultyAfterMatches": 2, "battlegroundSkins": ["a", "b", "c"]}""");
        Add("leagues", """{"1": {"id": 1, "rating": 100}, "2": {"id": 2, "rating": 200} }""");
        // Only bots 1 and 2 fit the calls below: bot 3 belongs to another league, bot 4 to another
        // difficulty, and bot 5 has no adventure type.
        Add("bots", """
            {"1": {"id": 1, "type": {"choice": "adventure", "league": 1, "difficulty": 2} },
            "2": {"id": 2, "type": {"choice": "adventure", "league": 1, "difficulty": 2} },
            "3": {"id": 3, "type": {"choice": "adventure", "league": 2, "difficulty": 2} },
            "4": {"id": 4, "type": {"choice": "adventure", "league": 1, "difficulty": 1} }, "5": {"id": 5} }
            """);
        var log = new List<string>();
        var run = new AdventureRun(_storage, new(1), new(2), log.Add);

        Assert.Equal([1, 2], new[] { run.GenerateBot(50, 9).Id, run.GenerateBot(50, 9).Id }.Order());
        Assert.Empty(log);
        // Both fitting bots are used up now, so the third call must report this once instead of
        // failing.
        run.GenerateBot(50, 9);
        Assert.Equal(["No Adventure bots."], log);
        var skins = Enumerable.Range(0, 6).Select(_ => run.GetSkinPath()).ToList();
        // Each group of three draws must contain all three skins. A repeat is allowed only across
        // the border between the groups.
        Assert.Equal((3, 3), (skins.Take(3).Distinct().Count(), skins.Skip(3).Distinct().Count()));
        Assert.Equal([2, 4], Enumerable.Range(1, 5).Where(run.GetsHarder));
        // The run stops once 5 matches are finished, so 5 and 6 are missing here. A defeat ends it
        // even after the first match.
        Assert.Equal([1, 2, 3, 4], Enumerable.Range(1, 6).Where(finished => run.GoesOn(FightResultType.Nobody, finished)));
        Assert.False(run.GoesOn(FightResultType.Defeat, 1));
    }

    [Fact]
    public void Mobs_are_placed_on_both_halves_in_cells_that_their_kind_allows()
    {
        var rules = FightRules.Create(FightMode.Duel, _storage, new() { League = _storage.Leagues[1] });
        var field = new Field.FieldGeometry(4, 3);
        for (var seed = 0; seed < 20; seed++)
        {
            // Assert.Fail serves as the log, so any message from the generator fails the test.
            var mobs = new MobsGenerator(_storage, rules, field, new(seed), Assert.Fail).Generate([new(1, 5000), new(2, 50)]);

            // Each half has six cells. Mobs of kind 2 may stand only in the row next to the middle.
            Assert.Equal(mobs.Count, mobs.Select(mob => mob.Coords).Distinct().Count());
            // Two kinds with three mobs each can fill the six cells of a half, which makes 12 the
            // upper limit for both halves.
            Assert.InRange(mobs.Count, 6, 12);
            Assert.All(mobs, mob => Assert.InRange(mob.SpecialCellId, 1, 2));
            Assert.All(mobs.Where(mob => mob.SpecialCellId == 2), mob => Assert.InRange(mob.Coords.Row, 1, 2));
        }
    }

    private void Add(string template, string json) => _storage.AddFileBinary(template, Data.Of(json));
}
