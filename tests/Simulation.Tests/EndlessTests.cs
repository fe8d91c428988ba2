using Kesh.Simulation.Buffs;

namespace Kesh.Simulation.Tests;

/// <summary>
/// Tests buffs and units that would create each other forever. The fight must stop them, but it must allow a unit to
/// have many separate buffs.
/// </summary>
public class EndlessTests
{
    private const string Once = """{"choice": "onActivation"}""";

    [Fact]
    public void Healing_that_triggers_more_healing_comes_to_an_end()
    {
        var arena = new Arena()
            .Buff(1, """{"choice": "healImpact", "value": 1}""", Once)
            .Talent(1, """{"conf": {"trigger": {"choice": "onHeal"}, "targetBuffs": [1]} }""")
            .Card(1, """{"talents": [1], "startBuffs": [1]}""");
        for (var i = 0; i < 12; i++)
        {
            arena.Blue(1, i / 5, i % 5);
        }

        arena.RunTo(1);
        Assert.InRange(arena.Added.Count, 100, 12 * (BuffChain.MaxLiving + 1));
        arena.RunTo(BuffChain.MaxDepth + 2);
        arena.Added.Clear();
        arena.RunTo(60);

        Assert.Empty(arena.Added);
        Assert.All(arena.Fight.Units, unit => Assert.Empty(unit.BuffHolder.Buffs));
        Assert.Contains("comes without end", Assert.Single(arena.Log));
    }

    /// <summary>When one of these buffs ends, a talent gives the same buff to all units again.</summary>
    [Fact]
    public void Buffs_that_return_whenever_they_end_come_to_an_end()
    {
        var arena = new Arena()
            .Buff(1, """{"choice": "ghostly"}""", Once)
            .Talent(1, """{"conf": {"trigger": {"choice": "onBuffGroupRemoved", "group": 1}, "targetBuffs": [1]} }""")
            .Card(1, """{"talents": [1], "startBuffs": [1]}""").Blue(1, 0, 0).Blue(1, 0, 1).Red(1, 0, 2)
            .RunTo(3 * BuffChain.MaxDepth);
        arena.Added.Clear();

        Assert.Empty(arena.RunTo(100).Added);
        Assert.Single(arena.Log);
    }

    /// <summary>
    /// Each buff gives the unit two new ones after a while. No single frame creates too many buffs, but their number
    /// would double again and again.
    /// </summary>
    [Fact]
    public void Buffs_that_keep_doubling_after_a_delay_stay_few()
    {
        var arena = new Arena()
            .Buff(1, """[{"choice": "applyBuffsAfterTime", "delay": 0.1, "buffs": [1, 1]}, {"choice": "ghostly"}]""")
            .Card(1, """{"startBuffs": [1]}""").Blue(1, 0, 0)
            .RunTo(300);

        Assert.Equal(BuffChain.MaxLiving + 1, arena.Unit(1).BuffHolder.Buffs.Count);
        Assert.Single(arena.Log);
    }

    [Fact]
    public void A_unit_may_have_any_number_of_separate_buffs_and_a_buff_may_renew_itself()
    {
        var arena = new Arena()
            .Buff(1, """{"choice": "ghostly"}""")
            .Buff(2, """[{"choice": "applyBuffsOnDeactivate", "buffs": [2]}]""", """{"choice": "byDuration", "duration": 0.05}""")
            .Card(1, """{"startBuffs": [2]}""").Blue(1, 0, 0);
        var unit = arena.Unit(1);
        for (var i = 0; i < 300; i++)
        {
            arena.State.Talents.ApplyBuffs([1], null, unit, unit);
        }

        arena.RunTo(600);

        Assert.Equal(300, unit.BuffHolder.Buffs.Count(buff => buff.Card.Id == 1));
        Assert.InRange(arena.Added.Count(buff => buff.Card.Id == 2), 100, 200);
        Assert.Empty(arena.Log);
    }

    [Fact]
    public void Units_that_each_spawn_two_of_their_kind_stay_within_a_limit()
    {
        const string Spawn = """{"choice": "spawnUnitsImpact", "card": 1, "onMeIfAbroad": true}""";
        var arena = new Arena()
            .Buff(1, $"[{Spawn}, {Spawn}]", Once)
            .Card(1, """{"startBuffs": [1]}""").Blue(1, 0, 0)
            .RunTo(60);

        Assert.Equal(201, arena.Fight.Units.Count);
        Assert.Equal(200, arena.Fight.LastSpawnedUnitId);
        Assert.Single(arena.Log);
    }

    /// <summary>
    /// Each unit creates another one and dies at once. There is never more than one living unit, but this would go on
    /// forever.
    /// </summary>
    [Fact]
    public void Units_that_spawn_their_like_and_die_at_once_come_to_an_end()
    {
        var arena = new Arena()
            .Buff(1, """{"choice": "spawnUnitsImpact", "card": 1, "onMeIfAbroad": true}""", Once)
            .Buff(2, """{"choice": "killImpact"}""", Once)
            .Card(1, """{"startBuffs": [1, 2]}""").Blue(1, 0, 0)
            .RunTo(100);

        Assert.Empty(arena.Fight.Units);
        Assert.Equal(16, arena.Fight.LastSpawnedUnitId);
    }
}
