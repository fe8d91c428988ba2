using Kesh.Content.Battle.Buffs;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs.Effects;

/// <summary>
/// Deals damage back when the unit is hit with one kind of damage. The reflected amount is calculated from the hit's
/// damage before any <see cref="IIncomeDamageModifier"/> changes it.
/// </summary>
internal sealed class DamageReflectEffect(DamageReflectEffectInfo info, Buff buff) : EffectBase(buff)
{
    private int _lastFrame;

    public override void Activate(int frame)
    {
        base.Activate(frame);
        _lastFrame = frame;
        Target.DamageTaken += Reflect;
    }

    public override void Tick(int frame) => _lastFrame = frame;

    public override void Deactivate(bool clear)
    {
        Target.DamageTaken -= Reflect;
        base.Deactivate(clear);
    }

    private void Reflect(BattleUnit? dealer, int damage, DamageKind kind)
    {
        // Don't reflect reflected damage. Otherwise two units with this effect might never stop hurting each other.
        if (kind != info.DamageKind || dealer is null || Fight.IsReflecting)
        {
            return;
        }

        var value = (info.PercentValue * damage) + info.Value;
        var reflected = EffectUtils.ApplyModToInt(value, 0f, Target.LevelIndex, info.LevelMod);
        Fight.Events.BuffReacted(Buff, dealer);
        Fight.IsReflecting = true;
        try
        {
            UnitUtils.TakeDamage(Fight, reflected, Target, dealer, DamageKind.Talent, _lastFrame);
        }
        finally
        {
            Fight.IsReflecting = false;
        }
    }
}
