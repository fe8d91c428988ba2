namespace Kesh.Content.Battle.Talents;

// What sets a talent off. One record for each tag of the trigger.

/// <summary>Before the fight, for the modifiers of an adventure.</summary>
public sealed partial class PreFightTriggerInfo : ContentEntity;

public sealed partial class BattleCryTriggerInfo : ContentEntity
{
    [Required] public partial BattleCryPriority? PriorityGroup { get; }
}

public sealed partial class FightStartTriggerInfo : ContentEntity;

public sealed partial class OnDamageEnemyTriggerInfo : ContentEntity
{
    /// <summary>Which hit on the same enemy; 0 is every hit.</summary>
    [AtLeast(0)] public int AttackNumber;

    /// <summary>Every multiple of that number too.</summary>
    public bool Loop;
}

public sealed partial class OnDamageTriggerInfo : ContentEntity;

public sealed partial class OnHealTriggerInfo : ContentEntity;

public sealed partial class ByCooldownTriggerInfo : ContentEntity
{
    /// <summary>Seconds to the first cast.</summary>
    [AtLeast(0)] public float FirstDelay;

    /// <summary>Seconds between casts.</summary>
    [Required, AtLeast(0)] public float Delay;

    /// <summary>Casts in a unit's life; 0 is any number.</summary>
    [AtLeast(0)] public int ActivationsLimit;
}

public sealed partial class DamageEnemyOnRunTriggerInfo : ContentEntity;

public sealed partial class StartMovingTriggerInfo : ContentEntity;

/// <summary>Obsolete: a cooldown or a collision does it better.</summary>
public sealed partial class OnTickTriggerInfo : ContentEntity
{
    /// <summary>Frames between casts; 0 is every tenth.</summary>
    public int MultipleFrame;
}

public sealed partial class OnCollisionTriggerInfo : ContentEntity
{
    /// <summary>In rows.</summary>
    [Above(0)] public float Radius;
}

public sealed partial class OnDeathTriggerInfo : ContentEntity;

public sealed partial class ColumnAloneTriggerInfo : ContentEntity;

public sealed partial class OnSubunitDeathTriggerInfo : ContentEntity
{
    [Required] public List<SubunitDeathData> Data;

    public sealed partial class SubunitDeathData : ContentEntity
    {
        /// <summary>Figures that lived just before one died.</summary>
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
    /// <summary>The enemy's castle, hit by the own side; otherwise the own castle.</summary>
    [Key("EnemyCastle")] public bool EnemyCastle;
}

public sealed partial class PreAttackImpactTriggerInfo : ContentEntity;

public sealed partial class OnDeathAttackTargetTriggerInfo : ContentEntity;

public sealed partial class OnBuffGroupRemovedTriggerInfo : ContentEntity
{
    /// <summary>None: the removal of any buff.</summary>
    public partial BuffGroup? Group { get; }
}
