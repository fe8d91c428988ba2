using Kesh.Content.Battle;
using Kesh.Core.Chance;
using Kesh.Simulation;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>
/// The local player's half of the field, cell by cell: who stands there, whom a mob keeps off, and what neighbours give
/// each other. All cells are in his own orientation.
/// </summary>
public sealed class SlotManager(
    BattleContext battleContext, BattleManager battleManager, MobsManager mobsManager, FightContent fightContent)
{
    private readonly HashSet<Coords> _heldAreas = [];
    private SquadField _field = new(battleContext.Field, fightContent, []);

    /// <summary>The squad stands differently, or a unit is held over another cell.</summary>
    public event Action? Updated;

    public int Rows => battleContext.Field.Rows / 2;

    public int Cols => battleContext.Field.Cols;

    /// <summary>Call it after every change of the squad.</summary>
    public void UpdateSlots()
    {
        var squad = battleManager.Squad;
        _field = new SquadField(
            battleContext.Field, fightContent, squad.Where(Counts).Select(static unit => unit.Info.ToPlacedUnit() with { Coords = unit.Coords }));
        _heldAreas.Clear();
        foreach (var unit in squad)
        {
            if (IsInsideSquadArea(unit.Coords))
            {
                var slot = _field[unit.Coords];
                (unit.BuffCount, unit.BuffFactor) = (slot.BuffCount, slot.BuffFactor + 1f);
                if (unit.IsHeld && Counts(unit))
                {
                    _heldAreas.UnionWith(GetBuffAreas(unit.Card, unit.Coords));
                }
            }
        }

        Updated?.Invoke();
    }

    public bool IsInsideSquadArea(Coords cell) => battleContext.Field.IsInsideHalf(cell);

    /// <summary>Nobody can be placed there.</summary>
    public bool IsBusyByMob(Coords cell) =>
        mobsManager.IsBusyByMob(cell, battleContext.NormalAutoPositions ? Team.Blue : Team.Red);

    /// <summary>Where the local player sees the mob.</summary>
    public Coords GetCell(PlacedMob mob) =>
        battleContext.NormalAutoPositions ? mob.Coords : mob.Coords.Transpose(battleContext.Field);

    /// <param name="cell">Where to look.</param>
    /// <param name="except">Doesn't count.</param>
    public SquadUnit? FindUnit(Coords cell, SquadUnit? except = null)
    {
        foreach (var unit in battleManager.Squad)
        {
            if (unit != except && unit.Coords == cell)
            {
                return unit;
            }
        }

        return null;
    }

    /// <summary>How many units strengthen whoever stands on the cell.</summary>
    public int GetBuffCount(Coords cell) => _field[cell].BuffCount;

    /// <summary>The unit that is held would strengthen this cell from where it is now.</summary>
    public bool IsStrengthenedByHeld(Coords cell) => _heldAreas.Contains(cell);

    /// <summary>The cells that a card strengthens from a cell.</summary>
    public IEnumerable<Coords> GetBuffAreas(Cards card, Coords coords) =>
        SquadField.GetBuffAreas(battleContext.Field, fightContent.Cards[card.Id], coords);

    /// <summary>A free cell for a card that nobody drags: in the first row that it likes and that has one. None on a full half.</summary>
    public Coords GetNewUnitCoords(Cards card)
    {
        var blocked = new List<Coords>();
        for (var row = 0; row < Rows; row++)
        {
            for (var col = 0; col < Cols; col++)
            {
                if (IsBusyByMob(new Coords(row, col)))
                {
                    blocked.Add(new Coords(row, col));
                }
            }
        }

        return _field.GetNewUnitCoords(fightContent.Cards[card.Id], new FightRandom(SharedRandom.Range(0, int.MaxValue)), blocked);
    }

    /// <summary>A preview over somebody else is nowhere.</summary>
    private bool Counts(SquadUnit unit) => !unit.IsPreview || FindUnit(unit.Coords, except: unit) == null;
}
