using Kesh.Simulation.Units;

namespace Kesh.Simulation.Targeting;

/// <summary>
/// The units of a fight, grouped by column and team, because most searches concern one column. This class also records
/// when something has changed, so that units needn't repeat a search while nothing changes.
/// </summary>
internal sealed class UnitColumns
{
    private const int Teams = 3;
    private readonly List<BattleUnit> _units;
    private readonly UnitGroup[] _columns;
    private readonly UnitSide[] _sides;
    private readonly UnitSide _outside = new();
    private bool _isStale = true;

    public UnitColumns(List<BattleUnit> units, int cols)
    {
        _units = units;
        _columns = [.. Enumerable.Range(0, cols).Select(_ => new UnitGroup())];
        _sides = [.. Enumerable.Range(0, cols * Teams).Select(_ => new UnitSide())];
        for (var i = 0; i < _sides.Length; i++)
        {
            var column = _sides.AsSpan(i / Teams * Teams, Teams);
            _sides[i].Others = [column[(i + 1) % Teams], column[(i + 2) % Teams]];
        }
    }

    /// <summary>
    /// Number of changes recorded so far. It serves as a clock: a search result is valid until something on which it
    /// depends changes.
    /// </summary>
    public long Now { get; private set; }

    /// <summary>Value of <c>Now</c> at the latest call of <see cref="Invalidate"/>.</summary>
    public long ArrangedAt { get; private set; }

    /// <summary>
    /// Called when a unit has joined, left, or changed its column, its team or its <see cref="BattleUnit.CastleLine"/>.
    /// </summary>
    public void Invalidate()
    {
        _isStale = true;
        ArrangedAt = ++Now;
        foreach (var side in _sides)
        {
            side.QueueChangedAt = Now;
            side.EnemiesChangedAt = Now;
        }

        _outside.QueueChangedAt = Now;
    }

    /// <summary>
    /// Called when a unit has moved, turned, died or revived, or when one of its channels, such as walking, was
    /// switched on or off.
    /// </summary>
    public void OnChanged(BattleUnit unit)
    {
        // Until the groups are rebuilt, everything counts as changed anyway.
        if (_isStale || unit.Side is not { } side)
        {
            return;
        }

        Now++;
        side.QueueChangedAt = Now;
        side.Update(unit, unit.PlaceOnSide);
        if (IsInside(unit.LogicCoords.Col))
        {
            _columns[unit.LogicCoords.Col].Update(unit, unit.PlaceInColumn);
        }

        foreach (var enemies in side.Others)
        {
            enemies.EnemiesChangedAt = Now;
        }
    }

    /// <summary>
    /// Called when a unit's <see cref="BattleUnit.NextAttackDistance"/> has changed. This matters only to the units
    /// that queue for the same place.
    /// </summary>
    public void OnQueueChanged(BattleUnit unit)
    {
        if (!_isStale && unit.Side is { } side)
        {
            side.QueueChangedAt = ++Now;
            side.UpdateQueue(unit, unit.PlaceOnSide);
        }
    }

    /// <summary>
    /// Whether the unit is in the fight. False if it hasn't joined yet or was removed after its death.
    /// </summary>
    public bool Has(BattleUnit unit)
    {
        if (_isStale)
        {
            Refresh();
        }

        return unit.Order < _units.Count && ReferenceEquals(_units[unit.Order], unit);
    }

    /// <summary>Returns the units of the same team in the same column.</summary>
    public UnitSide SideOf(BattleUnit unit)
    {
        if (_isStale)
        {
            Refresh();
        }

        return unit.Side ?? In(unit.LogicCoords.Col, unit.Team);
    }

    /// <summary>Returns the units in a column, or an empty group if the column is outside the field.</summary>
    public UnitGroup In(int col)
    {
        if (_isStale)
        {
            Refresh();
        }

        return IsInside(col) ? _columns[col] : _outside;
    }

    public UnitSide In(int col, Team team)
    {
        if (_isStale)
        {
            Refresh();
        }

        return IsInside(col) ? _sides[(col * Teams) + (int)team] : _outside;
    }

    private bool IsInside(int col) => (uint)col < (uint)_columns.Length;

    private void Refresh()
    {
        _isStale = false;
        foreach (var column in _columns)
        {
            column.Clear();
        }

        foreach (var side in _sides)
        {
            side.Clear();
        }

        for (var i = 0; i < _units.Count; i++)
        {
            var unit = _units[i];
            unit.Order = i;
            unit.Side = In(unit.LogicCoords.Col, unit.Team);
            if (IsInside(unit.LogicCoords.Col))
            {
                unit.PlaceInColumn = _columns[unit.LogicCoords.Col].Add(unit);
                unit.PlaceOnSide = unit.Side.Add(unit);
            }
        }

        foreach (var side in _sides)
        {
            side.FindOpponents();
        }
    }
}
