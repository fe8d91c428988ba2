using Kesh.Content.Battle.Buffs;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs.Effects;

/// <summary>Strikes back at whoever hurts the unit, measured by the blow as it was dealt.</summary>
internal sealed class DamageReflectEffect(DamageReflectEffectInfo info, Buff buff) : EffectBase(buff)
{
    private Action<BattleUnit?, int, DamageKind>? _listener;
    private int _lastFrame;

    public override void Activate(int frame)
    {
        base.Activate(frame);
        _lastFrame = frame;
        Target.DamageTaken += _listener = Reflect;
    }

    public override void Tick(int frame) => _lastFrame = frame;

    public override void Deactivate(bool clear)
    {
        Target.DamageTaken -= _listener;
        base.Deactivate(clear);
    }

    private void Reflect(BattleUnit? dealer, int damage, DamageKind kind)
    {
        // What was reflected once is not reflected again: two such units would never come to an end.
        if (kind != info.DamageKind || dealer is null || Fight.IsReflecting)
        {
            return;
        }

        var value = (info.PercentValue * damage) + info.Value;
        var reflected = EffectUtils.ApplyModToInt(value, 0f, Target.LevelIndex, info.LevelMod);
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
