using Kesh.Content.Battle.Targeting;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Targeting;

/// <summary>Orders targets when there are more than wanted. Equal ones keep their order.</summary>
internal sealed class TargetSorter(FightState fight)
{
    private long[] _keys = new long[16];

    public void Sort(TargetSorts sort, LogicPoint origin, List<BattleUnit> units)
    {
        switch (sort.Data)
        {
            case TargetSorts.NearTargetSort:
                // The farthest first, in spite of its name.
                SortDistance(units, origin, ascending: false);
                break;
            case TargetSorts.FarTargetSort:
                SortDistance(units, origin, ascending: true);
                break;
            case TargetSorts.DistanceTargetSort info:
                SortDistance(units, origin, info.Ascending);
                break;
            case TargetSorts.HpTargetSort info:
                Prepare(units);
                for (var i = 0; i < units.Count; i++)
                {
                    _keys[i] = info.Ascending ? units[i].Hp : -(long)units[i].Hp;
                }

                SortByKeys(units);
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
                    // Types that aren't named come last either way.
                    _keys[i] = place < 0 ? int.MaxValue : info.Ascending ? place : info.Priority.Count - place;
                }

                SortByKeys(units);
                break;
        }
    }

    private void SortDistance(List<BattleUnit> units, LogicPoint origin, bool ascending)
    {
        Prepare(units);
        for (var i = 0; i < units.Count; i++)
        {
            // Bits of positive numbers are ordered like the numbers.
            long key = BitConverter.SingleToInt32Bits(LogicPoint.Distance(units[i].LogicPosition, origin));
            _keys[i] = ascending ? key : -key;
        }

        SortByKeys(units);
    }

    private void Prepare(List<BattleUnit> units)
    {
        if (_keys.Length < units.Count)
        {
            _keys = new long[units.Count * 2];
        }
    }

    private void SortByKeys(List<BattleUnit> units)
    {
        for (var i = 1; i < units.Count; i++)
        {
            var (unit, key) = (units[i], _keys[i]);
            var at = i;
            for (; at > 0 && _keys[at - 1] > key; at--)
            {
                (units[at], _keys[at]) = (units[at - 1], _keys[at - 1]);
            }

            (units[at], _keys[at]) = (unit, key);
        }
    }
}
