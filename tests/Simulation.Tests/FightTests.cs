using Kesh.Content.Battle;

namespace Kesh.Simulation.Tests;

/// <summary>Tests movement, attacks, deaths and castles.</summary>
public class FightTests
{
    [Fact]
    public void A_unit_goes_from_its_battle_cry_through_idle_to_movement_in_four_frames()
    {
        var arena = new Arena().Card(1).Blue(1, 0, 2);
        var states = new List<BattleUnitStatesE>();
        for (var frame = 0; frame < 4; frame++)
        {
            arena.RunTo(frame + 1);
            states.Add(arena.Unit(1).State);
            Assert.Equal(frame == 3, arena.Unit(1).LogicPosition.Y > 0f);
        }

        Assert.Equal(
            [BattleUnitStatesE.BattleCry, BattleUnitStatesE.Idle, BattleUnitStatesE.Movement, BattleUnitStatesE.Movement],
            states);
    }

    [Fact]
    public void Blows_follow_the_delay_and_cooldown_and_two_units_can_kill_each_other_in_one_frame()
    {
        var arena = new Arena().Card(1, """{"hp": 30}""").Blue(1, 3, 2).Red(1, 3, 2).RunTo(400);

        // Both units begin their first attack in frame 3. It hits 29 frames later, and the next ones follow every 60
        // frames. Both units die in the same frame.
        Assert.Equal([32, 32, 92, 92, 152, 152], arena.Hits.Select(hit => hit.Frame));
        Assert.Empty(arena.Fight.Units);
    }

    [Fact]
    public void The_fight_ends_in_the_frame_in_which_a_castle_falls()
    {
        var arena = new Arena { Setup = input => input with { RedCastleHp = 25 } }.Card(1).Blue(1, 3, 0).RunTo(5000);

        Assert.Equal([(25, 15), (15, 5), (5, 0)], arena.Hits.Select(hit => (hit.HpBefore, hit.HpAfter)));
        Assert.Equal(arena.Hits[^1].Frame + 1, arena.Fight.Frame);
        Assert.False(arena.Fight.Step());
    }
}
