/*
 * Runs small battles in an Arena, whose buffs, talents and cards are given as JSON, and checks
 * what the talents did. The tests of triggers run to a frame and read arena.Added, where buff 1
 * shows that a talent has fired. The tests of filters and predicates go through Choose, which runs
 * one frame and then asks arena.State.Targets directly. Units get the ids 1, 2, 3 and so on in the
 * order in which they are placed, so a change of that order changes the expected numbers.
 */
using Kesh.Simulation.Buffs;
using TriggersE = Kesh.Content.Battle.Talents.CardTalents.ConfStruct.TriggersE;

namespace Kesh.Simulation.Tests;

/// <summary>Tests when units use their talents, and which targets they choose.</summary>
public class TalentTests
{
    /// <summary>
    /// Effect of the marker buff. The tests check only whether, when and on whom the buff is added,
    /// not what it does.
    /// </summary>
    private const string Mark = """{"choice": "ghostly"}""";

    /// <summary>
    /// Each case has a trigger, the duration of the cast and the delay of its effect in seconds, and the frames in
    /// which the unit gets the talent's buff.
    /// </summary>
    [Theory]
    [InlineData("""{"choice": "battleCry"}""", 0f, 0f, new[] { 3 })]
    [InlineData("""{"choice": "battleCry"}""", 1f, 0.5f, new[] { 32 })]
    [InlineData("""{"choice": "fightStart"}""", 0f, 0f, new[] { 3 })]
    [InlineData("""{"choice": "byCooldown", "firstDelay": 0, "delay": 1, "activationsLimit": 1}""", 0f, 0f, new[] { 3 })]
    [InlineData("""{"choice": "byCooldown", "firstDelay": 0.5, "delay": 0.5}""", 0f, 0f, new[] { 32, 62, 92, 122 })]
    [InlineData("""{"choice": "startMoving"}""", 0f, 0f, new int[0])]
    [InlineData("""{"choice": "onTick", "multipleFrame": 50}""", 0f, 0f, new[] { 50, 100 })]
    [InlineData("""{"choice": "onDamageEnemy"}""", 0f, 0f, new[] { 32, 92 })]
    [InlineData("""{"choice": "onDamageEnemy", "attackNumber": 2, "loop": true}""", 0f, 0f, new[] { 92 })]
    [InlineData("""{"choice": "onDamage"}""", 0f, 0f, new[] { 32, 92 })]
    [InlineData("""{"choice": "preAttackImpact"}""", 0f, 0f, new[] { 31, 91 })]
    [InlineData("""{"choice": "onCollision", "radius": 1.5}""", 0f, 0f, new[] { 3 })]
    [InlineData("""{"choice": "columnAlone"}""", 0f, 0f, new[] { 0 })]
    [InlineData("""{"choice": "onStateChanged", "inStates": [{"state": "Any"}]}""", 0f, 0f, new int[0])]
    public void Each_trigger_fires_in_the_right_frames(string trigger, float duration, float delay, int[] frames)
    {
        // The predicate Self keeps the talent to its caster, so one firing adds one buff; without
        // it, both units would get one. Half a second is 30 frames: the cooldown of 0.5 fires in
        // 32, 62, 92 and 122, and a run to 123 just includes the last.
        var arena = new Arena()
            .Buff(1, Mark, """{"choice": "onActivation"}""")
            .Talent(1, $$"""
                {"castDuration": {{duration}}, "castApplyDelay": {{delay}}, "conf": {"trigger": {{trigger}}, "targetBuffs": [1],
                "targetPredicates": [{{Is("Self")}}] } }
                """)
            .Card(1, """{"hp": 1000, "talents": [1]}""").Card(2, """{"hp": 1000}""")
            .Blue(1, 3, 0).Red(2, 3, 0)
            .RunTo(123);

        // Compares the whole sequence, so an extra firing fails too. Hits land in frames 32 and
        // 92; with attackNumber 2, only the second one counts, which leaves 92.
        Assert.Equal(frames, arena.Added.Select(buff => buff.StartFrame));
    }

    /// <summary>
    /// If a bullet kills the target, the shooter drops this target before its talent can react. The talent's
    /// description therefore says that a melee ally must kill it.
    /// </summary>
    [Theory]
    [InlineData(3, false)]
    [InlineData(4, true)]
    public void A_shooter_reacts_to_its_targets_death_only_if_a_melee_unit_kills_it(int companion, bool answers)
    {
        // The target has 200 hp, so bullets of 10 need 20 hits and a long run, while the melee
        // companion's 1000 damage kills in one blow. Only card 2 has the talent.
        var arena = new Arena()
            .Buff(1, Mark, """{"choice": "onActivation"}""")
            .Talent(1, """{"conf": {"trigger": {"choice": "onDeathAttackTarget"}, "targetBuffs": [1]} }""")
            .Bullet(1, """{"speed": 9}""")
            .Card(2, """{"attackType": {"choice": "bullet", "damage": 10, "cardBullet": 1}, "attackDistance": 9, "speed": 0, "talents": [1]}""")
            .Card(3, """{"attackType": {"choice": "bullet", "damage": 10, "cardBullet": 1}, "attackDistance": 9, "speed": 0}""")
            .Card(4, """{"attackType": {"choice": "melee", "damage": 1000} }""")
            .Card(9, """{"hp": 200}""")
            .Blue(2, 2, 0).Blue(companion, 3, 0).Red(9, 3, 0)
            .RunTo(2000);

        Assert.Equal(answers, arena.Added.Any(static buff => buff.Card.Id == 1));
    }

    /// <summary>
    /// The card's number picks the setup that causes the event. For example, card 1 is weak enough
    /// to die, card 3 starts with a healing buff, and card 4 with a buff that ends after 0.1
    /// seconds. A new trigger needs a card that brings about its event within 200 frames.
    /// </summary>
    [Theory]
    [InlineData("""{"choice": "onDeath"}""", 1)]
    [InlineData("""{"choice": "onDeathAttackTarget"}""", 2)]
    [InlineData("""{"choice": "onHeal"}""", 3)]
    [InlineData("""{"choice": "onBuffGroupRemoved", "group": 5}""", 4)]
    [InlineData("""{"choice": "onSubunitDeath", "data": [{"count": 3}]}""", 5)]
    [InlineData("""{"choice": "onCastleDamaged", "EnemyCastle": true}""", 6)]
    [InlineData("""{"choice": "damageEnemyOnRun"}""", 7)]
    public void Each_trigger_reacts_to_its_event(string trigger, int card)
    {
        var arena = new Arena()
            .Buff(1, Mark, """{"choice": "onActivation"}""")
            .Buff(3, """{"choice": "healImpact", "value": 1}""")
            .Buff(5, Mark, """{"choice": "byDuration", "duration": 0.1}""")
            .Buff(7, """{"choice": "speedModifier", "modifier": 1, "running": true}""")
            .Talent(1, $$"""{"conf": {"trigger": {{trigger}}, "targetBuffs": [1]} }""")
            .Card(1, """{"hp": 10, "talents": [1]}""")
            .Card(2, """{"talents": [1]}""")
            .Card(3, """{"talents": [1], "startBuffs": [3]}""")
            .Card(4, """{"talents": [1], "startBuffs": [5]}""")
            .Card(5, """{"talents": [1], "subunitsNumber": 3, "hp": 30}""")
            .Card(6, """{"talents": [1], "speed": 9}""")
            .Card(7, """{"talents": [1], "startBuffs": [7]}""")
            .Card(9, """{"hp": 10}""")
            .Blue(card, 3, 0).Red(9, 3, 0)
            .RunTo(200);

        // Checks the id, because the start buffs 3, 5 and 7 are buffs too and wouldn't prove that
        // the talent has fired.
        Assert.Contains(arena.Added, buff => buff.Card.Id == 1);
    }

    /// <summary>
    /// The group with priority 5 goes before the one with priority 2, whatever the order of the
    /// units. Units 2 and 3 belong to group 1, and unit 1 to group 2.
    /// </summary>
    [Fact]
    public void Battle_cries_follow_each_other_by_priority()
    {
        var arena = new Arena()
            .Buff(1, Mark)
            .Record("battleCryPriority", 1, "{}", """{"priority": 5}""")
            .Record("battleCryPriority", 2, "{}", """{"priority": 2}""")
            .Talent(1, Cry(1, 0.5f)).Talent(2, Cry(1, 0f)).Talent(3, Cry(2, 0f))
            .Card(1, """{"talents": [3]}""").Card(2, """{"talents": [1]}""").Card(3, """{"talents": [2]}""")
            .Blue(1, 0, 0).Blue(2, 0, 1).Blue(3, 0, 2)
            .RunTo(40);

        // Unit 3 casts without delay in frame 3, and unit 2 of the same group after half a second
        // in frame 32. Only then does unit 1 follow, although it was placed first.
        Assert.Equal([(3, 3), (2, 32), (1, 35)], arena.Added.Select(buff => (buff.Target.UniqId, buff.StartFrame)));
        // The frames are the same for all units: even unit 3, whose own cry came in frame 3,
        // starts to fight only in frame 38.
        Assert.All(arena.Fight.Units, unit => Assert.Equal((35, 38), (unit.LastBattleCryFrame, unit.StartFightFrame)));

        static string Cry(int group, float delay) => $$"""
            {"castDuration": {{delay}}, "castApplyDelay": {{delay}}, "conf": {"trigger": {"choice": "battleCry",
            "priorityGroup": {{group}} }, "targetBuffs": [1], "targetPredicates": [{{Is("Self")}}] } }
            """;
    }

    /// <summary>
    /// The caster is in row 2 and column 2. Blue's units 2, 3 and 4 are beside, behind and ahead of it. Red's units 5
    /// and 6 are far ahead.
    /// </summary>
    [Theory]
    [InlineData("""{}""", new[] { 1, 2, 3, 4, 5, 6 })]
    [InlineData("""{"targetFilter": {"choice": "Columns", "cols": [0]}}""", new[] { 1, 3, 4, 5 })]
    [InlineData("""{"targetFilter": {"choice": "Columns", "cols": [0], "forward": true}}""", new[] { 1, 4, 5 })]
    [InlineData("""{"targetFilter": {"choice": "Rows", "rows": [0, 1]}}""", new[] { 1, 2, 4 })]
    [InlineData("""{"targetFilter": {"choice": "Cells", "cells": [{"row": 3, "col": 2}, {"row": 0, "col": 0}]}}""", new[] { 4 })]
    [InlineData("""{"targetFilter": {"choice": "RelativeCells", "cells": [{"row": -1, "col": 0}]}}""", new[] { 3 })]
    [InlineData("""{"targetFilter": {"choice": "RelativeCells", "cells": [{"row": 0, "col": 0}], "mirror": true}}""", new[] { 5 })]
    [InlineData("""{"targetFilter": {"choice": "Near", "distance": 1}}""", new[] { 1, 2, 3, 4 })]
    [InlineData("""{"targetFilter": {"choice": "Far", "distance": 1.1}}""", new[] { 5, 6 })]
    [InlineData("""{"targetFilter": {"choice": "NearColumn", "distance": 1}}""", new[] { 1, 3, 4 })]
    [InlineData("""{"targetFilter": {"choice": "FarColumn", "distance": 1}}""", new[] { 3, 4, 5 })]
    [InlineData("""{"targetFilter": {"choice": "Attack"}}""", new[] { 5 })]
    [InlineData("""{"targetCount": 2, "targetSort": {"choice": "Near"}}""", new[] { 6, 5 })]
    [InlineData("""{"targetCount": 2, "targetSort": {"choice": "Far"}}""", new[] { 1, 2 })]
    [InlineData("""{"targetCount": 2, "targetSort": {"choice": "Distance", "ascending": true}}""", new[] { 1, 2 })]
    [InlineData("""{"targetCount": 2, "targetSort": {"choice": "Hp", "ascending": true}}""", new[] { 6, 5 })]
    [InlineData("""{"targetCount": 1, "targetSort": {"choice": "CardType", "priority": [{"value": "Building"}], "ascending": true}}""", new[] { 5 })]
    [InlineData("""{"targetCount": 6, "targetSort": {"choice": "Near"}}""", new[] { 1, 2, 3, 4, 5, 6 })]
    [InlineData("""{"minTargetCount": 7}""", new int[0])]
    [InlineData(
        """{"targetFilters": [{"filter": {"choice": "Rows", "rows": [0]}, "count": 1}, {"filter": {"choice": "Near", "distance": 1}, "count": 1}]}""",
        new[] { 1, 2 })]
    public void Filters_and_sorts_choose_the_right_targets(string conf, int[] targets) => Assert.Equal(targets, Choose(conf));

    /// <summary>
    /// Some conditions depend on the whole field. HasUnits counts the caster's row, which holds
    /// units 1 and 2, so a count of 2 accepts all six units and a count of 3 none. UnitCount judges
    /// from the candidate's side: unit 5 is an enemy only to units 1 to 4.
    /// </summary>
    [Theory]
    [InlineData("""{"choice": "Relative", "Value": "Same"}""", new[] { 1, 2, 3, 4 })]
    [InlineData("""{"choice": "Relative", "Value": "Ally"}""", new[] { 1, 2, 3, 4 })]
    [InlineData("""{"choice": "Relative", "Value": "Enemy"}""", new[] { 5, 6 })]
    [InlineData("""{"choice": "Relative", "Value": "Teammate"}""", new int[0])]
    [InlineData("""{"choice": "Type", "Value": "Building"}""", new[] { 5 })]
    [InlineData("""{"choice": "MechanicGroup", "group": 8}""", new[] { 6 })]
    [InlineData("""{"choice": "UnitParity", "unit": 1, "checkType": "Ally"}""", new[] { 1, 2, 3, 4, 5, 6 })]
    [InlineData("""{"choice": "UnitCount", "unit": 5, "checkType": "Enemy", "count": 1}""", new[] { 1, 2, 3, 4 })]
    [InlineData("""{"choice": "BattleState", "states": [{"state": "BattleCry"}]}""", new[] { 1, 2, 3, 4, 5, 6 })]
    [InlineData("""{"choice": "Channels", "disabled": [{"channel": "Walk"}]}""", new[] { 6 })]
    [InlineData("""{"choice": "BuffGroup", "group": 6}""", new[] { 6 })]
    [InlineData("""{"choice": "AttackType", "attackType": "None"}""", new[] { 5 })]
    [InlineData("""{"choice": "HasUnits", "filter": {"choice": "Rows", "rows": [0]}, "count": 2}""", new[] { 1, 2, 3, 4, 5, 6 })]
    [InlineData("""{"choice": "HasUnits", "filter": {"choice": "Rows", "rows": [0]}, "count": 3}""", new int[0])]
    [InlineData("""{"choice": "Interactor"}""", new int[0])]
    [InlineData("""{"choice": "interactor"}""", new int[0])]
    public void Predicates_choose_the_right_targets(string condition, int[] targets)
    {
        Assert.Equal(targets, Choose($$"""{"targetPredicates": [{"conditions": [{"condition": {{condition}} }]}]}"""));
        // The comparison is case-sensitive, so only the last case stops here. The case with a
        // capital letter goes on, and its inversion must choose all six units.
        if (condition.Contains("interactor"))
        {
            return;
        }

        // The inverted condition must choose exactly the other units. It is written as a single
        // targetPredicate, whereas the check above uses the list, so both forms are tested.
        var rest = Enumerable.Range(1, 6).Except(targets);
        Assert.Equal(rest, Choose($$"""{"targetPredicate": {"conditions": [{"invert": true, "condition": {{condition}} }]} }"""));
    }

    /// <summary>A programmer may add a new kind to the content and forget the code that chooses the units.</summary>
    [Fact]
    public void A_talent_whose_kind_of_filter_or_sort_has_no_code_reaches_nobody_and_is_logged()
    {
        // A targetCount of 1 with two candidates makes the sort necessary. If the count covered
        // all candidates, they would stay unsorted, as the case of Near with a count of 6 shows.
        var conf = """
            {"conf": {"trigger": {"choice": "fightStart"}, "targetFilter": {"choice": "Attack"}, "targetSort": {"choice": "Hp"},
            "targetCount": 1, "targetBuffs": [1]} }
            """;
        var arena = new Arena().Buff(1, Mark).Talent(1, conf).Talent(2, conf)
            .Card(1, """{"talents": [1, 2]}""").Card(2).Blue(1, 0, 0).Red(2, 0, 4);
        var (first, second) = (arena.Unit(1).Talents[0].Conf, arena.Unit(1).Talents[1].Conf);
        // The first talent fails at its filter, which gets a sort's data. The second has no filter
        // and so gets as far as its sort, which holds a filter's data. The right side of the tuple
        // is read before anything is assigned, so the sort gets the old filter data and not null.
        first.TargetFilter.Data = first.TargetSort.Data;
        (second.TargetSort.Data, second.TargetFilter.Data) = (second.TargetFilter.Data, null);
        arena.RunTo(10);

        Assert.Empty(arena.Added);
        // One line for each talent: the failure of one must not keep the other from being
        // reported.
        Assert.Equal(2, arena.Log.Count);
    }

    /// <summary>
    /// The target dies after 0.2 seconds through its own start buff, but the cast takes effect only
    /// after 0.5 seconds. By then, the predicate has no enemy left to accept.
    /// </summary>
    [Fact]
    public void A_caster_without_a_valid_target_stops_casting()
    {
        var arena = new Arena()
            .Buff(1, Mark).Buff(2, """{"choice": "killImpact"}""")
            .Buff(3, """{"choice": "applyBuffsAfterTime", "delay": 0.2, "buffs": [2]}""")
            .Talent(1, $$"""
                {"castDuration": 1, "castApplyDelay": 0.5, "conf": {"trigger": {"choice": "byCooldown", "delay": 9},
                "targetBuffs": [1], "targetPredicates": [{{Is("Enemy")}}]} }
                """)
            .Card(1, """{"talents": [1]}""").Card(2, """{"startBuffs": [3]}""")
            .Blue(1, 0, 0).Red(2, 0, 4);

        // RunTo stops before the given frame. Frame 32, in which the cast takes effect, is still
        // to come, so the caster goes on casting although its target is dead.
        Assert.Equal(Kesh.Content.Battle.BattleUnitStatesE.Talent, arena.RunTo(32).Unit(1).State);
        // Frame 32 has now run, and the cast ends at once, long before its full second is over.
        Assert.Equal(Kesh.Content.Battle.BattleUnitStatesE.Idle, arena.RunTo(33).Unit(1).State);
    }

    /// <summary>
    /// The unit dies while it is casting. When the cast takes effect, the unit must not stand up again.
    /// </summary>
    [Fact]
    public void A_dead_caster_does_not_come_back_to_life_when_its_cast_takes_effect()
    {
        // Here the caster itself has the deadly start buff, and dies between the start of its cast
        // and the effect.
        var arena = new Arena()
            .Buff(1, Mark).Buff(2, """{"choice": "killImpact"}""")
            .Buff(3, """{"choice": "applyBuffsAfterTime", "delay": 0.2, "buffs": [2]}""")
            .Talent(1, """{"castDuration": 1, "castApplyDelay": 0.5, "conf": {"trigger": {"choice": "byCooldown", "delay": 9}, "targetBuffs": [1]} }""")
            .Card(1, """{"talents": [1], "startBuffs": [3]}""").Card(2).Blue(1, 0, 0).Red(2, 0, 4);
        var caster = arena.Unit(1);
        arena.RunTo(100);

        Assert.Equal(Kesh.Content.Battle.BattleUnitStatesE.Dead, caster.State);
    }

    /// <summary>The test uses a trigger that otherwise reacts only to healing, as if it were a new one.</summary>
    [Fact]
    public void A_trigger_that_joins_those_of_each_frame_fires_in_each_frame()
    {
        var arena = new Arena()
            .Buff(1, Mark, """{"choice": "onActivation"}""")
            .Talent(1, """{"conf": {"trigger": {"choice": "onHeal"}, "targetBuffs": [1]} }""")
            .Card(1, """{"talents": [1]}""").Blue(1, 0, 0);
        // Replaces the whole list, before the first frame runs. Nothing heals in this battle, so
        // the buff can come only from this list.
        arena.State.Talents.SteadyTriggers = [TriggersE.OnHeal];
        arena.RunTo(6);

        Assert.Equal([3, 4, 5], arena.Added.Select(buff => buff.StartFrame));
    }

    private static string Is(string relation) =>
        $$"""{"conditions": [{"condition": {"choice": "Relative", "Value": "{{relation}}"} }]}""";

    /// <summary>
    /// Returns the ids of the chosen units in the order of choice. Rows and Columns count from the
    /// caster, while Cells names fixed places. Sorts are descending unless told otherwise, so Near
    /// with a count of 2 gives the farthest units, 6 and 5. With several filters, a unit is taken
    /// only once: Rows takes unit 1, so Near goes on to unit 2.
    /// </summary>
    private static IEnumerable<int> Choose(string conf)
    {
        // The units differ in hp, type, attack, channels and group, so that each case can tell
        // them apart. Only frame 0 runs, because one case expects all units to be still in the
        // state BattleCry.
        var arena = new Arena()
            .Buff(6, """{"choice": "disableChannel", "channels": [{"channel": "Walk"}]}""")
            .Record("cardMechanicGroup", 8, "{}", "{}")
            .Talent(1, "{}")
            .Card(1, """{"talents": [1], "hp": 300, "attackDistance": 9}""")
            .Card(5, """{"cardType": "Building", "hp": 200, "attackType": {"choice": "none"}}""")
            .Card(6, """{"startBuffs": [6], "mechanicGroups": [8]}""")
            .Blue(1, 2, 2).Blue(1, 2, 3).Blue(1, 1, 2).Blue(1, 3, 2).Red(5, 2, 2).Red(6, 0, 2 - 1)
            .Talent(1, $$"""{"conf": {{conf}} }""")
            .RunTo(1);
        var caster = arena.Unit(1);
        var targets = new List<Units.BattleUnit>();
        var context = new BuffContext { LogicCoords = caster.LogicCoords, LogicPosition = caster.LogicPosition };
        // Fills the list directly, so neither a trigger nor a cast plays a part.
        arena.State.Targets.SetTalentTargets(caster.Talents[0], caster, context, targets);
        return targets.Select(unit => unit.UniqId);
    }
}
