/*
 * Turns the fight's input into units in a fixed order: the blue squad, the red squad, then the
 * mobs. Squad units pass through SquadRules first, and their slots supply the buff values, while
 * mobs come with fixed values and sometimes a saved condition. Both kinds end in Add, which fills
 * the shared list fight.Units. Units are shown only in a second pass, after the list is complete
 * and the columns have been invalidated.
 */
using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation;

/// <summary>Puts the squads and mobs of a round on the field. Leaves out invalid units and mobs.</summary>
internal sealed class UnitsBuilder(FightState fight)
{
    public void Build()
    {
        AddSquad(fight.Input.Blue, Team.Blue);
        AddSquad(fight.Input.Red, Team.Red);
        foreach (var mob in fight.Input.Mobs)
        {
            AddMob(mob);
        }

        // The columns are invalidated after the last unit is added and before the first is shown,
        // so nothing computed from a partly filled field is kept.
        fight.Columns.Invalidate();
        foreach (var unit in fight.Units)
        {
            fight.ShowUnit(unit);
        }
    }

    private void AddSquad(IReadOnlyList<PlacedUnit> placedUnits, Team team)
    {
        var field = fight.Field;
        var squad = SquadRules.Select(
            placedUnits, fight.Content, field, line => fight.Events.Log(FightLogLevel.Error, line));
        var slots = new SquadField(field, fight.Content, squad);
        foreach (var placed in squad)
        {
            var card = fight.Content.Cards[placed.CardId];
            // Slots are looked up by the coordinates as placed, because the squad field was built
            // from the same untransposed squad. The transposed cell below would address a
            // different slot.
            var slot = slots[placed.Coords];
            var isBlue = team == Team.Blue;
            // Red squads are placed from their own side's point of view, so their coordinates are
            // converted to the shared field here. Blue ones already fit.
            var cell = isBlue ? placed.Coords : placed.Coords.Transpose(field);
            Add(new(fight, card, new(placed.UniqId, team, UnitSource.Squad)
            {
                OwnerId = placed.OwnerId,
                LevelIndex = placed.LevelIndex,
                SummonRoundIndex = placed.SummonRoundIndex,
                IsStationary = placed.IsStationary,
                IsSelfPlayerUnit = isBlue && !placed.IsTeammateUnit,
                BuffCount = slot.BuffCount,
                OwnBuffCount = slots.GetOwnBuffCount(placed.Coords, placed.OwnerId),
                BuffFactor = slot.BuffFactor + 1f,
            })
            {
                // The target is the far end of the unit's own column: with 8 rows, row 7 for blue
                // and row 0 for red.
                LogicCoords = cell,
                LogicTargetCoords = cell with { Row = isBlue ? field.Rows - 1 : 0 },
                LogicDirection = isBlue ? LogicPoint.Up : LogicPoint.Down,
            });
        }
    }

    private void AddMob(in PlacedMob placed)
    {
        if (!fight.Field.IsInside(placed.Coords.Row, placed.Coords.Col)
            || !fight.Content.MobCards.TryGetValue(placed.SpecialCellId, out var card))
        {
            return;
        }

        // An id of 0 or less means that the input gave none, so the next spawned-unit id is drawn.
        // A positive id is kept.
        var id = placed.UniqId > 0 ? placed.UniqId : fight.NextSpawnedUnitId();
        var mob = new BattleUnit(fight, card, new(id, Team.Mob, UnitSource.Mob)
        {
            OwnerId = -1,
            SpecialCellId = placed.SpecialCellId,
            IsStationary = true,
            BuffFactor = 1f,
        })
        {
            LogicCoords = placed.Coords,
            LogicTargetCoords = placed.Coords,
            LogicDirection = LogicPoint.Up,
        };
        if (placed.Condition is { } condition)
        {
            mob.Restore(condition);
        }

        Add(mob);
        fight.Mobs.Add(mob);
    }

    private void Add(BattleUnit unit)
    {
        unit.LogicPosition = fight.Field.GetLogicPosition(unit.LogicCoords);
        fight.Units.Add(unit);
    }
}
