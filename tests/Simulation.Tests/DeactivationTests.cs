namespace Kesh.Simulation.Tests;

/// <summary>
/// Tests the rules that end or refuse a buff. In each test, a single unit has the buff. It either walks alone or fights
/// an enemy that doesn't die.
/// </summary>
public class DeactivationTests
{
    /// <summary>
    /// Each case has a rule, whether there is an enemy, and the last frame in which the unit has the buff: 0 if the
    /// buff stays, or -1 if it ends in the very first frame.
    /// </summary>
    [Theory]
    [InlineData("""{"choice": "byDuration", "duration": 1}""", true, 58)]
    [InlineData("""{"choice": "byDuration", "duration": 1, "levelMod": 0.5}""", true, 118)]
    [InlineData("""{"choice": "onActivation"}""", true, -1)]
    [InlineData("""{"choice": "byReachedDistance", "distance": 1}""", false, 62)]
    [InlineData("""{"choice": "byAttack", "attackCount": 2}""", true, 91)]
    [InlineData("""{"choice": "byAttack", "attackCount": 0}""", true, 0)]
    [InlineData("""{"choice": "onAttacked", "damageSum": 15}""", true, 91)]
    [InlineData("""{"choice": "onAttacked", "damageSum": 0}""", true, 31)]
    [InlineData("""{"choice": "stopMoving"}""", true, 2)]
    [InlineData("""{"choice": "onStateChanged", "inStates": [{"state": "Attack"}]}""", true, 2)]
    [InlineData("""{"choice": "onStateChanged", "outStates": [{"state": "Idle"}]}""", true, 1)]
    [InlineData("""{"choice": "onCastleDamaged"}""", true, 0)]
    [InlineData("""{"choice": "effectsNotActive"}""", true, 0)]
    [InlineData("""{"choice": "columnAccompanied"}""", true, 0)]
    [InlineData("""{"choice": "never"}""", true, 0)]
    [InlineData("""{}""", true, -1)]
    public void Each_deactivation_rule_ends_its_buff_in_the_right_frame(string rule, bool enemy, int last)
    {
        var arena = new Arena()
            .Buff(1, """{"choice": "ghostly"}""", rule)
            .Card(1, """{"hp": 1000, "startBuffs": [1]}""").Card(2, """{"hp": 1000}""")
            .Blue(1, enemy ? 3 : 0, 0, level: 2);
        if (enemy)
        {
            arena.Red(2, 3, 0);
        }

        var seen = -1;
        for (var frame = 0; frame < 150; frame++)
        {
            arena.RunTo(frame + 1);
            seen = arena.Unit(1).BuffHolder.Buffs.Count > 0 ? frame : seen;
        }

        Assert.Equal(last == 0 ? 149 : last, seen);
    }

    [Fact]
    public void A_buffs_duration_counts_from_the_end_of_the_battle_cries_unless_it_includes_them()
    {
        var arena = new Arena()
            .Buff(1, """{"choice": "ghostly"}""", """{"choice": "byDuration", "duration": 1}""")
            .Buff(2, """{"choice": "ghostly"}""", """{"choice": "byDuration", "duration": 1, "withBattleCry": true}""")
            .Talent(1, """{"castDuration": 0.6, "conf": {"trigger": {"choice": "battleCry"}, "targetBuffs": [1, 2]} }""")
            .Card(1, """{"talents": [1]}""").Blue(1, 0, 0);

        // The unit uses its talent in frame 3. This is a battle cry, and all battle cries are over in frame 39.
        Assert.Equal(2, Count(arena.RunTo(3 + 59)));
        Assert.Equal(1, Count(arena.RunTo(3 + 60)));
        Assert.Equal(1, Count(arena.RunTo(39 + 59)));
        Assert.Equal(0, Count(arena.RunTo(39 + 60)));

        static int Count(Arena arena) => arena.Unit(1).BuffHolder.Buffs.Count;
    }

    [Fact]
    public void A_unit_holds_a_buff_that_does_not_stack_only_once()
    {
        var arena = new Arena()
            .Buff(1, """{"choice": "ghostly"}""", conf: """{"isNotStackable": true}""").Buff(2, """{"choice": "ghostly"}""")
            .Buff(3, """{"choice": "ignoreBuffGroupFilter", "ignoreGroups": [4], "checkType": "Or"}""")
            .Buff(4, """{"choice": "ghostly"}""")
            .Buff(5, """{"choice": "applyBuffsOnDeactivate", "buffs": [4, 2]}""", """{"choice": "onActivation"}""")
            .Card(1, """{"startBuffs": [1, 1, 2, 2, 3, 5]}""").Blue(1, 0, 0)
            .RunTo(3);

        Assert.Equal([1, 2, 2, 3, 2], arena.Unit(1).BuffHolder.Buffs.Select(buff => buff.Card.Id));
    }
}
