using Kesh.Simulation.Units;

namespace Kesh.Simulation.Targeting;

/// <summary>
/// The units of a fight by column, and in each by team, in the order of the fight's list. Most questions concern one
/// column, and scanning all units for each of them would be most of a frame's work.
/// </summary>
internal sealed class UnitColumns
{
    private const int Teams = 3;
    private readonly List<BattleUnit> _units;
    private readonly Group[] _columns;
    private readonly Group[] _sides;
    private bool _isStale = true;

    public UnitColumns(List<BattleUnit> units, int cols)
    {
        _units = units;
        _columns = new Group[cols];
        _sides = new Group[cols * Teams];
    }

    /// <summary>Somebody came, went, or changed his column or his team.</summary>
    public void Invalidate() => _isStale = true;

    /// <summary>Nobody stands in a column off the field.</summary>
    public ReadOnlySpan<BattleUnit> In(int col)
    {
        Refresh();
        return (uint)col < (uint)_columns.Length ? _columns[col].Units : default;
    }

    public ReadOnlySpan<BattleUnit> In(int col, Team team)
    {
        Refresh();
        return (uint)col < (uint)_columns.Length ? _sides[(col * Teams) + (int)team].Units : default;
    }

    private void Refresh()
    {
        if (!_isStale)
        {
            return;
        }

        _isStale = false;
        foreach (ref var group in _columns.AsSpan())
        {
            group.Clear();
        }

        foreach (ref var group in _sides.AsSpan())
        {
            group.Clear();
        }

        for (var i = 0; i < _units.Count; i++)
        {
            var unit = _units[i];
            unit.Order = i;
            var col = unit.LogicCoords.Col;
            if ((uint)col < (uint)_columns.Length)
            {
                _columns[col].Add(unit);
                _sides[(col * Teams) + (int)unit.Team].Add(unit);
            }
        }
    }

    private struct Group
    {
        private BattleUnit[]? _units;
        private int _count;

        public readonly ReadOnlySpan<BattleUnit> Units => new(_units, 0, _count);

        public void Clear() => _count = 0;

        public void Add(BattleUnit unit)
        {
            if (_units is null || _count == _units.Length)
            {
                Array.Resize(ref _units, int.Max(8, _count * 2));
            }

            _units[_count++] = unit;
        }
    }
}
