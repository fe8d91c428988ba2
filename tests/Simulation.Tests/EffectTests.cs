/*
 * Runs very small fights and checks what buff effects do to damage, hit points, speed, cooldowns
 * and team. The effects are JSON texts that the arena turns into buffs, which units get from their
 * card's start buffs, from a talent or from another buff. RunTo(n) stops after frame n - 1, and a
 * fight only moves forward, so the checks within a test depend on their order. A second has 60
 * frames, and many tests look at the frames just before and after a change.
 */
using Kesh.Content.Battle;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Tests;

/// <summary>Tests the effects of buffs. In most tests, a unit has the buff from the start.</summary>
public class EffectTests
{
    /// <summary>
    /// Each case has an effect, the unit's level, and the damage that the unit takes. The unit has 100 hit points and a
    /// damage of 10.
    /// </summary>
    [Theory]
    [InlineData("""{"choice": "damageImpact", "value": 10, "levelMod": 0.25}""", 1, 12)]
    [InlineData("""{"choice": "kindedDamageImpact", "damageKind": "Melee", "value": 10, "levelMod": 0.25}""", 1, 12)]
    [InlineData("""{"choice": "damageImpact", "value": 14, "levelMod": 0.25}""", 1, 17)]
    [InlineData("""{"choice": "kindedDamageImpact", "damageKind": "Melee", "value": 14, "levelMod": 0.25}""", 1, 18)]
    [InlineData("""{"choice": "damageImpact", "hpPercent": 0.1, "damagePercent": 0.25}""", 0, 12)]
    [InlineData("""{"choice": "damageImpact", "value": 0}""", 0, 100)]
    [InlineData("""{"choice": "damageAoeImpact", "value": 0, "radius": 1}""", 0, 0)]
    [InlineData("""{"choice": "damageAoeImpact", "value": 14, "levelMod": 0.25, "radius": 1}""", 1, 18)]
    [InlineData("""{"choice": "killImpact"}""", 0, 100)]
    public void Each_kind_of_impact_rounds_its_damage_in_its_own_way(string effect, int level, int taken)
    {
        // The rounding shows at halves. At level 1, 10 × 1.25 = 12.5 and 14 × 1.25 = 17.5. The
        // plain impact cuts these to 12 and 17, while the kinded one rounds to the even neighbour,
        // 12 and 18. Shares add up: 0.1 × 100 hit points + 0.25 × 10 damage = 12.5. A plain impact
        // of 0 takes all hit points, but an area impact of 0 takes none.
        var arena = new Arena().Buff(1, effect).Card(1, """{"startBuffs": [1]}""").Blue(1, 0, 0, level).RunTo(1);

        // Start buffs already act in frame 0, the only frame that has run. A hit for 0 damage is
        // reported too, so each case has exactly one.
        Assert.Equal(taken, Assert.Single(arena.Hits).TakenDamage);
    }

    /// <summary>
    /// Two equal units hit each other. Each case has the effects on both units and the damage that each takes. Without
    /// effects, it would be 10.
    /// </summary>
    [Theory]
    [InlineData("""{"choice": "damageModifier", "modifier": 1.5}""", 15)]
    [InlineData("""{"choice": "damageModifier", "modifier": 1.5}, {"choice": "damageModifier", "modifier": 2}""", 30)]
    [InlineData("""{"choice": "incomeDamageModifier", "modifier": 0.55}""", 5)]
    [InlineData("""{"choice": "incomeKindedDamageModifier", "damageKind": "Bullet", "modifier": 0.5}""", 10)]
    [InlineData("""{"choice": "incomeKindedDamageModifier", "damageKind": "Melee", "modifier": 0.5}""", 5)]
    [InlineData("""{"choice": "disableChannel", "channels": [{"channel": "TakeDamage"}]}""", 0)]
    [InlineData("""{"choice": "paramValuesModifier", "items": [{"paramType": "Damage", "modifier": 0.3}]}""", 13)]
    public void Modifiers_change_the_damage_of_a_blow(string effects, int taken)
    {
        // Damage modifiers multiply, as in 10 × 1.5 × 2 = 30, and 10 × 0.55 = 5.5 is cut to 5. A
        // parameter modifier is a share to add: 10 × (1 + 0.3) = 13. A modifier for bullets leaves
        // these melee blows at 10.
        var arena = new Arena().Buff(1, $"[{effects}]").Card(1, """{"startBuffs": [1]}""").Blue(1, 3, 0).Red(1, 3, 0);
        // The units stand in neighbouring rows and strike without walking. By now each has landed
        // its first blow, and the next one is about a second away.
        arena.RunTo(33);

        Assert.Equal([taken, taken], arena.Hits.Select(hit => hit.TakenDamage));
    }

    [Fact]
    public void Castle_damage_is_rounded_down_after_each_kind_of_modifier()
    {
        // The order matters: 7 × 2 = 14 and then 14 × 1.5 = 21. With the castle modifier first,
        // 10.5 would be cut to 10 and the result would be 20.
        var arena = new Arena()
            .Buff(1, """[{"choice": "damageModifier", "modifier": 2}, {"choice": "castleDamageModifier", "modifier": 1.5}]""")
            .Card(1, """{"startBuffs": [1], "speed": 3, "attackType": {"choice": "melee", "damage": 7}}""")
            .Blue(1, 3, 0)
            .RunTo(300);

        // There is no Red unit, so the first hit is the one on the castle.
        Assert.Equal(21, arena.Hits[0].TakenDamage);
    }

    [Fact]
    public void Hit_points_keep_their_share_of_a_new_maximum()
    {
        // Buff 2 halves the hit points at once. Buff 3 waits 0.25 seconds, which is 15 frames, and
        // adds the higher maximum in frame 14.
        var arena = new Arena()
            .Buff(1, """{"choice": "paramValuesModifier", "items": [{"paramType": "HP", "modifier": 0.3}]}""", """{"choice": "byDuration", "duration": 1}""")
            .Buff(2, """{"choice": "damageImpact", "value": 50}""")
            .Buff(3, """{"choice": "applyBuffsAfterTime", "delay": 0.25, "buffs": [1]}""")
            .Card(1, """{"startBuffs": [2, 3]}""")
            .Blue(1, 0, 0);

        Assert.Equal((50, 100), Values(arena.RunTo(14)));
        // Half of 100 becomes half of 100 × 1.3 = 130, so the unit gains 15 hit points together
        // with the maximum.
        Assert.Equal((65, 130), Values(arena.RunTo(15)));
        Assert.Equal((65, 130), Values(arena.RunTo(14 + 59)));
        // The buff ends in frame 73, 60 frames after it was counted in, and the unit is back at
        // half of 100.
        Assert.Equal((50, 100), Values(arena.RunTo(14 + 60)));

        static (int, int) Values(Arena arena) => (arena.Unit(1).Hp, arena.Unit(1).FullHp);
    }

    /// <summary>
    /// The card's speed is 1 and the unit has level 2. Modifiers multiply, 1 × 0.5 × 2 = 1, but a
    /// replacer overrides them, so 1.5 is not doubled. The level adds to the modifier: 1 + 2 × 0.5
    /// = 2.
    /// </summary>
    [Theory]
    [InlineData("""{"choice": "speedModifier", "modifier": 0.5}, {"choice": "speedModifier", "modifier": 2}""", 1f)]
    [InlineData("""{"choice": "speedReplacer", "absoluteValue": 1.5}, {"choice": "speedModifier", "modifier": 2}""", 1.5f)]
    [InlineData("""{"choice": "speedReplacer", "absoluteValue": 1.5}, {"choice": "speedReplacer", "absoluteValue": 3}""", 3f)]
    [InlineData("""{"choice": "speedModifier", "modifier": 1, "levelMod": 0.5}""", 2f)]
    public void Speed_is_multiplied_and_then_replaced(string effects, float speed) =>
        Assert.Equal(speed, Start($"[{effects}]", 2).RunTo(2).Unit(1).Speed);

    /// <summary>
    /// The expected frames are one less than the seconds times 60, so 0.5 gives 29. A negative
    /// cooldown is passed over: with -1 and 2 the result is 119, and with two negative values the
    /// card's own cooldown of 1 second gives 59.
    /// </summary>
    [Theory]
    [InlineData(0.5f, 0.8f, 29)]
    [InlineData(0.8f, 0.5f, 29)]
    [InlineData(-1f, 2f, 119)]
    [InlineData(-1f, -1f, 59)]
    public void The_shortest_attack_cooldown_counts(float first, float second, int frames)
    {
        var arena = Start($$"""
            [{"choice": "setAttackSpeed", "attackCooldown": {{first}} }, {"choice": "setAttackSpeed", "attackCooldown": {{second}} }]
            """).RunTo(1);

        Assert.Equal(frames, Numbers.LogicFrames.FromSeconds(arena.Unit(1).CalculateAttackCooldown()));
    }

    [Fact]
    public void Walking_builds_up_to_a_run_that_a_hit_ends()
    {
        var arena = new Arena()
            .Buff(1, """{"choice": "runOnMoving", "accelerateDuration": 1, "modifier": 2}""")
            .Card(1, """{"startBuffs": [1]}""").Card(2, """{"hp": 1000, "attackType": {"choice": "none"}}""")
            .Blue(1, 0, 0).Red(2, 0, 0);
        // Asking for a unit builds the fight, so cards, buffs and units have to be complete before
        // this line.
        var unit = arena.Unit(1);

        // Halfway through the second of acceleration, the speed is halfway between 1 and 2. It
        // grows by about 0.017 in each frame, so the tolerance of 0.02 allows for one frame more
        // or less.
        arena.RunTo(2 + 31);
        Assert.Equal(1.5f, unit.Speed, 0.02f);
        arena.RunTo(2 + 65);
        Assert.Equal((2f, true), (unit.Speed, unit.IsRunning));
        // Single steps stop the fight right after the frame of the first blow. The loop needs an
        // enemy that the unit can reach, because only a hit ends it.
        while (arena.Hits.Count == 0)
        {
            arena.RunTo(arena.Fight.Frame + 1);
        }

        // The end of the run is checked one frame after the blow.
        arena.RunTo(arena.Fight.Frame + 1);
        Assert.Equal((1f, false), (unit.Speed, unit.IsRunning));
    }

    /// <summary>
    /// The unit runs towards its enemy. Its first blow causes additional damage. Then it stands still, so the next
    /// blows are ordinary ones.
    /// </summary>
    [Fact]
    public void Only_the_first_blow_of_a_charge_counts_as_a_blow_on_the_run()
    {
        // The enemy neither moves nor strikes, so the hits come from the runner alone. Buff 2 ends
        // on activation and thus does its 20 damage once for each use of the talent.
        var arena = new Arena()
            .Buff(1, """{"choice": "runOnMoving", "accelerateDuration": 0.5, "modifier": 2}""")
            .Buff(2, """{"choice": "damageImpact", "value": 20}""", """{"choice": "onActivation"}""")
            .Talent(1, """{"conf": {"trigger": {"choice": "damageEnemyOnRun"}, "targetFilter": {"choice": "Interactor"}, "targetBuffs": [2]} }""")
            .Card(1, """{"startBuffs": [1], "talents": [1]}""").Card(2, """{"hp": 1000, "attackType": {"choice": "none"}, "speed": 0}""")
            .Blue(1, 0, 0).Red(2, 0, 0)
            .RunTo(600);

        // The blow is reported before the damage of the talent it triggers. Another 20 here would
        // mean that a blow from standing had counted as a charge.
        Assert.Equal([10, 20, 10, 10], arena.Hits.Take(4).Select(hit => hit.TakenDamage));
    }

    [Fact]
    public void A_huge_heal_and_a_hit_turned_into_healing_stop_at_the_maximum()
    {
        // The heal value is the largest int, so adding it to the 50 hit points left would overflow
        // without a limit. For unit 2, the modifier turns a blow of 10 into 10 × -3 = -30, a heal
        // for a unit that is already at its maximum.
        var arena = new Arena()
            .Buff(1, """{"choice": "damageImpact", "value": 50}""")
            .Buff(2, """{"choice": "healImpact", "value": 2147483647, "percentValue": 1}""")
            .Buff(3, """{"choice": "incomeDamageModifier", "modifier": -3}""")
            .Card(1, """{"startBuffs": [1, 2]}""").Card(2, """{"startBuffs": [3]}""").Card(3)
            .Blue(1, 0, 0).Blue(2, 3, 1).Red(3, 3, 1)
            .RunTo(60);

        Assert.Equal((100, 100), (arena.Unit(1).Hp, arena.Unit(2).Hp));
        // The report keeps the full -30, although the unit had no room for any of it.
        Assert.Equal(-30, arena.Hits.Single(hit => hit.Receiver!.UniqId == 2).TakenDamage);
    }

    /// <summary>
    /// While the unit has more than half of its hit points, it gets a buff, which soon ends by itself. When the unit
    /// later has fewer hit points, the buff must not be removed once more.
    /// </summary>
    [Fact]
    public void A_buff_that_ended_long_ago_is_not_removed_again()
    {
        // Buff 2 ends after about 6 frames. After about 30 frames, buff 5 takes 60 hit points, and
        // the unit drops into the lower range, which has no buffs. Leaving the upper range is the
        // moment when buff 2 could be removed a second time.
        var arena = new Arena()
            .Buff(1, """{"choice": "applyBuffsOnHealth", "items": [{"minHpPercent": 0.5, "buffs": [2]}, {"minHpPercent": 0}]}""")
            .Buff(2, """{"choice": "ghostly"}""", """{"choice": "byDuration", "duration": 0.1}""")
            .Buff(4, """{"choice": "applyBuffsAfterTime", "delay": 0.5, "buffs": [5]}""")
            .Buff(5, """{"choice": "damageImpact", "value": 60}""")
            .Card(1, """{"startBuffs": [1, 4]}""").Blue(1, 0, 0)
            .RunTo(60);

        Assert.Equal(40, arena.Unit(1).Hp);
        Assert.Single(arena.Removed, buff => buff.Card.Id == 2);
    }

    [Fact]
    public void A_unit_is_resurrected_once_and_others_react_to_both_deaths()
    {
        // The enemy's first blow of 10 kills the unit, which returns with half of its 10 hit
        // points. The next blow kills it for good. Each death triggers the talent, which deals 30
        // damage to the enemy.
        var arena = new Arena()
            .Buff(1, """{"choice": "resurrectOnDeath", "hpPercent": 0.5}""")
            .Buff(2, """{"choice": "damageImpact", "value": 30}""")
            .Talent(1, """
                {"conf": {"trigger": {"choice": "onDeath"}, "targetPredicates": [{"conditions": [{"condition": {"choice": "Relative", "Value": "Enemy"} }]}],
                "targetBuffs": [2]} }
                """)
            .Card(1, """{"hp": 10, "startBuffs": [1], "talents": [1]}""").Card(2, """{"hp": 1000}""")
            .Blue(1, 3, 0).Red(2, 3, 0);

        arena.RunTo(33);
        Assert.Equal((5, BattleUnitStatesE.Spawn), (arena.Unit(1).Hp, arena.Unit(1).State));
        arena.RunTo(200);
        // The list is searched directly because Unit would throw for a unit that is gone.
        Assert.DoesNotContain(arena.Fight.Units, unit => unit.UniqId == 1);
        // The original damage of 30 tells the talent's hits from ordinary blows of 10, and two of
        // them stand for two deaths.
        Assert.Equal(2, arena.Hits.Count(hit => hit.OriginalDamage == 30));
    }

    [Fact]
    public void Reflected_damage_depends_on_the_damage_dealt_and_is_not_reflected_again()
    {
        // The blow of 10 is reflected as 10 × 0.5 + 3 = 8, although the armour lets unit 1 take 0.
        // Both units also reflect damage of the kind Talent in full, so a reflection that was
        // answered would show up as a further hit.
        const string Reflect = """{"choice": "damageReflect", "damageKind": "Melee", "percentValue": 0.5, "value": 3}""";
        const string Again = """{"choice": "damageReflect", "damageKind": "Talent", "percentValue": 1, "value": 0}""";
        const string Armour = """{"choice": "incomeDamageModifier", "modifier": 0}""";
        var arena = new Arena()
            .Buff(1, $"[{Reflect}, {Again}, {Armour}]").Buff(2, Again)
            .Card(1, """{"startBuffs": [1], "attackType": {"choice": "none"}}""").Card(2, """{"startBuffs": [2]}""")
            .Blue(1, 3, 0).Red(2, 3, 0)
            .RunTo(33);

        Assert.Equal([(1, 0), (2, 8)], arena.Hits.Select(hit => (hit.Receiver!.UniqId, hit.TakenDamage)));
    }

    [Fact]
    public void Each_range_of_health_has_its_own_buffs()
    {
        // Buff 5 takes the unit from 100 to 40 hit points, across the limit of 50 percent between
        // buff 2 and buff 3.
        var arena = new Arena()
            .Buff(1, """{"choice": "applyBuffsOnHealth", "items": [{"minHpPercent": 0.5, "buffs": [2]}, {"minHpPercent": 0, "buffs": [3]}]}""")
            .Buff(2, """{"choice": "ghostly"}""").Buff(3, """{"choice": "ghostly"}""")
            .Buff(4, """{"choice": "applyBuffsAfterTime", "delay": 0.3, "buffs": [5]}""")
            .Buff(5, """{"choice": "damageImpact", "value": 60}""")
            .Card(1, """{"startBuffs": [1, 4]}""").Blue(1, 0, 0);

        // Buffs are listed in the order in which they were added. Buff 2 comes last because buff 1
        // adds it only after both start buffs are there.
        Assert.Equal([1, 4, 2], Buffs(arena.RunTo(1)));
        // Buff 4 has done its work and is gone, but the unit still holds the buff of the upper
        // range. The exchange shows one frame later.
        Assert.Equal([1, 2], Buffs(arena.RunTo(20)));
        Assert.Equal([1, 3], Buffs(arena.RunTo(21)));

        static IEnumerable<int> Buffs(Arena arena) => arena.Unit(1).BuffHolder.Buffs.Select(buff => buff.Card.Id);
    }

    [Fact]
    public void A_golem_is_frozen_while_it_is_alone_in_its_column()
    {
        // The length of the "wake" animation sets how long the golem takes to wake up. Animations
        // are read when the fight is built, so they must be set before the first use of a unit or
        // frame.
        var arena = new Arena { Animations = """{"unit": {"wake": 0.5, "atack": 0.8}}""" }
            .Buff(1, """{"choice": "robogolem", "accompaneAnimation": "wake"}""")
            .Buff(2, """{"choice": "teleportImpact", "selectType": {"choice": "Absolute", "cells": [{"row": 2, "col": 0}]}, "instantly": true}""")
            .Buff(3, """{"choice": "applyBuffsAfterTime", "delay": 0.3, "buffs": [2]}""")
            .Card(1, """{"startBuffs": [1]}""").Card(2, """{"startBuffs": [3]}""")
            .Blue(1, 0, 0).Blue(2, 0, 3);
        var golem = arena.Unit(1);

        // The other unit is teleported to the golem's column in frame 18, and the golem notices it in frame 20. The
        // golem takes 29 more frames to wake up.
        arena.RunTo(49);
        Assert.False(golem.IsChannelAllow(BattleUnitChannelsE.Walk));
        Assert.Equal(0f, golem.LogicPosition.Y);
        arena.RunTo(52);
        Assert.True(golem.IsChannelAllow(BattleUnitChannelsE.Walk));
        Assert.True(golem.LogicPosition.Y > 0f);
        // The arena gets a report only when the state changes: alone from frame 0, and in company
        // from frame 20.
        Assert.Equal([(0, true), (20, false)], arena.Alone);
    }

    [Fact]
    public void A_second_charm_does_not_turn_a_charmed_unit_back()
    {
        var charm = """{"choice": "charm"}""";
        // The second charm starts during the first and is shorter. Both talents wait 9 seconds
        // before a repeat, so each is used once in this test. Their predicate is inverted and
        // accepts any unit but the caster, which leaves unit 1.
        var arena = new Arena()
            .Buff(1, charm, """{"choice": "byDuration", "duration": 1, "withBattleCry": true}""")
            .Buff(2, charm, """{"choice": "byDuration", "duration": 0.5, "withBattleCry": true}""")
            .Talent(1, Cast(1, 0.1f)).Talent(2, Cast(2, 0.5f))
            .Card(1).Card(2, """{"talents": [1, 2]}""")
            .Blue(1, 0, 0).Red(2, 0, 4);
        var unit = arena.Unit(1);

        // RunTo is evaluated as the argument, so Side reads the unit after the fight has moved on.
        // A Blue unit heads for row 7 in direction 1, a Red one for row 0 in direction -1.
        Assert.Equal((Team.Blue, 1f, 7), Side(arena.RunTo(8)));
        Assert.Equal((Team.Red, -1f, 0), Side(arena.RunTo(12)));
        // Both charms have been cast by now. If each one simply swapped the team, the unit would
        // be Blue again.
        Assert.Equal((Team.Red, -1f, 0), Side(arena.RunTo(60)));
        Assert.Equal((Team.Blue, 1f, 7), Side(arena.RunTo(75)));
        Assert.False(unit.IsCharmed);

        static string Cast(int buff, float delay) => $$"""
            {"conf": {"trigger": {"choice": "byCooldown", "firstDelay": {{delay}}, "delay": 9}, "targetBuffs": [{{buff}}],
            "targetPredicates": [{"conditions": [{"condition": {"choice": "Relative", "Value": "Self"}, "invert": true}]}] } }
            """;

        (Team, float, int) Side(Arena _) => (unit.Team, unit.LogicDirection.Y, unit.LogicTargetCoords.Row);
    }

    /// <summary>
    /// Only sets up the fight: the caller has to run it. The level counts from 0, so a level
    /// modifier has no effect by default.
    /// </summary>
    private static Arena Start(string effects, int level = 0) =>
        new Arena().Buff(1, effects).Card(1, """{"startBuffs": [1]}""").Blue(1, 0, 0, level);
}
