using System.Numerics;
using System.Runtime.Intrinsics;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Targeting;

/// <summary>
/// Units of one column, in the order of the fight's list. Their places along it are copied side by side, so that a search
/// compares eight at once and looks only at the units that stand where it asks.
/// </summary>
internal sealed class UnitGroup
{
    private static readonly int Lanes = Vector256<float>.Count;
    private BattleUnit[] _units = new BattleUnit[Lanes];
    private float[] _places = new float[Lanes];
    private int _count;
    private bool _isStale;

    public ReadOnlySpan<BattleUnit> Units => new(_units, 0, _count);

    public void Clear()
    {
        _count = 0;
        _isStale = true;
    }

    public void Add(BattleUnit unit)
    {
        if (_count == _units.Length)
        {
            Array.Resize(ref _units, _count * 2);
            Array.Resize(ref _places, _count * 2);
        }

        _units[_count++] = unit;
    }

    /// <summary>Somebody in it moved.</summary>
    public void Invalidate() => _isStale = true;

    /// <summary>Those who stand on this part of the column.</summary>
    public Search Within(in Stretch stretch)
    {
        if (_isStale)
        {
            _isStale = false;
            for (var i = 0; i < _count; i++)
            {
                _places[i] = _units[i].LogicPosition.Y;
            }

            // Nobody stands in the rest of the last eight.
            _places.AsSpan(_count).Fill(float.NaN);
        }

        return new(this, stretch);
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

                var places = Vector256.Create(group._places, _next);
                var isWithin = Vector256.GreaterThanOrEqual(places, Vector256.Create(stretch.Low))
                    & Vector256.LessThanOrEqual(places, Vector256.Create(stretch.High));
                _found = isWithin.ExtractMostSignificantBits();
                _next += Lanes;
            }

            var at = _next - Lanes + BitOperations.TrailingZeroCount(_found);
            Current = (group._units[at], group._places[at]);
            _found &= _found - 1;
            return true;
        }
    }
}
