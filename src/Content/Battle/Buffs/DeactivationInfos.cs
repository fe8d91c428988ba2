namespace Kesh.Content.Battle.Buffs;

// What ends a buff. One record for each tag of the deactivation. A LevelMod is added once for each level of the caster.

public sealed partial class DeactDurationInfo : ContentEntity
{
    /// <summary>Seconds.</summary>
    [Required, AtLeast(0)] public float Duration;
    public float LevelMod;

    /// <summary>Counts during the battle cries too.</summary>
    public bool WithBattleCry;
}

public sealed partial class DeactOnActivationInfo : ContentEntity;

public sealed partial class DeactDistanceInfo : ContentEntity
{
    /// <summary>In rows.</summary>
    [AtLeast(0)] public float Distance;
    public float LevelMod;
}

public sealed partial class DeactAttackInfo : ContentEntity
{
    [AtLeast(1)] public int AttackCount;
}

public sealed partial class ColumnAccompaniedInfo : ContentEntity;

public sealed partial class DeactOnAttackedInfo : ContentEntity
{
    /// <summary>The damage that the unit may take in all.</summary>
    [AtLeast(0)] public int DamageSum;
    public float LevelMod;
}

public sealed partial class DeactStopMovingInfo : ContentEntity;

public sealed partial class DeactOnStateChangedInfo : ContentEntity
{
    public List<BattleUnitState> InStates;
    public List<BattleUnitState> OutStates;
}

public sealed partial class DeactOnCastleDamagedInfo : ContentEntity
{
    [Key("EnemyCastle")] public bool EnemyCastle;
}

public sealed partial class DeactEffectsNotActiveInfo : ContentEntity;

/// <summary>No rule exists for it.</summary>
public sealed partial class DeactChessTurnInfo : ContentEntity
{
    public float Turns;
    public float LevelMod;
}

/// <summary>No rule exists for it.</summary>
public sealed partial class DeactAutoInfo : ContentEntity;

public sealed partial class DeactNeverInfo : ContentEntity;
