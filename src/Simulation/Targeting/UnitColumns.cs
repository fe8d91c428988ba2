using System.Runtime.InteropServices;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Targeting;

/// <summary>The units of a fight, grouped by column, because most searches concern one column.</summary>
internal sealed class UnitColumns(List<BattleUnit> units, int cols)
{
    private readonly List<BattleUnit>[] _columns = [.. Enumerable.Range(0, cols).Select(_ => new List<BattleUnit>())];
    private bool _isStale = true;

    /// <summary>Called when a unit has joined, left, or changed its column.</summary>
    public void Invalidate() => _isStale = true;

    /// <summary>
    /// Returns the units in a column, in the order of the fight's list; no units if the column is outside the field.
    /// Don't move, add or remove units while you go through the result, and don't keep it, because the next call may
    /// change it.
    /// </summary>
    public ReadOnlySpan<BattleUnit> In(int col)
    {
        if (_isStale)
        {
            Refresh();
        }

        return CollectionsMarshal.AsSpan(Find(col));
    }

    private List<BattleUnit>? Find(int col) => (uint)col < (uint)_columns.Length ? _columns[col] : null;

    private void Refresh()
    {
        _isStale = false;
        foreach (var column in _columns)
        {
            column.Clear();
        }

        foreach (var unit in units)
        {
            Find(unit.LogicCoords.Col)?.Add(unit);
        }
    }
}
