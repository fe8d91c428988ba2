/*
 * Runs short fights in an Arena and checks the cells, targets, ids and states of units after a set
 * number of frames. Spawn and Teleport build the usual arena, in which card 1 starts with the buff
 * under test and the test data provides the effect's JSON. Rows count from Blue's end, so a Red
 * unit given row 1 stands in row 6, while columns are the same for both sides. RunTo(n) stops
 * after frame n - 1, and the checks on one arena go in frame order.
 */
using Kesh.Content.Battle;
using Kesh.Simulation.Field;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Tests;

/// <summary>
/// Tests where units are placed, and how buffs create, teleport or exchange them. In most tests, the unit with the buff
/// is Blue's, in row 1 and column 2.
/// </summary>
public class PlaceTests
{
    /// <summary>
    /// The starting cell is (1, 2). With mirror, the row becomes 7 - 1 = 6 in spite of the offset
    /// 3. With onMeIfAbroad, column 5 is outside and the unit appears on its target, but row -3
    /// only moves to the edge, which gives (0, 2).
    /// </summary>
    [Theory]
    [InlineData("""{"offset": 1}""", 2, 2, Team.Blue)]
    [InlineData("""{"offsetX": 1, "offset": -1}""", 0, 3, Team.Blue)]
    [InlineData("""{"mirror": true, "offsetX": 1, "offset": 3}""", 6, 3, Team.Blue)]
    [InlineData("""{"offset": 1, "invertTeam": true}""", 2, 2, Team.Red)]
    [InlineData("""{"offsetX": 3, "onMeIfAbroad": true}""", 1, 2, Team.Blue)]
    [InlineData("""{"offset": -4, "onMeIfAbroad": true}""", 0, 2, Team.Blue)]
    public void A_spawned_unit_appears_at_the_given_offset_from_its_target(string effect, int row, int col, Team team)
    {
        var arena = Spawn(effect).RunTo(1);
        var unit = arena.Fight.Units[^1];

        Assert.Equal((new Coords(row, col), team, 2, 1), (unit.LogicCoords, unit.Team, unit.Card.Id, unit.UniqId));
        // The spawned unit heads for the far end of its own column, and the end depends on its
        // team, not on that of the unit that created it.
        Assert.Equal(team == Team.Blue ? new Coords(7, col) : new Coords(0, col), unit.LogicTargetCoords);
        Assert.Equal(unit.LogicPosition, arena.State.Field.GetLogicPosition(unit.LogicCoords));
    }

    /// <summary>
    /// These are an outside column, an outside row, a cell that the unit itself occupies, and a
    /// card id without a card. Without onMeIfAbroad, an outside cell cancels the spawn.
    /// </summary>
    [Theory]
    [InlineData("""{"offsetX": 3}""")]
    [InlineData("""{"offset": -4}""")]
    [InlineData("""{"ignoreIfBrotherInCell": true}""")]
    [InlineData("""{"card": 0}""")]
    public void No_unit_is_spawned_without_an_allowed_cell_and_a_valid_card(string effect)
    {
        var arena = Spawn(effect).Red(1, 1, 2).RunTo(1);

        // The Red unit has the same buff, so a count of 2 shows that neither side has spawned
        // anything.
        Assert.Equal(2, arena.Fight.Units.Count);
        Assert.Equal(0, arena.Fight.LastSpawnedUnitId);
    }

    [Fact]
    public void A_spawned_unit_waits_before_it_acts()
    {
        // The delay of 0.1 seconds is 6 frames. Card 1 now starts with buff 2, which applies the
        // spawning buff 1 later.
        var arena = Spawn("""{"offset": 1}""")
            .Buff(2, """{"choice": "applyBuffsAfterTime", "delay": 0.1, "buffs": [1]}""")
            .Card(1, """{"startBuffs": [2]}""");

        // The unit appears in frame 6 and waits for another 29 frames.
        Assert.Single(arena.RunTo(6).Fight.Units);
        // Frame 35 is the last one of the wait, and frame 36 is the first in which the unit is
        // idle.
        Assert.Equal(BattleUnitStatesE.Spawn, arena.RunTo(36).Fight.Units[^1].State);
        Assert.Equal(BattleUnitStatesE.Idle, arena.RunTo(37).Fight.Units[^1].State);
    }

    [Fact]
    public void A_random_unlocked_card_is_chosen_by_the_battles_seed()
    {
        var arena = Spawn("""{"source": {"choice": "RandomUnlockCard", "rarity": [1], "ignoreCards": [3]}}""")
            .Record("cardRarity", 1, "{}", """{"rarity": "Common"}""")
            .Record("leagues", 1, "{}", """{"rating": 100, "cards": [3, 4, 5]}""")
            .Record("leagues", 2, "{}", """{"rating": 200, "cards": [6]}""");
        foreach (var id in (int[])[3, 4, 5, 6])
        {
            arena.Card(id, """{"rarity": "Common"}""");
        }

        // A rating of 50 unlocks only the cards of the first league, so card 6 is out, and
        // ignoreCards removes card 3. Cards 4 and 5 remain.
        arena.Setup = input => input with { Seed = 7, Players = [new(1000, 50)] };
        // Repeats the draw with the same seed: Next(2) gives 0 or 1, and adding 4 turns this into
        // one of the two remaining card ids.
        var expected = new Numbers.FightRandom(7 + 0 + 1).Next(2) + 4;
        Assert.Equal(expected, arena.RunTo(1).Fight.Units[^1].Card.Id);
    }

    /// <summary>
    /// The offset moves the unit back towards its own side: the mirrored row 6 becomes 5.
    /// FromTarget adds to row 1, so 7 would lead to row 8. Such a cell is ignored, and if there is
    /// no other, the unit stays at 1.
    /// </summary>
    [Theory]
    [InlineData("""{"choice": "Absolute", "cells": [{"row": 5, "col": 1}]}""", 0f, 5f, 1)]
    [InlineData("""{"choice": "FromTarget", "cells": [{"row": 1}, {"row": 7}]}""", 0f, 2f, 2)]
    [InlineData("""{"choice": "MirrorTarget"}""", 0f, 6f, 2)]
    [InlineData("""{"choice": "MirrorTarget"}""", 1f, 5f, 2)]
    [InlineData("""{"choice": "FromTarget", "cells": [{"row": 7}]}""", 0f, 1f, 2)]
    public void A_teleported_unit_lands_behind_its_cell_by_the_given_offset(string select, float offset, float y, int col)
    {
        var arena = Teleport(select, offset, instantly: true).RunTo(1);

        Assert.Equal((y, col, col), (arena.Unit(1).LogicPosition.Y, arena.Unit(1).LogicCoords.Col, arena.Unit(1).LogicTargetCoords.Col));
    }

    [Fact]
    public void A_slow_teleport_fades_out_moves_and_fades_in()
    {
        // Fading out and fading in take 14 frames each.
        var arena = Teleport("""{"choice": "MirrorTarget"}""", 0f, instantly: false);

        // Frames 0 to 13 fade the unit out in its old place, and it jumps in frame 14. It may not
        // walk until the fading in is over, in frame 28.
        Assert.Equal((1f, false), See(arena.RunTo(14)));
        Assert.Equal((6f, false), See(arena.RunTo(15)));
        Assert.Equal((6f, false), See(arena.RunTo(28)));
        Assert.Equal((6f, true), See(arena.RunTo(29)));

        static (float, bool) See(Arena arena) => (
            arena.Unit(1).LogicPosition.Y, arena.Unit(1).IsChannelAllow(BattleUnitChannelsE.Walk));
    }

    [Fact]
    public void Two_groups_of_units_change_places_in_pairs()
    {
        const string Row = """{"targetFilter": {"choice": "Rows", "rows": [""";
        // The filter's row 0 matches the unit in field row 1, and its row 5 matches those in row
        // 6. As unitsCount is 1, only one pair changes places and the third unit stays.
        var arena = new Arena()
            .Buff(1, $$"""{"choice": "switchUnits", "firstUnits": {{Row}}0]} }, "secondUnits": {{Row}}5]} }, "unitsCount": 1}""")
            .Card(1, """{"startBuffs": [1], "speed": 0}""").Card(2, """{"speed": 0}""")
            .Blue(1, 1, 2).Red(2, 1, 4).Red(2, 1, 0)
            .RunTo(1);

        Assert.Equal([new Coords(6, 4), new Coords(1, 2), new Coords(6, 0)], arena.Fight.Units.Select(unit => unit.LogicCoords));
        // The targets must follow the new columns, or the units would walk back diagonally.
        Assert.Equal([4, 2, 0], arena.Fight.Units.Select(unit => unit.LogicTargetCoords.Col));
    }

    [Fact]
    public void Cards_strengthen_the_units_of_their_side_in_the_cells_around_them()
    {
        var arena = new Arena()
            .Card(1, """{"buffFactor": 0.25, "buffs": [{"x": -1}, {"x": 1}, {"y": 1}]}""").Card(2, """{"hp": 1000}""")
            .Blue(1, 3, 0).Blue(2, 3, 1).Blue(1, 3, 2).Red(2, 3, 1);
        // The first two units belong to the player, and the third one to their partner in a co-op battle.
        arena.Setup = input => input with { Blue = [.. input.Blue.Select((unit, i) => unit with { OwnerId = i / 2 })] };

        // Unit 2 gets a quarter from each neighbour, so 1000 hit points become 1500 and 10 damage
        // becomes 15. The Red unit has the same row and column numbers on its own side but gets
        // nothing.
        Assert.Equal((1500, 15, 2), (arena.Unit(2).Hp, arena.Unit(2).GetDamage(0), arena.Unit(2).BuffCount));
        Assert.Equal((1000, 0), (arena.Unit(4).Hp, arena.Unit(4).BuffCount));
        // Only the neighbour with the same OwnerId counts here, although the partner's card
        // strengthens the unit too.
        Assert.Equal(1, arena.Unit(2).OwnBuffCount);
    }

    [Fact]
    public void Mobs_keep_their_wounds_in_the_next_round()
    {
        var arena = new Arena()
            .Card(1).Card(9, """{"attackType": {"choice": "none"}, "speed": 0, "hp": 55}""")
            .Blue(1, 2, 2).Mob(9, 4, 2)
            .RunTo(150);
        var mob = Assert.Single(arena.Fight.GetMobs());
        // One blow of 10 has reduced the mob from 55 to 45. Its id and condition must go into the
        // next fight together.
        Assert.Equal((1, 45), (mob.UniqId, mob.Condition!.Hp));

        arena.Fight.Finish();
        var next = new FightSim(arena.Input with { Mobs = [mob], LastSpawnedUnitId = arena.Fight.LastSpawnedUnitId, RoundIndex = 1 });
        next.Step();
        Assert.Equal((1, 45, 55), (next.Units[^1].UniqId, next.Units[^1].Hp, next.Units[^1].FullHp));
    }

    /// <summary>
    /// Lines count from the front, so in a half of four rows the third line is row 1 and the first
    /// is row 3. None and the fifth line name no row and are skipped. Zeros mean that the order
    /// isn't checked.
    /// </summary>
    [Theory]
    [InlineData("""["third", "first", "None", "fifth"]""", 1, 3)]
    [InlineData("""["None"]""", 0, 0)]
    public void A_new_card_is_placed_in_its_preferred_rows_first(string lines, int first, int second)
    {
        var arena = new Arena()
            .Card(1, $$"""{"lines": [{{string.Join(",", lines.Trim('[', ']').Split(',').Select(l => $$"""{"line": {{l}} }"""))}}]}""")
            .Card(2);
        var (field, content) = (arena.State.Field, arena.Input.Content);
        var placed = new List<PlacedUnit>();
        var rows = new List<int>();
        // Each round builds the squad again from all units placed so far, and the loop ends when
        // no cell is free. The blocked cell (3, 0) is never offered.
        while (new SquadField(field, content, placed).GetNewUnitCoords(content.Cards[1], new(placed.Count), [new(3, 0)]) is { HasValue: true } cell)
        {
            rows.Add(cell.Row);
            placed.Add(new(placed.Count, 2, cell));
        }

        // Blue's half has 4 * 5 cells, and one is blocked. For the same reason, row 3 appears only
        // four times below.
        Assert.Equal(19, rows.Count);
        if (first > 0)
        {
            Assert.Equal([first, first, first, first, first, second, second, second, second], rows.Take(9));
        }
    }

    /// <summary>
    /// Cuts off the effect's opening brace, so that its properties continue this object and its
    /// last brace closes it. The effect must have at least one property because of the comma before
    /// it. A card in the effect comes after the 2 and replaces it.
    /// </summary>
    private static Arena Spawn(string effect) => new Arena()
        .Buff(1, $$"""{"choice": "spawnUnitsImpact", "card": 2, {{effect.Trim()[1..]}}""")
        .Card(1, """{"startBuffs": [1]}""").Card(2)
        .Blue(1, 1, 2);

    /// <summary>
    /// A speed of 0 keeps walking from changing the position, so only the teleport can move the
    /// unit. The flag is written out by hand because C# would format it as True, which isn't valid
    /// JSON.
    /// </summary>
    private static Arena Teleport(string select, float offset, bool instantly) => new Arena()
        .Buff(1, $$"""{"choice": "teleportImpact", "selectType": {{select}}, "offset": {{offset}}, "instantly": {{(instantly ? "true" : "false")}} }""")
        .Card(1, """{"startBuffs": [1], "speed": 0}""")
        .Blue(1, 1, 2);
}
