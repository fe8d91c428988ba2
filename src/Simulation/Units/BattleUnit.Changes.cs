namespace Kesh.Simulation.Units;

/// <summary>
/// The times of the last searches. A unit's target, its queue and its contacts are searched again only after a change,
/// not in every frame. Times are values of <see cref="Targeting.UnitColumns.Now"/>.
/// </summary>
public sealed partial class BattleUnit
{
    /// <summary>When the attack target was last searched for. 0 forces a new search.</summary>
    internal long TargetFoundAt { get; set; }

    /// <summary>When the units that are ahead of this one in its queue were counted.</summary>
    internal long QueueCountedAt { get; set; }

    /// <summary>When the contacts were searched.</summary>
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
