using Kesh.Simulation.Buffs;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Talents;

/// <summary>
/// Reactions to what happens to units, such as hits, deaths, being left alone in a column, and lost buffs.
/// </summary>
internal sealed partial class TalentManager
{
    /// <summary>Called when the round's units are on the field, before the first frame.</summary>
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

    /// <summary>
    /// Called after a hit on a unit if the attacker is known. Returns whether a talent was cast in response. If so, the
    /// ordinary effect of a hit isn't shown.
    /// </summary>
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
        if (buff.Target is { } target && target.State != BattleUnitStatesE.Dead)
        {
            TryReact(TriggersE.OnBuffGroupRemoved, target, null, buff.Card.Groups);
        }
    }

    /// <summary>Tries the talents with which a unit reacts to something that has just happened.</summary>
    /// <param name="interactor">The other unit in the event, if any.</param>
    /// <param name="buffGroups">Groups of the buff that the unit has lost, if that is the event.</param>
    public bool TryReact(TriggersE trigger, BattleUnit unit, BattleUnit? interactor, int[]? buffGroups = null)
    {
        if (!unit.HasTalent(trigger) || !unit.CanUseTalent(fight.Frame))
        {
            return false;
        }

        var context = new BuffContext
        {
            LogicCoords = unit.LogicCoords,
            LogicPosition = unit.LogicPosition,
            Interactor = interactor,
            BuffGroups = buffGroups,
        };
        return TryCast(trigger, unit, context);
    }

    /// <summary>
    /// Called when a unit has died or left a column. If only one other unit of its team is left there, tries that
    /// unit's talents for being alone.
    /// </summary>
    private void OnColumnLeaveUnit(BattleUnit gone, int col, Team team)
    {
        BattleUnit? left = null;
        foreach (var unit in fight.Columns.In(col))
        {
            if (unit.Team == team && !ReferenceEquals(unit, gone))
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
