using System.Numerics;
using Kesh.Client.Battle.View;
using Kesh.Simulation;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>
/// Finds out which unit or mob the player touches during the preparation. Most figures are taller than their cells, so
/// the player often touches them in front of another cell. Cells count only where no figure is drawn.
/// </summary>
public sealed class FigureFinder(
    BattleManager battleManager, MobsManager mobsManager, SlotManager slotManager, BattleContext battleContext, BattlegroundView ground,
    FightView fight)
{
    /// <summary>
    /// Returns the unit or mob in front at a point in the world, or null. A long press there explains it.
    /// </summary>
    public FieldFigure? Find(Vector2 point) => Find(GetFigures(), point);

    /// <summary>
    /// Returns the unit that a drag from a point in the world moves, or null. Figures that can't be moved are ignored,
    /// even if they are in front.
    /// </summary>
    public SquadUnit? FindMovable(Vector2 point, Predicate<SquadUnit> canMove) =>
        Find([.. GetFigures().Where(figure => figure.Own is { } unit && canMove(unit))], point)?.Own;

    private FieldFigure? Find(List<FieldFigure> figures, Vector2 point) =>
        figures.Where(figure => figure.View?.Covers(point) == true)
            .MaxBy(static figure => (figure.View!.ShownOrder, figure.View.Node.SiblingIndex))
        ?? FindOn(ground.GetCoords(point), figures);

    /// <summary>Returns the unit or mob on a cell. If a mob blocks the cell, units there aren't found.</summary>
    private FieldFigure? FindOn(Coords cell, List<FieldFigure> figures)
    {
        var found = cell.HasValue ? figures.Find(figure => figure.Cell == cell) : null;
        return found?.Mob == null && slotManager.IsBusyByMob(cell) ? null : found;
    }

    private List<FieldFigure> GetFigures() =>
    [
        .. from unit in battleManager.Squad
           where !unit.IsHeld
           select new FieldFigure(unit.Coords, unit.View, Own: unit),
        .. from unit in battleManager.OpponentSquad
           select new FieldFigure(unit.Coords.Transpose(battleContext.Field), unit.View, Opponent: unit),
        .. from mob in mobsManager.Mobs
           select new FieldFigure(slotManager.GetCell(mob), FindView(mob), Mob: mob),
    ];

    private UnitView? FindView(PlacedMob mob) =>
        fight.Units.FirstOrDefault(view => view.Unit is { Team: Simulation.Units.Team.Mob } unit && unit.UniqId == mob.UniqId);
}
