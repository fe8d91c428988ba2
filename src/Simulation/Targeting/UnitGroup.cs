using System.Numerics;
using System.Runtime.Intrinsics;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Targeting;

/// <summary>
/// Units of one column, in the order of the fight's list. What searches compare is copied side by side, so that they look at
/// eight units at once, and at a unit itself only when it is the one.
/// </summary>
internal class UnitGroup
{
    /// <summary>Seen from afar, rounding may make two places one.</summary>
    private const float TooClose = 0.001f;

    private static readonly int Lanes = Vector256<float>.Count;
    private BattleUnit[] _units = new BattleUnit[Lanes];
    private float[] _places = NobodysPlaces(Lanes);

    // Of those who can be attacked.
    private float[] _targets = NobodysPlaces(Lanes);

    // Of those whom bullets hit, and for whom they fight.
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

    /// <summary>Its place in the group, for <see cref="Update"/>.</summary>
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

    /// <summary>Something about the unit has changed. One that hasn't joined the fight yet isn't here.</summary>
    /// <param name="unit">Whom it concerns.</param>
    /// <param name="at">What <see cref="Add"/> has said.</param>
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

    /// <summary>The unit stands where it did and only wants to go somewhere else: the ends of the group stay.</summary>
    public void UpdateQueue(BattleUnit unit, int at)
    {
        if (at < _count && ReferenceEquals(_units[at], unit))
        {
            _attackDistances[at] = unit.NextAttackDistance;
            _attackPoints[at] = unit.AttackPoint;
        }
    }

    /// <summary>Those who stand on this part of the column.</summary>
    public Search Within(in Stretch stretch) => new(this, stretch);

    /// <summary>Appends those whom a bullet of this team would hit on this part of the column.</summary>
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

    /// <summary>Its ends, found once for all who ask between two changes.</summary>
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

    /// <summary>Whether a bullet meets anybody there.</summary>
    public bool HasBulletTargets(Stretch within)
    {
        var found = Vector256<float>.Zero;
        for (var start = 0; start < _count; start += Lanes)
        {
            found |= FindWithin(_bulletTargets, start, within);
        }

        return found.ExtractMostSignificantBits() != 0;
    }

    /// <summary>Looks among those who can be attacked. Without branches, since every unit finds something else.</summary>
    /// <param name="place">Where the attacker stands.</param>
    /// <param name="reachable">What it can hit from there.</param>
    /// <param name="ahead">The rest of its way.</param>
    /// <param name="nearest">The first of the nearest within reach.</param>
    /// <param name="last">The last in the list who stands ahead.</param>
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

    /// <summary>Those who have a shorter way to their attack point than this, and want to stand that close to this one.</summary>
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

    /// <summary>Where nobody stands, the lowest place lies above the highest.</summary>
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

    /// <summary>The first one that stands so far away.</summary>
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

    /// <summary>The second where the first is no number.</summary>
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

    /// <summary>No search finds what is no number.</summary>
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

        /// <summary>A unit and its place.</summary>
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
