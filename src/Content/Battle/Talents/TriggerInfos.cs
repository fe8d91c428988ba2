namespace Kesh.Content.Battle.Talents;

// Triggers that decide when a talent is cast.

/// <summary>A trigger that fires before the fight. Only the modifiers of an adventure run use it.</summary>
public sealed partial class PreFightTriggerInfo : ContentEntity;

public sealed partial class BattleCryTriggerInfo : ContentEntity
{
    [Required] public partial BattleCryPriority? PriorityGroup { get; }
}

public sealed partial class FightStartTriggerInfo : ContentEntity;

/// <summary>
/// A trigger that fires when the unit has hit an enemy. Damage by the unit's talents counts, too, so a talent that
/// deals damage triggers itself again. To add damage to each attack, use <see cref="PreAttackImpactTriggerInfo"/>.
/// </summary>
public sealed partial class OnDamageEnemyTriggerInfo : ContentEntity
{
    /// <summary>
    /// Number of hits in a row on the same enemy at which the talent is cast; 0 for every hit. Hits on mobs don't cast
    /// it.
    /// </summary>
    [AtLeast(0)] public int AttackNumber;

    /// <summary>Whether the talent is also cast at every multiple of <see cref="AttackNumber"/>.</summary>
    public bool Loop;
}

public sealed partial class OnDamageTriggerInfo : ContentEntity;

public sealed partial class OnHealTriggerInfo : ContentEntity;

public sealed partial class ByCooldownTriggerInfo : ContentEntity
{
    /// <summary>Time until the first cast, in seconds. It passes only while the unit is able to cast.</summary>
    [AtLeast(0)] public float FirstDelay;

    /// <summary>
    /// Time from the end of one cast to the next, in seconds. It passes only while the unit is able to cast.
    /// </summary>
    [Required, AtLeast(0)] public float Delay;

    /// <summary>
    /// Maximum number of casts in a fight; 0 for no limit. For mobs, it is the maximum for the whole battle.
    /// </summary>
    [AtLeast(0)] public int ActivationsLimit;
}

public sealed partial class DamageEnemyOnRunTriggerInfo : ContentEntity;

public sealed partial class StartMovingTriggerInfo : ContentEntity;

/// <summary>
/// Obsolete. Use <see cref="ByCooldownTriggerInfo"/> or <see cref="OnCollisionTriggerInfo"/> instead.
/// </summary>
public sealed partial class OnTickTriggerInfo : ContentEntity
{
    /// <summary>Number of frames between casts; 0 for every tenth frame.</summary>
    public int MultipleFrame;
}

public sealed partial class OnCollisionTriggerInfo : ContentEntity
{
    /// <summary>Radius in rows.</summary>
    [Above(0)] public float Radius;
}

public sealed partial class OnDeathTriggerInfo : ContentEntity;

public sealed partial class ColumnAloneTriggerInfo : ContentEntity;

public sealed partial class OnSubunitDeathTriggerInfo : ContentEntity
{
    [Required] public List<SubunitDeathData> Data;

    public sealed partial class SubunitDeathData : ContentEntity
    {
        /// <summary>
        /// Number of the unit's living figures at which the talent is cast. The figure that is just dying counts as
        /// living.
        /// </summary>
        [AtLeast(1)] public int Count;
    }
}

public sealed partial class OnStateChangedTriggerInfo : ContentEntity
{
    public List<BattleUnitState> InStates;
    public List<BattleUnitState> OutStates;
}

public sealed partial class OnCastleDamagedTriggerInfo : ContentEntity
{
    /// <summary>
    /// Whether the talent reacts to hits on the enemy's castle. Otherwise it reacts to hits on the castle of the unit's
    /// own side.
    /// </summary>
    [Key("EnemyCastle")] public bool EnemyCastle;
}

/// <summary>
/// A trigger that fires just before the unit strikes or shoots. The talent must have no duration. Its filter "Attack"
/// selects the enemy that the unit attacks.
/// </summary>
public sealed partial class PreAttackImpactTriggerInfo : ContentEntity;

public sealed partial class OnDeathAttackTargetTriggerInfo : ContentEntity;

public sealed partial class OnBuffGroupRemovedTriggerInfo : ContentEntity
{
    /// <summary>The group to which the lost buff must belong; null for any buff.</summary>
    public partial BuffGroup? Group { get; }
}
