using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;

namespace Kesh.Simulation;

/// <summary>
/// What a squad may consist of: known cards, one a cell, on its own half. Every machine leaves out the same of what another
/// player's sent.
/// </summary>
internal static class SquadRules
{
    /// <summary>The units that the rules allow, in their order. Each one that is left out costs a line of the log.</summary>
    /// <param name="squad">All cards of a half.</param>
    /// <param name="content">The cards of the game.</param>
    /// <param name="field">Cells are those of the squad's own frame.</param>
    /// <param name="log">Told what is left out, and why.</param>
    public static List<PlacedUnit> Select(
        IReadOnlyList<PlacedUnit> squad, FightContent content, FieldGeometry field, Action<string> log)
    {
        var taken = new bool[field.Rows / 2, field.Cols];
        var allowed = new List<PlacedUnit>(int.Min(squad.Count, taken.Length));
        for (var i = 0; i < squad.Count; i++)
        {
            if (i == taken.Length)
            {
                // Neither time nor lines for thousands of them.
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

        // There is no highest one: strong bots bring cards beyond those that players can reach.
        return unit.LevelIndex < 0 ? $"card {unit.CardId} has no level {unit.LevelIndex}" : null;
    }
}
