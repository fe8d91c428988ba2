namespace Kesh.Simulation.Units;

/// <summary>
/// Whom it attacks, how many queue in front of it and whom it touches is found again only when something has changed on
/// which that depends. The times are those of <see cref="Targeting.UnitColumns.Now"/>.
/// </summary>
public sealed partial class BattleUnit
{
    /// <summary>When its attack target was found; 0 when it has to be looked for.</summary>
    internal long TargetFoundAt { get; set; }

    /// <summary>When the units in front of it were counted.</summary>
    internal long QueueCountedAt { get; set; }

    /// <summary>When it was looked who is in contact with it.</summary>
    internal long CollisionsFoundAt { get; set; }

    private void Change<T>(ref T field, T value)
        where T : IEquatable<T>
    {
        var isSame = value.Equals(field);
        field = value;
        if (!isSame)
        {
            OnChanged();
        }
    }

    private void OnChanged()
    {
        TargetFoundAt = 0;
        _fight.Columns.OnChanged(this);
    }
}
