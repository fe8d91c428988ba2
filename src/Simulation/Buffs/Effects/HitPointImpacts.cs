/*
 * Changes hit points once, at the moment the buff starts. Each Activate first calls the base
 * method, which leaves an IImpactEffect inactive, so these effects alone don't keep a buff
 * running. Most then choose a reference unit, the target or the caster, whose damage, full hit
 * points and level determine the amount. UnitUtils or the target itself applies the result.
 * ImpactSums holds the sum that two of the damage effects share.
 */
using Kesh.Content.Battle.Buffs;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs.Effects;

// Effects that damage, heal or kill once. Their calculations look alike, but the results are rounded differently on
// purpose.

internal sealed class DamageImpactEffect(DamageImpactEffectInfo info, Buff buff) : EffectBase(buff), IImpactEffect
{
    public override void Activate(int frame)
    {
        base.Activate(frame);
        var reference = info.CalcOnTarget ? Target : Caster;
        var damage = info.Value;
        // Without a reference unit, the plain Value is dealt, with neither a level bonus nor the
        // switch to full hit points.
        if (reference is not null)
        {
            damage = Rounding.Add(damage, ImpactSums.Share(reference, info.DamagePercent, info.HpPercent));
            damage = damage <= 0
                ? Target.FullHp
                : EffectUtils.ApplyModToInt(damage, 0f, reference.LevelIndex, info.LevelMod);
        }

        UnitUtils.TakeDamage(Fight, damage, Caster, Target, DamageKind.Talent, frame);
    }
}

internal sealed class KindedDamageImpactEffect(KindedDamageImpactEffectInfo info, Buff buff)
    : EffectBase(buff), IImpactEffect
{
    public override void Activate(int frame)
    {
        base.Activate(frame);
        // Falls back to the target if there is no caster, so the level bonus and the full hit
        // points rule apply here in every case.
        var reference = info.CalcOnTarget ? Target : Caster ?? Target;
        var damage = Rounding.Add(info.Value, ImpactSums.Share(reference, info.DamagePercent, info.HpPercent));
        // Only the bonus is rounded, and to the nearest number. With 31 damage, level index 1 and
        // a LevelMod of 0.25, the bonus of 7.75 becomes 8 and the result is 39. DamageImpactEffect
        // rounds 38.75 down to 38.
        damage = damage <= 0
            ? Target.FullHp
            : Rounding.Add(
                damage, Rounding.Nearest(EffectUtils.GetModValue(0f, reference.LevelIndex, info.LevelMod) * damage));
        UnitUtils.TakeDamage(Fight, damage, Caster, Target, info.DamageKind, frame);
    }
}

/// <summary>
/// Deals the same damage to all units of the target's side around a point. If the calculated damage is 0, the units
/// aren't hurt. In contrast, <see cref="DamageImpactEffect"/> then deals as much damage as the target's full hit
/// points.
/// </summary>
internal sealed class DamageAoeImpactEffect(DamageAoeImpactEffectInfo info, Buff buff) : EffectBase(buff), IImpactEffect
{
    public override void Activate(int frame)
    {
        base.Activate(frame);
        var reference = info.CalcDamageOnTarget ? Target : Caster;
        var damage = info.Value;
        if (reference is not null)
        {
            // The cast makes the sum 64 bits wide, so two large shares can't overflow before
            // Rounding.Add. Unlike in ImpactSums, negative percentages count and lower the damage.
            damage = Rounding.Add(damage, (long)Rounding.Nearest(
                info.DamagePercent * reference.GetDamage(reference.TriggerData.SubUnitDeathCount))
                + Rounding.Nearest(info.HpPercent * reference.FullHp));
            if (damage > 0)
            {
                damage = Rounding.Add(damage, Rounding.Nearest(
                    EffectUtils.GetModValue(0f, reference.LevelIndex, info.LevelMod) * damage));
            }
        }

        // A position in the context takes precedence over both units. The caster's position is
        // used only if there is a caster and the record doesn't ask for the target's.
        var centre = Buff.Context?.LogicPosition
            ?? (info.CalcPositionOnTarget || Caster is null ? Target : Caster).LogicPosition;
        var victims = Fight.Lists.Rent();
        // The victims are collected before anyone is hurt, so deaths during the loop don't change
        // who is hit. The radius is given in slots and converted to field units.
        Fight.Targets.Filter(
            new() { Team = Target.Team, LogicPosition = centre, NearTo = info.Radius * Fight.Field.SlotHeight }, victims);
        foreach (var victim in victims)
        {
            UnitUtils.TakeDamage(Fight, damage, Caster, victim, DamageKind.Talent, frame);
        }

        Fight.Lists.Return(victims);
    }
}

internal sealed class HealImpactEffect(HealImpactEffectInfo info, Buff buff) : EffectBase(buff), IImpactEffect
{
    public override void Activate(int frame)
    {
        base.Activate(frame);
        var reference = info.CalcOnTarget ? Target : Caster;
        var heal = info.Value;
        if (reference is not null)
        {
            // The level bonus is a share of the full hit points, not of the heal. With Value 10,
            // PercentValue 0.25, 200 full hit points, level index 2 and a LevelMod of 0.125, the
            // heal is 10 + 50 + 50 = 110.
            heal = Rounding.Add(heal, (long)Rounding.Nearest(info.PercentValue * reference.FullHp)
                + Rounding.Nearest(
                    EffectUtils.GetModValue(0f, reference.LevelIndex, info.LevelMod) * reference.FullHp));
        }

        Target.Heal(Caster, heal);
        // Comes after the heal, so that talents triggered by it see the new hit points. It is
        // called even if the heal was 0.
        Fight.Talents.TryCast(TriggersE.OnHeal, Target, null);
    }
}

internal sealed class KillImpactEffect(Buff buff) : EffectBase(buff), IImpactEffect
{
    public override void Activate(int frame)
    {
        base.Activate(frame);
        UnitUtils.Kill(Fight, Caster, Target, frame);
    }
}

internal static class ImpactSums
{
    /// <summary>
    /// Returns a share of the unit's attack damage plus a share of its full hit points. Shares below 0 count as 0.
    /// </summary>
    public static int Share(BattleUnit unit, float damagePercent, float hpPercent)
    {
        var sum = 0L;
        if (damagePercent > 0f)
        {
            sum += Rounding.Nearest(damagePercent * unit.GetDamage(unit.TriggerData.SubUnitDeathCount));
        }

        if (hpPercent > 0f)
        {
            sum += Rounding.Nearest(hpPercent * unit.FullHp);
        }

        // Brings the 64-bit sum back to an int. The result is 0 if neither percentage is positive,
        // which callers with a Value of 0 turn into full hit points.
        return Rounding.Add(0, sum);
    }
}
