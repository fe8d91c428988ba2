namespace Kesh.Content.Battle.Buffs;

// Effects that last as long as their buff, and a few that act once. A field called Modifier is a factor: 1 changes
// nothing. It is required, because a missing factor would be 0. The exception is ParamValuesModifierEffectInfo, where 0
// changes nothing and 0.2 adds 20 %.

public sealed partial class ApplyBuffsAfterTimeEffectInfo : ContentEntity
{
    /// <summary>Time after which the unit gets the buffs, in seconds.</summary>
    [AtLeast(0)] public float Delay;
    [IdOf<CardBuff>, Required] public List<int> Buffs;
}

public sealed partial class ApplyBuffsOnDeactivateEffectInfo : ContentEntity
{
    [IdOf<CardBuff>, Required] public List<int> Buffs;
}

public sealed partial class ApplyBuffsOnHealthEffectInfo : ContentEntity
{
    /// <summary>
    /// Buffs that depend on the unit's remaining hit points. The unit gets those of the first item whose minimum is
    /// below its share of hit points. The items are sorted from the highest minimum to the lowest.
    /// </summary>
    public List<ApplyBuffsOnHealthItem> Items;

    public sealed partial class ApplyBuffsOnHealthItem : ContentEntity
    {
        [Share] public float MinHpPercent;
        [IdOf<CardBuff>] public List<int> Buffs;
    }
}

/// <summary>Makes the unit refuse buffs of certain groups.</summary>
public sealed partial class IgnoreBuffGroupFilterEffectInfo : ContentEntity
{
    [IdOf<BuffGroup>, Required] public List<int> IgnoreGroups;
    [Required] public IgnoreCheckTypesE CheckType;

    public enum IgnoreCheckTypesE
    {
        None = 0,
        And = 1,
        Or = 2,
    }
}

/// <summary>
/// Switches off some of the unit's channels, which are the things that it can do or that can be done to it. Buffs can
/// use this effect to stun, root, silence or protect a unit.
/// </summary>
public sealed partial class DisableChannelEffectInfo : ContentEntity
{
    [Required] public List<BattleUnitChannel> Channels;
}

/// <summary>Makes the unit fight for the caster's side, or for its opponents if there is no caster.</summary>
public sealed partial class CharmEffectInfo : ContentEntity;

public sealed partial class ChangeBulletEffectInfo : ContentEntity
{
    [Required] public BulletOverride NewBullet;
}

public sealed partial class RunOnMovingEffectInfo : ContentEntity
{
    /// <summary>Time that the unit needs to reach full speed, in seconds.</summary>
    public float AccelerateDuration;
    [Required, AtLeast(0), AtMost(10)] public float Modifier;
    public float LevelMod;
}

public sealed partial class GhostlyEffectInfo : ContentEntity;

public sealed partial class MoveLineEffectInfo : ContentEntity
{
    /// <summary>Speed in cells per second.</summary>
    [Required] public float Speed;
    public float LevelMod;
    public AnimationOverride Animation;
}

public sealed partial class ResurrectOnDeathEffectInfo : ContentEntity
{
    /// <summary>Hit points with which the unit comes back to life, as a share of its full hit points.</summary>
    [Above(0), AtMost(1)] public float HpPercent;
}

public sealed partial class AttachTalentsEffectInfo : ContentEntity
{
    [IdOf<CardTalents>, Required] public List<int> Talents;
}

public sealed partial class ParamValuesModifierEffectInfo : ContentEntity
{
    [Required] public List<ParamValuesItem> Items;
    public bool CalcOnTarget;

    public sealed partial class ParamValuesItem : ContentEntity
    {
        [Required] public ModifierParamTypesE ParamType;
        [AtLeast(-1), AtMost(10)] public float Modifier;
        [AtLeast(-1), AtMost(10)] public float HpModifier;
        [AtLeast(-1), AtMost(10)] public float DamageModifier;
        public float LevelMod;
    }

    public enum ModifierParamTypesE
    {
        None = 0,
        HP = 1,
        Damage = 2,
        Speed = 3,
        AttackSpeed = 4,
    }
}

public sealed partial class IncomeDamageModifierEffectInfo : ContentEntity
{
    [Required, AtLeast(0), AtMost(10)] public float Modifier;
    public float LevelMod;
}

public sealed partial class IncomeKindedDamageModifierEffectInfo : ContentEntity
{
    [ParsedBy(typeof(DamageKindConstructor)), Required] public DamageKind DamageKind;
    [Required, AtLeast(0), AtMost(10)] public float Modifier;
    public float LevelMod;
}

public sealed partial class DamageModifierEffectInfo : ContentEntity
{
    [Required, AtLeast(0), AtMost(10)] public float Modifier;
    public float LevelMod;
}

public sealed partial class CastleDamageModifierEffectInfo : ContentEntity
{
    [Required, AtLeast(0), AtMost(10)] public float Modifier;
    public float LevelMod;
}

public sealed partial class SpeedModifierEffectInfo : ContentEntity
{
    [Required, AtLeast(0), AtMost(10)] public float Modifier;
    public float LevelMod;

    /// <summary>
    /// Whether the unit counts as running. It then shows its running animation, and talents that need a hit while
    /// running can be cast.
    /// </summary>
    public bool Running;
}

public sealed partial class SpeedReplacerEffectInfo : ContentEntity
{
    [Required, AtLeast(0)] public float AbsoluteValue;
}

public sealed partial class IncomeBulletDamageModifierEffectInfo : ContentEntity
{
    public bool ApplyOnCollision;
    public bool ApplyOnDestination;
    public bool AllowBuffs;
    public bool DestroyBullet;
    [Required, AtLeast(0), AtMost(10)] public float Modifier;
    public float LevelMod;
}

public sealed partial class SetAttackSpeedEffectInfo : ContentEntity
{
    /// <summary>Time between attacks, in seconds.</summary>
    [Above(0)] public float AttackCooldown;
}

/// <summary>
/// Keeps the unit from walking and attacking while it is alone in its column. Only units of its own side with the card
/// type <see cref="CardType.Unit"/> count as company.
/// </summary>
public sealed partial class RobogolemEffectInfo : ContentEntity
{
    public AnimationOverride AloneIdleAnimation;
    [Asset(AssetKind.Animation)] public string AloneAnimation;
    [Asset(AssetKind.Animation)] public string AccompaneAnimation;
}

/// <summary>Makes pairs of units swap places.</summary>
public sealed partial class SwitchUnitsEffectInfo : ContentEntity
{
    public SwitchUnitInfo FirstUnits;
    public SwitchUnitInfo SecondUnits;
    public int UnitsCount;
    [Asset(AssetKind.Effect)] public string AllyFx;
    [Asset(AssetKind.Effect)] public string EnemyFx;

    public sealed partial class SwitchUnitInfo : ContentEntity
    {
        public TargetFilters TargetFilter;
        public TargetSorts TargetSort;
        public List<Predicate> TargetPredicates;
    }
}

public sealed partial class DamageReflectEffectInfo : ContentEntity
{
    [ParsedBy(typeof(DamageKindConstructor)), Required] public DamageKind DamageKind;
    public int Value;

    /// <summary>
    /// Damage dealt back, as a share of the hit's damage before <see cref="IncomeDamageModifierEffectInfo"/> changes
    /// it.
    /// </summary>
    [AtLeast(0), AtMost(5)] public float PercentValue;
    public float LevelMod;
}
