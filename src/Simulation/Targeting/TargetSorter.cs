using Kesh.Content.Battle.Targeting;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Targeting;

/// <summary>
/// Picks the first targets in a given order if there are more than needed. Equal targets keep their order.
/// </summary>
internal sealed class TargetSorter(FightState fight)
{
    private long[] _keys = new long[16];

    public void TakeFirst(int count, TargetSorts sort, LogicPoint origin, List<BattleUnit> units)
    {
        switch (sort.Data)
        {
            case TargetSorts.NearTargetSort:
                // In spite of its name, this sort puts the farthest unit first.
                SortDistance(units, count, origin, ascending: false);
                break;
            case TargetSorts.FarTargetSort:
                SortDistance(units, count, origin, ascending: true);
                break;
            case TargetSorts.DistanceTargetSort info:
                SortDistance(units, count, origin, info.Ascending);
                break;
            case TargetSorts.HpTargetSort info:
                Prepare(units);
                for (var i = 0; i < units.Count; i++)
                {
                    _keys[i] = info.Ascending ? units[i].Hp : -(long)units[i].Hp;
                }

                SortByKeys(units, count);
                break;
            case TargetSorts.ShuffleTargetSort:
                fight.Random.Shuffle(units);
                break;
            case TargetSorts.CardTypeTargetSort info:
                Prepare(units);
                for (var i = 0; i < units.Count; i++)
                {
                    var type = units[i].Card.Type;
                    var place = info.Priority.FindIndex(entry => entry.Data.Value == type);
                    // Card types that the priority list doesn't name always come last, in ascending and in descending
                    // order.
                    _keys[i] = place < 0 ? int.MaxValue : info.Ascending ? place : info.Priority.Count - place;
                }

                SortByKeys(units, count);
                break;
            case null or TargetSorts.NoneTargetSort:
                break;
            default:
                throw new InvalidOperationException($"Unsupported target sort {sort.TargetSortType}...");
        }

        units.RemoveRange(count, units.Count - count);
    }

    private void SortDistance(List<BattleUnit> units, int count, LogicPoint origin, bool ascending)
    {
        Prepare(units);
        for (var i = 0; i < units.Count; i++)
        {
            // The bits of positive floats have the same order as the floats.
            long key = BitConverter.SingleToInt32Bits(LogicPoint.Distance(units[i].LogicPosition, origin));
            _keys[i] = ascending ? key : -key;
        }

        SortByKeys(units, count);
    }

    private void Prepare(List<BattleUnit> units)
    {
        if (_keys.Length < units.Count)
        {
            _keys = new long[units.Count * 2];
        }
    }

    /// <summary>
    /// Puts the units with the lowest keys first, in order. Only the first <paramref name="count"/> places are valid
    /// afterwards.
    /// </summary>
    private void SortByKeys(List<BattleUnit> units, int count)
    {
        for (var i = 1; i < units.Count; i++)
        {
            var (unit, key) = (units[i], _keys[i]);
            var at = int.Min(i, count);
            for (; at > 0 && _keys[at - 1] > key; at--)
            {
                if (at < count)
                {
                    (units[at], _keys[at]) = (units[at - 1], _keys[at - 1]);
                }
            }

            if (at < count)
            {
                (units[at], _keys[at]) = (unit, key);
            }
        }
    }
}
