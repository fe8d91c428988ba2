using Kesh.Client.Battle.Match.Messages;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>
/// Keeps the units of two partners on different cells. On a slow line, both can take the same cell before they see each
/// other's unit there.
/// </summary>
public static class SharedHalf
{
    /// <summary>
    /// Moves the units of a squad that has just arrived from cells that the partner already has. They return to their
    /// previous cells if these are still free, and otherwise get the nearest free ones. If the half is full, they stay.
    /// </summary>
    /// <remarks>
    /// Every client does this for itself, so the result may depend only on messages that all clients receive in the
    /// same order.
    /// </remarks>
    /// <param name="previous">The player's previous squad.</param>
    /// <param name="partners">The partner's squad.</param>
    /// <param name="last">
    /// Cells that are only used if no other one is free, as the partners see them. Mobs were on them at first.
    /// </param>
    public static void Separate(
        List<SquadUnitInfo> squad, List<SquadUnitInfo> previous, List<SquadUnitInfo> partners, IReadOnlyCollection<Coords> last,
        FieldGeometry field)
    {
        for (var i = 0; i < squad.Count; i++)
        {
            var unit = squad[i];
            if (!IsTaken(partners, unit.Coords))
            {
                continue;
            }

            var before = previous.Find(other => other.UniqId == unit.UniqId).Coords;
            var cell = before.HasValue && IsFree(before) ? before : FindNearest(unit.Coords);
            if (cell.HasValue)
            {
                squad[i] = unit with { Coords = cell };
            }
        }

        bool IsFree(Coords cell) => !IsTaken(partners, cell) && !IsTaken(squad, cell);

        // The row matters more than the column, because it decides how soon a unit fights.
        Coords FindNearest(Coords wanted) =>
        (
            from row in Enumerable.Range(0, field.Rows / 2)
            from col in Enumerable.Range(0, field.Cols)
            let cell = new Coords(row, col)
            where IsFree(cell)
            orderby last.Contains(cell), Math.Abs(row - wanted.Row), Math.Abs(col - wanted.Col)
            select cell).FirstOrDefault();
    }

    private static bool IsTaken(List<SquadUnitInfo> squad, Coords cell) => squad.Exists(unit => unit.Coords == cell);
}
