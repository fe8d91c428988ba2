using Kesh.Simulation.Buffs;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Talents;

/// <summary>What happens to units and sets talents off: hits, deaths, empty columns, lost buffs.</summary>
internal sealed partial class TalentManager
{
    /// <summary>The round's units stand on the field; the fight hasn't begun yet.</summary>
    public void BattleUnitsReady()
    {
        foreach (var unit in fight.Units)
        {
            if (unit.HasTalent(TriggersE.ColumnAlone) && !fight.Targets.HasCompany(unit))
            {
                TryCast(TriggersE.ColumnAlone, unit, null);
            }
        }
    }

    /// <summary>A unit has hit an enemy. True when a talent was cast, which then has an effect of its own to show.</summary>
    public bool OnDamageEnemy(BattleUnit unit, BattleUnit enemy, int takenDamage)
    {
        if (enemy.Team == Team.Mob)
        {
            return false;
        }

        unit.TriggerData.LastEnemy = enemy;
        if (unit.HasTalent(TriggersE.OnDamageEnemy) || unit.HasTalent(TriggersE.DamageEnemyOnRun))
        {
            var context = BuffContext.Create(unit, enemy);
            if (TryCast(TriggersE.OnDamageEnemy, unit, context) || TryCast(TriggersE.DamageEnemyOnRun, unit, context))
            {
                return true;
            }
        }

        return takenDamage >= 1 && TryCast(TriggersE.OnDamage, enemy, null);
    }

    public void OnBattleUnitDead(BattleUnit unit)
    {
        if (unit.HasTalent(TriggersE.OnDeath))
        {
            TryCast(TriggersE.OnDeath, unit, BuffContext.Create(unit, unit.Killer));
        }

        OnColumnLeaveUnit(unit, unit.LogicCoords.Col, unit.Team);
        if (unit.Card.SubunitsNumber > 1)
        {
            fight.OnSubUnitDeath(new(1, unit, unit.Killer));
        }

        foreach (var other in fight.Units)
        {
            if (ReferenceEquals(other.AttackTarget, unit)
                && other.HasTalent(TriggersE.OnDeathAttackTarget)
                && !ReferenceEquals(other, unit))
            {
                TryCast(TriggersE.OnDeathAttackTarget, other, BuffContext.Create(other, unit));
            }
        }
    }

    public void OnUnitChangeCol(in UnitChangeColInfo info) =>
        OnColumnLeaveUnit(info.Unit, info.PrevCol, info.Unit.Team);

    public void OnBattleSubUnitDeath(in BattleSubUnitDeathInfo info)
    {
        info.Unit.TriggerData.SubUnitDeathCount = info.Count;
        if (info.Unit.HasTalent(TriggersE.OnSubunitDeath))
        {
            TryCast(TriggersE.OnSubunitDeath, info.Unit, BuffContext.Create(info.Unit, info.Killer));
        }
    }

    public void OnBuffRemoved(Buff buff)
    {
        // A buff that never got as far has no target.
        if (buff.Target is { } target
            && target.State != BattleUnitStatesE.Dead
            && target.HasTalent(TriggersE.OnBuffGroupRemoved))
        {
            TryCast(TriggersE.OnBuffGroupRemoved, target, BuffContext.Create(target, buffGroups: buff.Card.Groups));
        }
    }

    /// <summary>Whoever is left alone in a column by this may have a talent for it.</summary>
    private void OnColumnLeaveUnit(BattleUnit gone, int col, Team team)
    {
        BattleUnit? left = null;
        foreach (var unit in fight.Columns.In(col, team))
        {
            if (!ReferenceEquals(unit, gone))
            {
                if (left is not null)
                {
                    return;
                }

                left = unit;
            }
        }

        if (left is not null)
        {
            TryCast(TriggersE.ColumnAlone, left, null);
        }
    }
}
