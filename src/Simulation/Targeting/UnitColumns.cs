using Kesh.Simulation.Units;

namespace Kesh.Simulation.Targeting;

/// <summary>
/// The units of a fight by column, in the order of the fight's list. Most questions concern one column, and scanning
/// all units for each of them would be most of a frame's work.
/// </summary>
internal sealed class UnitColumns
{
    private readonly List<BattleUnit> _units;
    private readonly BattleUnit[][] _columns;
    private readonly int[] _counts;
    private bool _isStale = true;

    public UnitColumns(List<BattleUnit> units, int cols)
    {
        _units = units;
        _columns = new BattleUnit[cols][];
        _counts = new int[cols];
        Array.Fill(_columns, []);
    }

    public void Invalidate() => _isStale = true;

    /// <summary>Nobody stands in a column off the field.</summary>
    public ReadOnlySpan<BattleUnit> In(int col)
    {
        if (_isStale)
        {
            Refresh();
        }

        return (uint)col < (uint)_columns.Length ? _columns[col].AsSpan(0, _counts[col]) : default;
    }

    private void Refresh()
    {
        _isStale = false;
        Array.Clear(_counts);
        for (var i = 0; i < _units.Count; i++)
        {
            var unit = _units[i];
            unit.Order = i;
            var col = unit.LogicCoords.Col;
            if ((uint)col >= (uint)_columns.Length)
            {
                continue;
            }

            var count = _counts[col]++;
            if (count == _columns[col].Length)
            {
                Array.Resize(ref _columns[col], int.Max(8, count * 2));
            }

            _columns[col][count] = unit;
        }
    }
}
