using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;

namespace Kesh.Simulation;

/// <summary>
/// What a squad may consist of: known cards, one a cell, on its own half. A squad that comes from another player's machine
/// goes through here before anything is done with it.
/// </summary>
public static class SquadRules
{
    /// <summary>The units that the rules allow, in their order. Each one that is left out costs a line of the log.</summary>
    /// <param name="squad">All cards of a half, or those of one player.</param>
    /// <param name="content">The cards of the game.</param>
    /// <param name="field">Cells are those of the squad's own frame.</param>
    /// <param name="isBot">Bots' cards may have levels beyond those that a player can reach.</param>
    /// <param name="log">Told what is left out, and why.</param>
    public static List<PlacedUnit> Select(
        IReadOnlyList<PlacedUnit> squad, FightContent content, FieldGeometry field, bool isBot, Action<string> log)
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
            if (FindFault(unit, content, field, taken, isBot) is { } fault)
            {
                log($"Unit {unit.UniqId} left out: {fault}");
                continue;
            }

            taken[unit.Coords.Row, unit.Coords.Col] = true;
            allowed.Add(unit);
        }

        return allowed;
    }

    private static string? FindFault(
        in PlacedUnit unit, FightContent content, FieldGeometry field, bool[,] taken, bool isBot)
    {
        if (!field.IsInsideHalf(unit.Coords) || !content.Cards.TryGetValue(unit.CardId, out var card))
        {
            return $"card {unit.CardId} at {unit.Coords} is not possible";
        }

        if (taken[unit.Coords.Row, unit.Coords.Col])
        {
            return $"somebody stands at {unit.Coords} already";
        }

        return unit.LevelIndex < 0 || (!isBot && unit.LevelIndex >= card.HpByLevel.Length)
            ? $"card {unit.CardId} has no level {unit.LevelIndex}"
            : null;
    }
}
