using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Targeting;

/// <summary>The units of one team in one column.</summary>
internal sealed class UnitSide : UnitGroup
{
    private int _opponents;

    /// <summary>The other teams in the column.</summary>
    public UnitSide[] Others { get; set; } = [];

    /// <summary>The other teams that have units in the column.</summary>
    public ReadOnlySpan<UnitSide> Opponents => new(Others, 0, _opponents);

    /// <summary>The opposing team in the column if exactly one has units there; otherwise null.</summary>
    public UnitSide? OnlyOpponent { get; private set; }

    /// <summary>
    /// Value of <see cref="UnitColumns.Now"/> at the latest change that may affect this side's units or their attack
    /// points.
    /// </summary>
    public long QueueChangedAt { get; set; }

    /// <summary>
    /// Value of <see cref="UnitColumns.Now"/> at the latest change that may concern enemies in the column.
    /// </summary>
    public long EnemiesChangedAt { get; set; }

    /// <summary>Updates the opponents after units have joined or left.</summary>
    public void FindOpponents()
    {
        if (Others[0].Units.IsEmpty)
        {
            Array.Reverse(Others);
        }

        _opponents = Others[0].Units.IsEmpty ? 0 : Others[1].Units.IsEmpty ? 1 : 2;
        OnlyOpponent = _opponents == 1 ? Others[0] : null;
    }

    /// <summary>Whether a bullet of this side could hit a unit on this part of the column.</summary>
    public bool MeetsBulletTargets(Stretch within)
    {
        if (OnlyOpponent is { } army)
        {
            return army.HasBulletTargets(within);
        }

        foreach (var enemies in Opponents)
        {
            if (enemies.HasBulletTargets(within))
            {
                return true;
            }
        }

        return false;
    }
}
