/*
 * Supplies the numbers by which a buff changes damage, speed, attack cooldown and base parameters,
 * one small class for each kind of change. The classes keep no changing state: each answer is
 * computed on request from the effect's info and the current level, so a level change shows up in
 * the next query. Most scaling factors come from EffectUtils.GetModValue with the target's level.
 * The bullet effect writes to the bullet it is given, and the last class returns amounts to add
 * instead of a factor.
 */
using Kesh.Content.Battle.Buffs;
using Kesh.Simulation.Bullets;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;
using ModifierParamTypesE = Kesh.Content.Battle.Buffs.ParamValuesModifierEffectInfo.ModifierParamTypesE;

namespace Kesh.Simulation.Buffs.Effects;

// Effects that do nothing by themselves. They are asked when one of the unit's values is calculated, or when a bullet
// reaches the unit.

internal sealed class DamageModifierEffect(DamageModifierEffectInfo info, Buff buff) : EffectBase(buff), IDamageModifier
{
    public float GetDamageModifier() => EffectUtils.GetModValue(info.Modifier, Target.LevelIndex, info.LevelMod);
}

internal sealed class CastleDamageModifierEffect(CastleDamageModifierEffectInfo info, Buff buff)
    : EffectBase(buff), ICastleDamageModifier
{
    public float GetCastleDamageModifier() => EffectUtils.GetModValue(info.Modifier, Target.LevelIndex, info.LevelMod);
}

internal sealed class IncomeDamageModifierEffect(IncomeDamageModifierEffectInfo info, Buff buff)
    : EffectBase(buff), IIncomeDamageModifier
{
    public float GetIncomeDamageModifier(DamageKind kind) =>
        EffectUtils.GetModValue(info.Modifier, Target.LevelIndex, info.LevelMod);
}

internal sealed class IncomeKindedDamageModifierEffect(IncomeKindedDamageModifierEffectInfo info, Buff buff)
    : EffectBase(buff), IIncomeDamageModifier
{
    /// <summary>
    /// Damage of another kind gets the neutral factor 1 and so passes unchanged.
    /// </summary>
    public float GetIncomeDamageModifier(DamageKind kind) => kind == info.DamageKind
        ? EffectUtils.GetModValue(info.Modifier, Target.LevelIndex, info.LevelMod)
        : 1f;
}

internal sealed class SpeedModifierEffect(SpeedModifierEffectInfo info, Buff buff) : EffectBase(buff), ISpeedModifier
{
    public float GetSpeedModifier() => EffectUtils.GetModValue(info.Modifier, Target.LevelIndex, info.LevelMod);

    public bool IsRunning() => info.Running;
}

internal sealed class SpeedReplacerEffect(SpeedReplacerEffectInfo info, Buff buff) : EffectBase(buff), ISpeedReplacer
{
    /// <summary>
    /// Unlike the modifiers, this is a finished speed that doesn't depend on the unit's level.
    /// </summary>
    public float GetSpeed() => info.AbsoluteValue;
}

internal sealed class SetAttackSpeedEffect(SetAttackSpeedEffectInfo info, Buff buff) : EffectBase(buff), IAttackCooldown
{
    public float Cooldown => info.AttackCooldown;
}

internal sealed class IncomeBulletDamageModifierEffect(IncomeBulletDamageModifierEffectInfo info, Buff buff)
    : EffectBase(buff), IBulletApplier
{
    public void ApplyBulletPreCollision(BattleBullet bullet)
    {
        if (info.ApplyOnCollision)
        {
            ApplyModifier(bullet);
        }
    }

    /// <summary>
    /// Destroying the bullet is left to this second call, so that it is still alive between the
    /// damage change before the collision and this point.
    /// </summary>
    public void ApplyBulletPostCollision(BattleBullet bullet)
    {
        if (info.ApplyOnCollision && info.DestroyBullet)
        {
            bullet.Alive = false;
        }
    }

    public void ApplyBulletOnDestination(BattleBullet bullet)
    {
        if (info.ApplyOnDestination)
        {
            ApplyModifier(bullet);
            if (info.DestroyBullet)
            {
                bullet.Alive = false;
            }
        }
    }

    private void ApplyModifier(BattleBullet bullet)
    {
        // A negative modifier is raised to 0, so it can cancel the damage but not turn it into
        // healing. The product is rounded down: a factor of 0.5 turns 25 damage into 12.
        var factor = MathF.Max(0f, EffectUtils.GetModValue(info.Modifier, Target.LevelIndex, info.LevelMod));
        bullet.OverrideDamage = Rounding.Floor(factor * bullet.Damage);
        bullet.AllowBuffs = info.AllowBuffs;
    }
}

/// <summary>
/// Adds percentages of base values to the target's values. The base values are the target's own or the caster's.
/// </summary>
internal sealed class ParamValuesModifierEffect(ParamValuesModifierEffectInfo info, Buff buff)
    : EffectBase(buff), IParamValuesModifier
{
    /// <summary>
    /// Added before rounding down, so that 30 % of 100 is 30 instead of 29. It is too small to correct larger values:
    /// 30 % of 1000 is still 299.
    /// </summary>
    private const float Epsilon = 0.00001f;

    /// <summary>
    /// Chosen once, when the effect is created. A buff without a caster falls back to the target,
    /// so this is usable in either case.
    /// </summary>
    private readonly BattleUnit _paramCalcer = info.CalcOnTarget ? buff.Target : buff.Caster ?? buff.Target;

    public ParamValues GetParamValues()
    {
        var sum = default(ParamValues);
        foreach (var item in info.Items)
        {
            sum += GetParamValues(item);
        }

        return sum;
    }

    private ParamValues GetParamValues(ParamValuesModifierEffectInfo.ParamValuesItem item)
    {
        var values = _paramCalcer.BaseParams;
        // The three factors multiply each other, and the final 1 is taken off to leave only the
        // bonus. With Modifier 0.5, HpModifier 0.01, 50 HP and DamageModifier 0, this is 1.5 * 1.5
        // * 1 - 1 = 1.25.
        var share = ((item.Modifier + 1f)
            * ((item.HpModifier * values.Hp) + 1f)
            * ((item.DamageModifier * values.Damage) + 1f)) - 1f;
        // The level bonus is added after the multiplication and uses the caster's level, even if
        // the base values are the target's.
        share += Buff.CasterLevelIndex * item.LevelMod;
        // Each item fills one field and leaves the others at 0, so the caller can simply add them
        // up. HP and damage are rounded down per item: two items worth 1.5 HP each give 2 in
        // total, not 3.
        return item.ParamType switch
        {
            ModifierParamTypesE.HP => new(Rounding.Floor((values.Hp * share) + Epsilon), 0, 0f, 0f),
            ModifierParamTypesE.Damage => new(0, Rounding.Floor((values.Damage * share) + Epsilon), 0f, 0f),
            ModifierParamTypesE.Speed => new(0, 0, values.Speed * share, 0f),
            ModifierParamTypesE.AttackSpeed => new(0, 0, 0f, values.AttackSpeed * share),
            _ => throw new InvalidOperationException($"Unsupported ModifierParamTypesE: {item.ParamType}."),
        };
    }
}
