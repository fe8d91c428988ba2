using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;

namespace Kesh.Simulation;

/// <summary>
/// Rules for a squad: only known cards, no level below 0, only on its own half, and only one unit in each cell. Every
/// machine drops the same units from a squad that another player sent.
/// </summary>
internal static class SquadRules
{
    /// <summary>Returns the units that the rules allow, in their order, and logs the others.</summary>
    /// <param name="squad">All units on one half, with their cells as that side sees the field.</param>
    public static List<PlacedUnit> Select(
        IReadOnlyList<PlacedUnit> squad, FightContent content, FieldGeometry field, Action<string> log)
    {
        var taken = new bool[field.Rows / 2, field.Cols];
        var allowed = new List<PlacedUnit>(int.Min(squad.Count, taken.Length));
        for (var i = 0; i < squad.Count; i++)
        {
            if (i == taken.Length)
            {
                // A squad with more units than cells is faulty. Its remaining units aren't even checked.
                log($"{squad.Count - i} units left out: there are only {taken.Length} cells");
                break;
            }

            var unit = squad[i];
            if (FindFault(unit, content, field, taken) is { } fault)
            {
                log($"Unit {unit.UniqId} left out: {fault}");
                continue;
            }

            taken[unit.Coords.Row, unit.Coords.Col] = true;
            allowed.Add(unit);
        }

        return allowed;
    }

    private static string? FindFault(in PlacedUnit unit, FightContent content, FieldGeometry field, bool[,] taken)
    {
        if (!field.IsInsideHalf(unit.Coords) || !content.Cards.ContainsKey(unit.CardId))
        {
            return $"card {unit.CardId} at {unit.Coords} is not possible";
        }

        if (taken[unit.Coords.Row, unit.Coords.Col])
        {
            return $"somebody stands at {unit.Coords} already";
        }

        // There is no highest level, because bots in a tutorial can have levels that players can't reach.
        return unit.LevelIndex < 0 ? $"card {unit.CardId} has no level {unit.LevelIndex}" : null;
    }
}
