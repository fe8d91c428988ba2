using Kesh.Content.Battle.Buffs;
using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Buffs.Effects;

/// <summary>Brings the unit back once. It dies first, with everything that others do about a death.</summary>
internal sealed class ResurrectOnDeathEffect(ResurrectOnDeathEffectInfo info, Buff buff) : EffectBase(buff)
{
    public override void Tick(int frame)
    {
        if (!Active || Target.Hp > 0)
        {
            return;
        }

        Target.SetState(BattleUnitStatesE.Dead, frame);
        Fight.Talents.OnBattleUnitDead(Target);
        var hp = Rounding.Floor(info.HpPercent * Target.FullHp);
        Target.SetState(BattleUnitStatesE.Spawn, frame);
        Target.Heal(Caster, hp - Target.Hp);
        if (Target.AliveSubunits == 0)
        {
            // A kill takes all figures, and a unit of none could not hurt anybody.
            Target.SetAliveSubunits(1);
        }

        Active = false;
    }
}
