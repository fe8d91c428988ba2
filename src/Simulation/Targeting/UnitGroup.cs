using System.Numerics;
using System.Runtime.Intrinsics;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Targeting;

/// <summary>
/// Units in one column, in the order of the fight's list. The values that searches compare are copied to arrays, so
/// that eight units are compared at once.
/// </summary>
internal class UnitGroup
{
    /// <summary>
    /// Distance between two positions, in field units, above which rounding can't make them seem equally far from an
    /// attacker.
    /// </summary>
    private const float TooClose = 0.001f;

    private static readonly int Lanes = Vector256<float>.Count;
    private BattleUnit[] _units = new BattleUnit[Lanes];
    private float[] _places = NobodysPlaces(Lanes);

    // Positions of the units that can be attacked; NaN for the others.
    private float[] _targets = NobodysPlaces(Lanes);

    // Positions of the units that bullets can hit; NaN for the others.
    private float[] _bulletTargets = NobodysPlaces(Lanes);
    private float[] _teams = NobodysPlaces(Lanes);
    private float[] _attackDistances = NobodysPlaces(Lanes);
    private float[] _attackPoints = NobodysPlaces(Lanes);
    private int _count;
    private UnitFront _front;
    private bool _isFrontStale = true;

    public ReadOnlySpan<BattleUnit> Units => new(_units, 0, _count);

    public void Clear()
    {
        foreach (var values in (ReadOnlySpan<float[]>)
            [_places, _targets, _bulletTargets, _teams, _attackDistances, _attackPoints])
        {
            values.AsSpan(0, _count).Fill(float.NaN);
        }

        _count = 0;
        _isFrontStale = true;
    }

    /// <summary>Adds a unit and returns its index in the group.</summary>
    public int Add(BattleUnit unit)
    {
        if (_count == _units.Length)
        {
            Array.Resize(ref _units, _count * 2);
            _places = [.. _places, .. NobodysPlaces(_count)];
            _targets = [.. _targets, .. NobodysPlaces(_count)];
            _bulletTargets = [.. _bulletTargets, .. NobodysPlaces(_count)];
            _teams = [.. _teams, .. NobodysPlaces(_count)];
            _attackDistances = [.. _attackDistances, .. NobodysPlaces(_count)];
            _attackPoints = [.. _attackPoints, .. NobodysPlaces(_count)];
        }

        _units[_count++] = unit;
        Update(unit, _count - 1);
        return _count - 1;
    }

    /// <summary>Called when a unit has changed. Does nothing if the unit isn't in the group any more.</summary>
    /// <param name="at">The index that <see cref="Add"/> returned.</param>
    public void Update(BattleUnit unit, int at)
    {
        if (at >= _count || !ReferenceEquals(_units[at], unit))
        {
            return;
        }

        _isFrontStale = true;
        var y = unit.LogicPosition.Y;
        _places[at] = y;
        var canBeAttacked = unit.IsChannelAllow(BattleUnitChannelsE.AttackReceiver);
        _targets[at] = canBeAttacked && unit.Hp >= 1 ? y : float.NaN;
        _bulletTargets[at] = canBeAttacked && unit.IsChannelAllow(BattleUnitChannelsE.BulletReceiver) ? y : float.NaN;
        _teams[at] = (float)unit.Team;
        _attackDistances[at] = unit.NextAttackDistance;
        _attackPoints[at] = unit.AttackPoint;
    }

    /// <summary>
    /// Called when a unit's <see cref="BattleUnit.NextAttackDistance"/> has changed. The ends of the group stay the
    /// same.
    /// </summary>
    public void UpdateQueue(BattleUnit unit, int at)
    {
        if (at < _count && ReferenceEquals(_units[at], unit))
        {
            _attackDistances[at] = unit.NextAttackDistance;
            _attackPoints[at] = unit.AttackPoint;
        }
    }

    /// <summary>Finds the units on this part of the column.</summary>
    public Search Within(in Stretch stretch) => new(this, stretch);

    /// <summary>Appends the units that a bullet of this team could hit on this part of the column.</summary>
    public void FindBulletTargets(Team shooter, in Stretch within, List<BattleUnit> found)
    {
        var own = Vector256.Create((float)shooter);
        for (var start = 0; start < _count; start += Lanes)
        {
            var isEnemy = ~Vector256.Equals(Vector256.Create(_teams, start), own);
            var hits = (FindWithin(_bulletTargets, start, within) & isEnemy).ExtractMostSignificantBits();
            for (; hits != 0; hits &= hits - 1)
            {
                found.Add(_units[start + BitOperations.TrailingZeroCount(hits)]);
            }
        }
    }

    /// <summary>The ends of the group. They are searched again only after a change.</summary>
    public ref readonly UnitFront Front
    {
        get
        {
            if (_isFrontStale)
            {
                _isFrontStale = false;
                FindFront();
            }

            return ref _front;
        }
    }

    /// <summary>Whether a bullet of another team could hit a unit on this part of the column.</summary>
    public bool HasBulletTargets(Stretch within)
    {
        var found = Vector256<float>.Zero;
        for (var start = 0; start < _count; start += Lanes)
        {
            found |= FindWithin(_bulletTargets, start, within);
        }

        return found.ExtractMostSignificantBits() != 0;
    }

    /// <summary>
    /// Searches the units that can be attacked. The loop avoids branches, because the processor couldn't predict them.
    /// </summary>
    /// <param name="place">Position of the attacker.</param>
    /// <param name="reachable">The part of the column that the attacker can hit.</param>
    /// <param name="ahead">The part of the column that is ahead of the attacker.</param>
    /// <param name="nearest">
    /// The nearest unit within reach. Of several equally near units, it is the first in the list.
    /// </param>
    /// <param name="last">The last unit in the list that is ahead of the attacker.</param>
    public void FindAttackTargets(
        float place, in Stretch reachable, in Stretch ahead, out BattleUnit? nearest, out BattleUnit? last)
    {
        (nearest, last) = (null, null);
        if (_count == 0)
        {
            return;
        }

        var from = Vector256.Create(place);
        var nowhere = Vector256.Create(float.PositiveInfinity);
        var shortest = nowhere;
        var end = -1;
        for (var start = 0; start < _count; start += Lanes)
        {
            var away = Vector256.Abs(Vector256.Create(_targets, start) - from);
            away = Vector256.ConditionalSelect(FindWithin(_targets, start, reachable), away, nowhere);
            shortest = Vector256.ConditionalSelect(Vector256.LessThan(away, shortest), away, shortest);
            var found = FindWithin(_targets, start, ahead).ExtractMostSignificantBits();
            end = found == 0 ? end : start + BitOperations.Log2(found);
        }

        if (end >= 0)
        {
            last = _units[end];
            if (Vector256.LessThan(shortest, nowhere).ExtractMostSignificantBits() != 0)
            {
                nearest = FindAt(from, Vector256.Create(GetLeast(shortest)), reachable);
            }
        }
    }

    /// <summary>Counts the units that want to stand close to this attack point and have a shorter way to it.</summary>
    public int CountQueue(float attackDistance, float attackPoint, float closeness)
    {
        var count = 0;
        for (var start = 0; start < _count; start += Lanes)
        {
            var isCloser = Vector256.LessThan(Vector256.Create(_attackDistances, start), Vector256.Create(attackDistance));
            var away = Vector256.Abs(Vector256.Create(_attackPoints, start) - Vector256.Create(attackPoint));
            var isSamePoint = Vector256.LessThanOrEqual(away, Vector256.Create(closeness));
            count += BitOperations.PopCount((isCloser & isSamePoint).ExtractMostSignificantBits());
        }

        return count;
    }

    private void FindFront()
    {
        (_front.Lowest, _front.Highest) = FindEnds(_targets);
        var (lowest, highest) = (Vector256.Create(_front.Lowest), Vector256.Create(_front.Highest));
        var (second, secondLast) = (Vector256.Create(float.PositiveInfinity), Vector256.Create(float.PositiveInfinity));
        var (atLowest, atHighest, last) = (-1, -1, -1);
        for (var start = 0; start < _count; start += Lanes)
        {
            var eight = Vector256.Create(_targets, start);
            atLowest = FindFirst(Vector256.Equals(eight, lowest), start, atLowest);
            atHighest = FindFirst(Vector256.Equals(eight, highest), start, atHighest);
            second = GetLesser(second, Vector256.ConditionalSelect(Vector256.GreaterThan(eight, lowest), eight, second));
            secondLast = GetLesser(
                secondLast, Vector256.ConditionalSelect(Vector256.LessThan(eight, highest), -eight, secondLast));
            var found = Vector256.Equals(eight, eight).ExtractMostSignificantBits();
            last = found == 0 ? last : start + BitOperations.Log2(found);
        }

        _front.IsClear = last >= 0
            && GetLeast(second) - _front.Lowest > TooClose
            && GetLeast(secondLast) + _front.Highest > TooClose;
        _front.Last = last >= 0 ? _units[last] : null;
        _front.LastPlace = last >= 0 ? _targets[last] : 0f;
        _front.AtLowest = last >= 0 ? _units[atLowest] : null;
        _front.AtHighest = last >= 0 ? _units[atHighest] : null;

        static int FindFirst(Vector256<float> isThere, int start, int first)
        {
            var found = isThere.ExtractMostSignificantBits();
            return first >= 0 || found == 0 ? first : start + BitOperations.TrailingZeroCount(found);
        }
    }

    /// <summary>Returns the ends of these positions. If there are none, the lowest is above the highest.</summary>
    private (float Lowest, float Highest) FindEnds(float[] places)
    {
        var lowest = Vector256.Create(float.PositiveInfinity);
        var highest = Vector256.Create(float.PositiveInfinity);
        for (var start = 0; start < _count; start += Lanes)
        {
            var eight = Vector256.Create(places, start);
            lowest = GetLesser(eight, lowest);
            highest = GetLesser(-eight, highest);
        }

        return (GetLeast(lowest), -GetLeast(highest));
    }

    /// <summary>Returns the first unit at exactly this distance.</summary>
    private BattleUnit? FindAt(Vector256<float> from, Vector256<float> distance, in Stretch within)
    {
        for (var start = 0; start < _count; start += Lanes)
        {
            var isThere = Vector256.Equals(Vector256.Abs(Vector256.Create(_targets, start) - from), distance);
            var found = (isThere & FindWithin(_targets, start, within)).ExtractMostSignificantBits();
            if (found != 0)
            {
                return _units[start + BitOperations.TrailingZeroCount(found)];
            }
        }

        return null;
    }

    /// <summary>Returns the lesser value of each pair, or the second value if the first is NaN.</summary>
    private static Vector256<float> GetLesser(Vector256<float> a, Vector256<float> b) =>
        Vector256.ConditionalSelect(Vector256.LessThan(a, b), a, b);

    private static float GetLeast(Vector256<float> values)
    {
        var four = Least(values.GetLower(), values.GetUpper());
        var two = Least(four, Vector128.Shuffle(four, Vector128.Create(2, 3, 0, 1)));
        return Least(two, Vector128.Shuffle(two, Vector128.Create(1, 0, 3, 2))).ToScalar();

        static Vector128<float> Least(Vector128<float> a, Vector128<float> b) =>
            Vector128.ConditionalSelect(Vector128.LessThan(a, b), a, b);
    }

    private static Vector256<float> FindWithin(float[] places, int start, in Stretch within)
    {
        var eight = Vector256.Create(places, start);
        return Vector256.GreaterThanOrEqual(eight, Vector256.Create(within.Low))
            & Vector256.LessThanOrEqual(eight, Vector256.Create(within.High));
    }

    /// <summary>Creates an array of NaN, which no search finds.</summary>
    private static float[] NobodysPlaces(int count)
    {
        var places = new float[count];
        places.AsSpan().Fill(float.NaN);
        return places;
    }

    public struct Search(UnitGroup group, Stretch stretch)
    {
        private int _next;
        private uint _found;

        /// <summary>A unit and its position.</summary>
        public (BattleUnit Unit, float Y) Current { get; private set; }

        public readonly Search GetEnumerator() => this;

        public bool MoveNext()
        {
            while (_found == 0)
            {
                if (_next >= group._count)
                {
                    return false;
                }

                _found = FindWithin(group._places, _next, stretch).ExtractMostSignificantBits();
                _next += Lanes;
            }

            var at = _next - Lanes + BitOperations.TrailingZeroCount(_found);
            Current = (group._units[at], group._places[at]);
            _found &= _found - 1;
            return true;
        }
    }
}
