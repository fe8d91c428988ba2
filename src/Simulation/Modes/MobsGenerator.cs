using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using LeagueSpecialCellsOptions = Kesh.Content.Economy.Leagues.LeagueSpecialCellsOptions;
using SpawnCellInfo = Kesh.Content.Economy.Leagues.LeagueSpecialCellsOptions.SpawnCellInfo;

namespace Kesh.Simulation.Modes;

/// <summary>
/// Chooses the mobs of a battle and their cells. Only the master does this when the battle starts, and the other
/// clients receive the result.
/// </summary>
public sealed class MobsGenerator(Storage storage, FightRules rules, FieldGeometry field, FightRandom random, Action<string> log)
{
    /// <param name="players">The players of the battle. Their lowest league determines which mobs are possible.</param>
    /// <param name="onBlue">Whether Blue's half gets random mobs.</param>
    /// <param name="onRed">Whether Red's half gets random mobs.</param>
    public List<PlacedMob> Generate(IReadOnlyCollection<FightPlayer> players, bool onBlue = true, bool onRed = true)
    {
        if (rules.MobsData is { } scripted)
        {
            return [.. scripted.Select(Place).OfType<PlacedMob>()];
        }

        var mobs = new List<PlacedMob>();
        if (FindOptions(players) is not { } options)
        {
            return mobs;
        }

        var kinds = GetRandomSpecialCells(options.SpawnCells, options.KindCount);
        random.Shuffle(kinds);
        if (onBlue)
        {
            AddFieldObjects(mobs, kinds, options.SpawnCount, transposed: false);
        }

        if (onRed)
        {
            AddFieldObjects(mobs, kinds, options.SpawnCount, transposed: true);
        }

        return mobs;
    }

    /// <summary>Returns the maximum number of random mobs on each half of the field.</summary>
    public int CountMostOnHalf(IReadOnlyCollection<FightPlayer> players) =>
        FindOptions(players) is { } options ? GetRandomSpecialCells(options.SpawnCells, options.KindCount).Count * options.SpawnCount : 0;

    private LeagueSpecialCellsOptions? FindOptions(IReadOnlyCollection<FightPlayer> players) =>
        storage.FindLeagueByRating(players.Count > 0 ? players.Min(static player => player.RatingMax) : int.MaxValue)?.SpecialCellsOptions;

    private PlacedMob? Place(PlaceMobInfo info)
    {
        if (info.GetCoords(new FightModeInfo { Rows = field.Rows, Cols = field.Cols }) is not { } cell)
        {
            return null;
        }

        var coords = new Coords(cell.Row, cell.Col);
        return new(info.SpecialCellId, info.IsOpponentField ? coords.Transpose(field) : coords);
    }

    private List<SpecialCells> GetRandomSpecialCells(List<SpawnCellInfo> options, int count)
    {
        var all = options.Select(option => option.Cell).OfType<SpecialCells>().ToList();
        if (count >= options.Count)
        {
            return all;
        }

        // A special cell that is listed twice keeps its first position in the list, but gets the last weight.
        var weights = new OrderedDictionary<SpecialCells, float>();
        foreach (var option in options)
        {
            if (option.Cell is { } cell)
            {
                weights[cell] = option.Weight;
            }
        }

        if (weights.Count < count)
        {
            log("Has doubles in SpawnCells.");
            return all;
        }

        var possible = weights.Where(entry => entry.Value > 0f).ToList();
        if (possible.Count <= count)
        {
            return [.. possible.Select(entry => entry.Key)];
        }

        var chosen = new List<SpecialCells>();
        while (chosen.Count < count)
        {
            var cell = Draw(possible);
            if (!chosen.Contains(cell))
            {
                chosen.Add(cell);
            }
        }

        return chosen;
    }

    private SpecialCells Draw(List<KeyValuePair<SpecialCells, float>> weights)
    {
        var left = random.NextFloat(0f, weights.Sum(entry => entry.Value));
        foreach (var (cell, weight) in weights)
        {
            if (left <= weight)
            {
                return cell;
            }

            left -= weight;
        }

        return weights[^1].Key;
    }

    private void AddFieldObjects(List<PlacedMob> mobs, List<SpecialCells> kinds, int count, bool transposed)
    {
        var taken = new HashSet<Coords>();
        foreach (var kind in kinds)
        {
            for (var i = 0; i < count; i++)
            {
                var free = GetFreeCells(kind, taken);
                if (free.Count > 0)
                {
                    var cell = random.Pick(free);
                    taken.Add(cell);
                    mobs.Add(new(kind.Id, transposed ? cell.Transpose(field) : cell));
                }
            }
        }
    }

    /// <summary>
    /// Returns the free cells of a half on which this mob may stand. In the content's list of forbidden cells, row 0 is
    /// the front row, beside the other half.
    /// </summary>
    private List<Coords> GetFreeCells(SpecialCells kind, HashSet<Coords> taken)
    {
        var disabled = rules.GetDisableCells(kind);
        var free = new List<Coords>();
        for (var row = 0; row < field.Rows / 2; row++)
        {
            for (var col = 0; col < field.Cols; col++)
            {
                var cell = new Coords(row, col);
                if (!taken.Contains(cell)
                    && !disabled.Exists(point => (field.Rows / 2) - 1 - point.Row == cell.Row && point.Col == cell.Col))
                {
                    free.Add(cell);
                }
            }
        }

        return free;
    }
}
