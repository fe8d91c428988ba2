namespace Kesh.Content.Battle.Buffs;

// Rules that end a buff. LevelMod is added to a rule's limit once for each level of the caster above the first.

public sealed partial class DeactDurationInfo : ContentEntity
{
    /// <summary>Time after which the buff ends, in seconds.</summary>
    [Required, AtLeast(0)] public float Duration;
    public float LevelMod;

    /// <summary>Whether the battle cries count towards the time of a buff that the unit gets during them.</summary>
    public bool WithBattleCry;
}

/// <summary>
/// Ends the buff one frame after its start. Use it only for effects that act once, because others would end at once.
/// </summary>
public sealed partial class DeactOnActivationInfo : ContentEntity;

public sealed partial class DeactDistanceInfo : ContentEntity
{
    /// <summary>
    /// Distance that the unit covers before the buff ends, in rows. The buff also ends when the unit attacks a castle.
    /// </summary>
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
    /// <summary>
    /// Sum of damage at which the buff ends. Each hit counts with its damage before
    /// <see cref="IncomeDamageModifierEffectInfo"/> changes it.
    /// </summary>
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

/// <summary>A rule that the game doesn't support, so buffs in the content must not use it.</summary>
public sealed partial class DeactChessTurnInfo : ContentEntity
{
    public float Turns;
    public float LevelMod;
}

/// <summary>A rule that the game doesn't support, so buffs in the content must not use it.</summary>
public sealed partial class DeactAutoInfo : ContentEntity;

public sealed partial class DeactNeverInfo : ContentEntity;
