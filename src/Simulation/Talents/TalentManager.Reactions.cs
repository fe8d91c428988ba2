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
        return TryReact(TriggersE.OnDamageEnemy, unit, enemy)
            || TryReact(TriggersE.DamageEnemyOnRun, unit, enemy)
            || (takenDamage >= 1 && TryCast(TriggersE.OnDamage, enemy, null));
    }

    public void OnBattleUnitDead(BattleUnit unit)
    {
        TryReact(TriggersE.OnDeath, unit, unit.Killer);
        OnColumnLeaveUnit(unit, unit.LogicCoords.Col, unit.Team);
        if (unit.Card.SubunitsNumber > 1)
        {
            fight.OnSubUnitDeath(new(1, unit, unit.Killer));
        }

        foreach (var other in fight.Units)
        {
            if (ReferenceEquals(other.AttackTarget, unit) && !ReferenceEquals(other, unit))
            {
                TryReact(TriggersE.OnDeathAttackTarget, other, unit);
            }
        }
    }

    public void OnUnitChangeCol(in UnitChangeColInfo info) =>
        OnColumnLeaveUnit(info.Unit, info.PrevCol, info.Unit.Team);

    public void OnBattleSubUnitDeath(in BattleSubUnitDeathInfo info)
    {
        info.Unit.TriggerData.SubUnitDeathCount = info.Count;
        TryReact(TriggersE.OnSubunitDeath, info.Unit, info.Killer);
    }

    public void OnBuffRemoved(Buff buff)
    {
        // A buff that never got as far has no target.
        if (buff.Target is { } target && target.State != BattleUnitStatesE.Dead)
        {
            TryReact(TriggersE.OnBuffGroupRemoved, target, null, buff.Card.Groups);
        }
    }

    /// <summary>Tries the talents of a unit that answer to what has just happened to it.</summary>
    /// <param name="trigger">What happened.</param>
    /// <param name="unit">To whom.</param>
    /// <param name="interactor">Who else had to do with it.</param>
    /// <param name="buffGroups">Groups of the buff that it lost.</param>
    public bool TryReact(TriggersE trigger, BattleUnit unit, BattleUnit? interactor, int[]? buffGroups = null)
    {
        if (!unit.HasTalent(trigger) || !unit.CanUseTalent(fight.Frame))
        {
            return false;
        }

        var context = fight.Buffs.RentContext();
        context.Describe(unit, interactor, buffGroups);
        var cast = TryCast(trigger, unit, context);
        fight.Buffs.LetGo(context);
        return cast;
    }

    /// <summary>Whoever is left alone in a column by this may have a talent for it.</summary>
    private void OnColumnLeaveUnit(BattleUnit gone, int col, Team team)
    {
        BattleUnit? left = null;
        foreach (var unit in fight.Columns.In(col, team).Units)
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
