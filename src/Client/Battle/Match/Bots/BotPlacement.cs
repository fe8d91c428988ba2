using Kesh.Content.Battle;
using Kesh.Core.Chance;
using Kesh.Simulation.Field;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Bots;

/// <summary>
/// Finds a cell for a bot's next card. Free cells can get points for the card's preferred rows, for buffs between the
/// card and its neighbours, and for columns in which a castle was hit in the latest fight. The bot's record decides how
/// likely the bot is to choose one of the best cells.
/// </summary>
/// <param name="settings">Contains the number of points for a preferred row, a buff and a column with damage.</param>
/// <param name="field">Size of the field. Cells are given as the bot sees them.</param>
public sealed class BotPlacement(Bot bot, BotSettings settings, FieldGeometry field)
{
    private readonly SortedDictionary<int, List<Coords>> _groups = [];
    private readonly int _rows = field.Rows / 2;

    /// <summary>
    /// Converts a column of the fight into one that the bot sees. Red sees the columns in reverse order.
    /// </summary>
    public static int GetOwnCol(int logicCol, Team team, FieldGeometry field) =>
        team == Team.Red ? new Coords(0, logicCol).ReflectCol(field).Col : logicCol;

    /// <summary>
    /// Whether the card reacts to other units in its column. Bots place such cards last, so that they can join other
    /// units.
    /// </summary>
    public static bool NeedsCompany(Cards card) => card.PlacementBehaviour is Cards.BehaviourReactColumnUnitsInfo;

    /// <summary>Whether neither a unit nor a mob is on the cell.</summary>
    /// <param name="slots">Units on the bot's half of the field.</param>
    /// <param name="isBusy">Returns whether a mob blocks a cell.</param>
    public static bool IsFree(Coords cell, SquadField slots, Func<Coords, bool> isBusy) => slots[cell].CardId == 0 && !isBusy(cell);

    /// <summary>Chooses a cell for a card. The result has no value if the bot's half of the field is full.</summary>
    /// <param name="slots">Units on the bot's half of the field.</param>
    /// <param name="isBusy">Returns whether a mob blocks a cell.</param>
    /// <param name="damagedCols">
    /// Damage that a castle took in the latest fight, by column; null if the bot ignores it.
    /// </param>
    public Coords CalcCoords(
        Cards card, SquadField slots, Func<Coords, bool> isBusy, IReadOnlyDictionary<int, int>? damagedCols)
    {
        var scores = GetScores(card, slots, damagedCols);
        var joins = NeedsCompany(card) && HasFreeCompany(slots, isBusy);
        var free = new List<Coords>();
        var best = default(Coords);
        var bestScore = 0;
        _groups.Clear();
        for (var row = 0; row < _rows; row++)
        {
            for (var col = 0; col < field.Cols; col++)
            {
                // Sort the cells that the bot can choose into groups, one for each number of points. If there are cells
                // that it can't choose, a group for 0 points exists too, even if it is empty.
                var cell = new Coords(row, col);
                var isFree = IsFree(cell, slots, isBusy) && (!joins || HasUnit(col, slots));
                var score = isFree ? scores[row, col] : 0;
                if (!_groups.TryGetValue(score, out var group))
                {
                    _groups[score] = group = [];
                }

                if (isFree)
                {
                    group.Add(cell);
                    free.Add(cell);
                    (best, bestScore) = score > bestScore ? (cell, score) : (best, bestScore);
                }
            }
        }

        if (free.Count == 0)
        {
            return default;
        }

        var groups = _groups.Values.ToArray();
        var consistency = DrawConsistency();
        for (var i = 0; i < consistency; i++)
        {
            var group = groups[int.Clamp(groups.Length - consistency + i, 0, groups.Length - 1)];
            if (group.Count > 0)
            {
                return group.GetRandom();
            }
        }

        return best.HasValue ? best : free.GetRandom();
    }

    private bool HasUnit(int col, SquadField slots)
    {
        for (var row = 0; row < _rows; row++)
        {
            if (slots[new Coords(row, col)].CardId != 0)
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>Whether any column that contains a unit also has a free cell.</summary>
    private bool HasFreeCompany(SquadField slots, Func<Coords, bool> isBusy)
    {
        for (var col = 0; col < field.Cols; col++)
        {
            for (var row = 0; row < _rows && HasUnit(col, slots); row++)
            {
                if (IsFree(new Coords(row, col), slots, isBusy))
                {
                    return true;
                }
            }
        }

        return false;
    }

    private int DrawConsistency()
    {
        var draw = SharedRandom.Range(0f, 1f);
        var sum = 0f;
        foreach (var entry in bot.Possibilities)
        {
            sum += entry.Weight;
            if (draw <= sum)
            {
                return (int)entry.Consistency;
            }
        }

        return 0;
    }

    private int[,] GetScores(Cards card, SquadField slots, IReadOnlyDictionary<int, int>? damagedCols)
    {
        var scores = new int[_rows, field.Cols];
        AddLines(scores, card);
        if (RandomUtils.TryChanceNormalized(bot.SelectMostBuffedCellPossibility))
        {
            AddBuffs(scores, card, slots);
        }

        if (damagedCols != null)
        {
            AddDamage(scores, damagedCols);
        }

        return scores;
    }

    /// <summary>
    /// Adds points to the rows that the card prefers. If the card names a row twice, only the first mention counts.
    /// </summary>
    private void AddLines(int[,] scores, Cards card)
    {
        for (var row = 0; row < _rows; row++)
        {
            var place = card.Lines.FindIndex(line => _rows - (int)line.Line == row);
            for (var col = 0; place >= 0 && col < field.Cols; col++)
            {
                scores[row, col] += settings.PCardValue * (card.Lines.Count - place);
            }
        }
    }

    private void AddBuffs(int[,] scores, Cards card, SquadField slots)
    {
        for (var row = 0; row < _rows; row++)
        {
            for (var col = 0; col < field.Cols; col++)
            {
                var slot = slots[new Coords(row, col)];
                scores[row, col] += slot.BuffCount * settings.PBuffValue;
                if (slot.CardId == 0)
                {
                    continue;
                }

                // Add points to the cells from which the new card would strengthen the unit in this slot.
                foreach (var offset in card.Buffs)
                {
                    if (field.IsInsideHalf(new Coords(row - offset.Y, col - offset.X)))
                    {
                        scores[row - offset.Y, col - offset.X] += settings.PBuff2Value;
                    }
                }
            }
        }
    }

    private void AddDamage(int[,] scores, IReadOnlyDictionary<int, int> damagedCols)
    {
        var most = damagedCols.Where(entry => entry.Value > 0).OrderByDescending(entry => entry.Value).FirstOrDefault();
        foreach (var (col, _) in damagedCols)
        {
            for (var row = 0; row < _rows && col >= 0 && col < field.Cols; row++)
            {
                scores[row, col] += settings.PRoundCommonValue
                    + (most.Value > 0 && most.Key == col ? settings.PRoundMaxValue : 0);
            }
        }
    }
}
