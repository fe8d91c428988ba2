using Kesh.Simulation.Units;

namespace Kesh.Simulation.Targeting;

/// <summary>
/// The units of a fight by column, and in each by team, in the order of the fight's list. Most questions concern one
/// column, and scanning all units for each of them would be most of a frame's work. It also knows when something changed
/// where: in a big fight most units stand and strike, and needn't ask again.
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

    /// <summary>Counts the changes: what was found at one time holds until something behind it has a later one.</summary>
    public long Now { get; private set; }

    /// <summary>When somebody last came, went, or changed his column or his team.</summary>
    public long ArrangedAt { get; private set; }

    /// <summary>Somebody came, went, or changed his column or his team.</summary>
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

    /// <summary>The unit moved, turned, fell or rose, or one of its channels was switched.</summary>
    public void OnChanged(BattleUnit unit)
    {
        // Until the next question everything counts as changed anyway.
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

    /// <summary>The unit wants to stand somewhere else, which concerns only those who queue with it.</summary>
    public void OnQueueChanged(BattleUnit unit)
    {
        if (!_isStale && unit.Side is { } side)
        {
            side.QueueChangedAt = ++Now;
            side.UpdateQueue(unit, unit.PlaceOnSide);
        }
    }

    /// <summary>Whether the unit is in the fight: not before it has joined, nor after its death.</summary>
    public bool Has(BattleUnit unit)
    {
        if (_isStale)
        {
            Refresh();
        }

        return unit.Order < _units.Count && ReferenceEquals(_units[unit.Order], unit);
    }

    /// <summary>With whom the unit stands.</summary>
    public UnitSide SideOf(BattleUnit unit)
    {
        if (_isStale)
        {
            Refresh();
        }

        return unit.Side ?? In(unit.LogicCoords.Col, unit.Team);
    }

    /// <summary>Nobody stands in a column off the field.</summary>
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
