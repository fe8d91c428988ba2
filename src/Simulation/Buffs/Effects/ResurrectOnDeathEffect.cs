using Kesh.Content.Battle.Buffs;
using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Buffs.Effects;

/// <summary>Revives the unit once. The unit dies first, so that other units can react to its death.</summary>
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
            // A killed unit may have no figures left. Restore one, because otherwise a unit of several figures would
            // deal no damage.
            Target.SetAliveSubunits(1);
        }

        Active = false;
        Fight.Events.BuffReacted(Buff, Target);
    }
}
