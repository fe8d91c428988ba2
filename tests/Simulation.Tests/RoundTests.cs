namespace Kesh.Simulation.Tests;

/// <summary>Tests how a round's fight begins and ends, and what the next round takes from it.</summary>
public class RoundTests
{
    [Fact]
    public void A_waiting_fight_stops_at_once_and_catches_up_later()
    {
        var fight = default(FightSim)!;
        var arena = new Arena().Card(1).Blue(1, 3, 0).Red(1, 3, 0);
        arena.OnHit = _ => fight.IsWaiting = true;
        fight = arena.Fight;

        fight.RunTo(2f);
        Assert.Equal(33, fight.Frame);
        Assert.False(fight.Step());
        arena.OnHit = null;
        fight.IsWaiting = false;
        fight.RunTo(2f);
        Assert.Equal(120, fight.Frame);
    }

    [Fact]
    public void No_frame_follows_the_end_of_a_round()
    {
        var arena = new Arena().Card(1, """{"speed": 0}""").Blue(1, 0, 0).RunTo(10);
        arena.Fight.Finish();

        Assert.True(arena.Fight.IsOver);
        Assert.False(arena.Fight.Step());
        arena.Fight.RunTo(10f);
        Assert.Equal(10, arena.Fight.Frame);
    }

    /// <summary>
    /// In this game, mob 1 has died, mob 2 is hurt and mob 3 is unharmed. But the master reports that mob 1 is only
    /// hurt, and that mob 2 has died. The master's report counts.
    /// </summary>
    [Fact]
    public void At_the_end_of_a_round_mobs_take_the_state_that_the_master_reports()
    {
        var arena = new Arena()
            .Buff(1, """{"choice": "killImpact"}""").Buff(2, """{"choice": "damageImpact", "value": 30}""")
            .Buff(3, """{"choice": "ghostly"}""")
            .Talent(1, """{"conf": {"trigger": {"choice": "byCooldown", "firstDelay": 5, "delay": 5}, "targetBuffs": [3]} }""")
            .Card(1, """{"startBuffs": [1], "subunitsNumber": 3, "talents": [1]}""").Card(2, """{"startBuffs": [2]}""").Card(3)
            .Mob(1, 4, 0).Mob(2, 4, 1).Mob(3, 4, 2)
            .RunTo(60);
        var fight = arena.Fight;
        fight.Finish();
        Assert.Equal([2, 3], fight.GetMobs().Select(mob => mob.UniqId));

        fight.SyncMobs([(3, 100), (1, 40), (99, 5)]);

        var mobs = fight.GetMobs().ToList();
        Assert.Equal([(1, 40), (3, 100)], mobs.Select(mob => (mob.UniqId, mob.Condition!.Hp)));
        Assert.Equal((1, 5f), (mobs[0].Condition!.AliveSubunits, mobs[0].Condition!.Cooldowns[0].Timer));
        Assert.Equal(mobs.Select(mob => mob.UniqId), fight.Units.Select(unit => unit.UniqId).Order());
        Assert.Equal(["#mob# Remove dead mob 002", "#mob# Restore dead mob 001"], arena.Log);

        var next = new FightSim(arena.Input with { Mobs = mobs, LastSpawnedUnitId = fight.LastSpawnedUnitId });
        Assert.Equal([40, 100], next.Units.Select(unit => unit.Hp));
    }

    /// <summary>
    /// A squad has one valid unit at row 0 and column 0, and gets a second one. Each case has the second unit's card,
    /// cell and level, and the number of units that remain.
    /// </summary>
    [Theory]
    [InlineData(1, 0, 1, 99, 2)]
    [InlineData(1, 0, 1, -1, 1)]
    [InlineData(1, 0, 0, 0, 1)]
    [InlineData(1, 4, 0, 0, 1)]
    [InlineData(7, 0, 1, 0, 1)]
    public void Units_that_the_rules_do_not_allow_are_left_out_of_a_squad(int card, int row, int col, int level, int left)
    {
        var arena = new Arena().Card(1).Blue(1, 0, 0).Blue(card, row, col, level);

        Assert.Equal(left, arena.Fight.Units.Count);
        Assert.Equal(2 - left, arena.Log.Count);
    }

    [Fact]
    public void Thousands_of_surplus_units_are_left_out_with_a_single_log_line()
    {
        var arena = new Arena().Card(1);
        for (var i = 0; i < 20_000; i++)
        {
            arena.Blue(1, i / 5 % 4, i % 5);
        }

        Assert.Equal(20, arena.Fight.Units.Count);
        Assert.Equal("19980 units left out: there are only 20 cells", Assert.Single(arena.Log));
    }
}
