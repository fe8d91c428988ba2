using Kesh.Content.Battle;
using Kesh.Core.Chance;
using Kesh.Simulation;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>
/// The local player's half of the field: which cells are occupied, and how units strengthen each other. Cells are given
/// as the local player sees them.
/// </summary>
public sealed class SlotManager(
    BattleContext battleContext, BattleManager battleManager, MobsManager mobsManager, FightContent fightContent)
{
    private readonly HashSet<Coords> _heldAreas = [];
    private SquadField _field = new(battleContext.Field, fightContent, []);

    /// <summary>Raised when <see cref="UpdateSlots"/> has recalculated the cells.</summary>
    public event Action? Updated;

    public int Rows => battleContext.Field.Rows / 2;

    public int Cols => battleContext.Field.Cols;

    /// <summary>Recalculates which units strengthen which cells. Call it after every change of the squad.</summary>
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

    /// <summary>Whether a mob prevents the player from placing a unit on the cell.</summary>
    public bool IsBusyByMob(Coords cell) =>
        mobsManager.IsBusyByMob(cell, battleContext.NormalAutoPositions ? Team.Blue : Team.Red);

    /// <summary>Returns the mob's cell as the local player sees it.</summary>
    public Coords GetCell(PlacedMob mob) =>
        battleContext.NormalAutoPositions ? mob.Coords : mob.Coords.Transpose(battleContext.Field);

    /// <param name="except">Unit to ignore.</param>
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

    /// <summary>
    /// Whether a unit is on the cell or is being dragged from it. A dragged unit returns there if the drag is
    /// cancelled.
    /// </summary>
    private bool IsTaken(Coords cell) =>
        battleManager.Squad.Exists(unit => unit.Coords == cell || (unit.IsDragging && unit.DraggingStartCoords == cell));

    /// <summary>Returns the number of units that strengthen a unit on this cell.</summary>
    public int GetBuffCount(Coords cell) => _field[cell].BuffCount;

    /// <summary>Whether the unit that the player is dragging strengthens this cell from its current position.</summary>
    public bool IsStrengthenedByHeld(Coords cell) => _heldAreas.Contains(cell);

    /// <summary>Returns the cells that a card would strengthen from the given cell.</summary>
    public IEnumerable<Coords> GetBuffAreas(Cards card, Coords coords) =>
        SquadField.GetBuffAreas(battleContext.Field, fightContent.Cards[card.Id], coords);

    /// <summary>
    /// Returns the wanted cell if it has a value and is free, otherwise another free cell. The result has no value if
    /// the half is full.
    /// </summary>
    public Coords FindCell(Cards card, Coords wanted) => wanted.HasValue && !IsTaken(wanted) ? wanted : FindCell(card);

    /// <summary>Whether the unit takes up its cell. A preview over another unit doesn't.</summary>
    private bool Counts(SquadUnit unit) => !unit.IsPreview || FindUnit(unit.Coords, except: unit) == null;

    /// <summary>Chooses a free cell for a card. The card's preferred rows come first.</summary>
    private Coords FindCell(Cards card)
    {
        var blocked = new List<Coords>();
        for (var row = 0; row < Rows; row++)
        {
            for (var col = 0; col < Cols; col++)
            {
                var cell = new Coords(row, col);
                if (IsBusyByMob(cell) || IsTaken(cell))
                {
                    blocked.Add(cell);
                }
            }
        }

        return _field.GetNewUnitCoords(fightContent.Cards[card.Id], new FightRandom(SharedRandom.Range(0, int.MaxValue)), blocked);
    }
}
