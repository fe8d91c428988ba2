using Kesh.Content.Battle;
using Kesh.Core.Chance;
using Kesh.Simulation.Field;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Bots;

/// <summary>
/// Finds the cell for a bot's next card. Every free cell gets points: for the row that the card likes, for what its
/// neighbours give it, for what it gives them, and for the columns that mattered in the last fight. How good a cell the
/// bot takes then is a matter of its character.
/// </summary>
/// <param name="bot">Whose character.</param>
/// <param name="settings">What the points are worth.</param>
/// <param name="field">Cells are those of the bot's own frame.</param>
public sealed class BotPlacement(Bot bot, BotSettings settings, FieldGeometry field)
{
    private readonly SortedDictionary<int, List<Coords>> _groups = [];
    private readonly int _rows = field.Rows / 2;

    /// <summary>Red sees the field turned: its left is the right of the fight.</summary>
    public static int GetOwnCol(int logicCol, Team team, FieldGeometry field) =>
        team == Team.Red ? new Coords(0, logicCol).ReflectCol(field).Col : logicCol;

    /// <summary>
    /// Whether the card does nothing while it is alone in its column. Bots place such a card last, when there are others to join.
    /// </summary>
    public static bool NeedsCompany(Cards card) => card.PlacementBehaviour is Cards.BehaviourReactColumnUnitsInfo;

    /// <summary>No cell when the half is full.</summary>
    /// <param name="card">The card to place.</param>
    /// <param name="slots">What stands on the half.</param>
    /// <param name="isBusy">Whether a mob holds a cell.</param>
    /// <param name="damagedCols">What a castle took in the last fight, by column; none if it doesn't count.</param>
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
                // Taken cells have no points, but they make up a group like the others.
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

    private static bool IsFree(Coords cell, SquadField slots, Func<Coords, bool> isBusy) => slots[cell].CardId == 0 && !isBusy(cell);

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

    /// <summary>Whether a column with a unit has a free cell.</summary>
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

    /// <summary>A row that is named twice counts by its first place.</summary>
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

                // From these cells the new card would strengthen the one that stands here.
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
