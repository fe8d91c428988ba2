using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Targeting;

/// <summary>The units of one team in one column: who attacks the same enemies, and queues for them.</summary>
internal sealed class UnitSide : UnitGroup
{
    private int _opponents;

    /// <summary>The other teams in the column.</summary>
    public UnitSide[] Others { get; set; } = [];

    /// <summary>Those of them who have anybody there: mostly one.</summary>
    public ReadOnlySpan<UnitSide> Opponents => new(Others, 0, _opponents);

    /// <summary>The same where it is one.</summary>
    public UnitSide? OnlyOpponent { get; private set; }

    /// <summary>When one of its own has changed, or wants to stand somewhere else.</summary>
    public long QueueChangedAt { get; set; }

    /// <summary>When an enemy in the column has changed.</summary>
    public long EnemiesChangedAt { get; set; }

    /// <summary>Somebody came or went.</summary>
    public void FindOpponents()
    {
        if (Others[0].Units.IsEmpty)
        {
            Array.Reverse(Others);
        }

        _opponents = Others[0].Units.IsEmpty ? 0 : Others[1].Units.IsEmpty ? 1 : 2;
        OnlyOpponent = _opponents == 1 ? Others[0] : null;
    }

    /// <summary>Whether a bullet of this side meets anybody on this part of the column.</summary>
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
