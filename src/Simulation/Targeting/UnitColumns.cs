using Kesh.Simulation.Numbers;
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
    private readonly Side[] _sides;
    private readonly UnitGroup _nobody = new();
    private bool _isStale = true;

    public UnitColumns(List<BattleUnit> units, int cols)
    {
        _units = units;
        _columns = [.. Enumerable.Range(0, cols).Select(_ => new UnitGroup())];
        _sides = [.. Enumerable.Range(0, cols * Teams).Select(_ => new Side())];
    }

    /// <summary>Counts the changes: what was found at one time holds until something behind it has a later one.</summary>
    public long Now { get; private set; }

    /// <summary>Somebody came, went, or changed his column or his team.</summary>
    public void Invalidate()
    {
        _isStale = true;
        Now++;
        foreach (ref var side in _sides.AsSpan())
        {
            side.QueueChangedAt = Now;
            side.EnemiesChangedAt = Now;
        }
    }

    /// <summary>The unit moved, turned, fell or rose, or one of its channels was switched.</summary>
    public void OnChanged(BattleUnit unit)
    {
        Now++;
        var col = unit.LogicCoords.Col;
        if (IsInside(col))
        {
            ref var side = ref SideOf(col, unit.Team);
            side.QueueChangedAt = Now;
            if (!_isStale)
            {
                side.Group.Update(unit, unit.PlaceOnSide);
                _columns[col].Update(unit, unit.PlaceInColumn);
            }

            for (var team = Team.Blue; team <= Team.Mob; team++)
            {
                if (team != unit.Team)
                {
                    SideOf(col, team).EnemiesChangedAt = Now;
                }
            }
        }
    }

    /// <summary>The unit wants to stand somewhere else, which concerns only those who queue with it.</summary>
    public void OnQueueChanged(BattleUnit unit)
    {
        Now++;
        if (IsInside(unit.LogicCoords.Col))
        {
            ref var side = ref SideOf(unit.LogicCoords.Col, unit.Team);
            side.QueueChangedAt = Now;
            if (!_isStale)
            {
                side.Group.UpdateQueue(unit, unit.PlaceOnSide);
            }
        }
    }

    /// <summary>Whether an enemy of this team has changed in the column.</summary>
    public bool HaveEnemiesChanged(int col, Team team, long since) =>
        IsInside(col) && SideOf(col, team).EnemiesChangedAt > since;

    /// <summary>Whether anybody at all has changed in the column.</summary>
    public bool HasChanged(int col, Team team, long since) =>
        HasQueueChanged(col, team, since) || HaveEnemiesChanged(col, team, since);

    public bool HasQueueChanged(int col, Team team, long since) =>
        !IsInside(col) || SideOf(col, team).QueueChangedAt > since;

    /// <summary>Nobody stands in a column off the field.</summary>
    public UnitGroup In(int col)
    {
        if (_isStale)
        {
            Refresh();
        }

        return IsInside(col) ? _columns[col] : _nobody;
    }

    public UnitGroup In(int col, Team team)
    {
        if (_isStale)
        {
            Refresh();
        }

        return IsInside(col) ? SideOf(col, team).Group : _nobody;
    }

    /// <summary>The enemies of this team in a column, where all of them are of one side.</summary>
    public UnitGroup? FindOnlyEnemies(int col, Team team)
    {
        if (_isStale)
        {
            Refresh();
        }

        return IsInside(col) ? SideOf(col, team).OnlyEnemies : null;
    }

    /// <summary>Whether a bullet of this team may hit anybody on this part of the column.</summary>
    public bool HasBulletTargets(int col, Team shooter, in Stretch within)
    {
        if (FindOnlyEnemies(col, shooter) is { } opponents)
        {
            return opponents.HasBulletTargets(within);
        }

        for (var team = Team.Blue; team <= Team.Mob; team++)
        {
            if (team != shooter && In(col, team).HasBulletTargets(within))
            {
                return true;
            }
        }

        return false;
    }

    private bool IsInside(int col) => (uint)col < (uint)_columns.Length;

    private ref Side SideOf(int col, Team team) => ref _sides[(col * Teams) + (int)team];

    private void Refresh()
    {
        _isStale = false;
        foreach (var column in _columns)
        {
            column.Clear();
        }

        foreach (ref var side in _sides.AsSpan())
        {
            side.Group.Clear();
        }

        for (var i = 0; i < _units.Count; i++)
        {
            var unit = _units[i];
            unit.Order = i;
            var col = unit.LogicCoords.Col;
            if (IsInside(col))
            {
                unit.PlaceInColumn = _columns[col].Add(unit);
                unit.PlaceOnSide = SideOf(col, unit.Team).Group.Add(unit);
            }
        }

        for (var col = 0; col < _columns.Length; col++)
        {
            for (var team = Team.Blue; team <= Team.Mob; team++)
            {
                var (one, other) = (
                    SideOf(col, team == Team.Blue ? Team.Red : Team.Blue).Group,
                    SideOf(col, team == Team.Mob ? Team.Red : Team.Mob).Group);
                SideOf(col, team).OnlyEnemies = other.Units.IsEmpty ? one : one.Units.IsEmpty ? other : null;
            }
        }
    }

    private struct Side()
    {
        public readonly UnitGroup Group = new();
        public UnitGroup? OnlyEnemies;
        public long QueueChangedAt;
        public long EnemiesChangedAt;
    }
}
