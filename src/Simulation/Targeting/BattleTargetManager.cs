using System.Runtime.InteropServices;
using Kesh.Content.Battle.Targeting;
using Kesh.Simulation.Buffs;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Targeting;

/// <summary>Chooses the targets of attacks, talents, predicates and effects.</summary>
internal sealed partial class BattleTargetManager(FightState fight)
{
    private readonly UnitColumns _columns = fight.Columns;
    private readonly TargetSorter _sorter = new(fight);
    private readonly float _height = fight.Field.SlotHeight;
    private readonly int _rows = fight.Field.Rows;
    private readonly float _queueOffset = fight.Content.UnitsVerticalOffset;

    /// <summary>Returns the point at which the unit's attacks hit the enemy's castle.</summary>
    public LogicPoint GetCastleAttackLogicPoint(BattleUnit unit) =>
        fight.Field.GetLogicPosition(unit.LogicTargetCoords) + (unit.LogicDirection * fight.Field.SlotHeight * 0.5f);

    public void SetAttackTarget(BattleUnit unit) =>
        (unit.AttackTarget, unit.NextAttackDistance) = FilterAttack(unit);

    /// <summary>
    /// Returns the nearest enemy ahead within reach, or null, and the distance that the unit still has to walk.
    /// </summary>
    /// <remarks>
    /// The distance may belong to another enemy. It is measured to the enemy ahead that comes last in the fight's list,
    /// or to the castle if no enemy is ahead.
    /// </remarks>
    public (BattleUnit? Target, float Distance) FilterAttack(BattleUnit unit)
    {
        var (card, team, col, reach) = (unit.Card, unit.Team, unit.LogicCoords.Col, unit.Card.ColumnReach);
        // A search in several columns goes through all units, because their order matters.
        var units = reach == 0 ? _columns.In(col) : CollectionsMarshal.AsSpan(fight.Units);
        var (y, forward) = (unit.LogicPosition.Y, unit.LogicDirection.Y);
        var rowsReach = card.AttackDistance * _height;
        var ahead = new Stretch(y, y + (forward * _rows * _height));
        var near = new Stretch(y, y + (((_queueOffset * unit.SamePositionUnitsCount) + rowsReach) * forward));

        BattleUnit? target = null;
        var nearest = float.MaxValue;
        // For the castle, the reach in rows is used as if it were in field units.
        var distance = MathF.Abs(GetCastleAttackLogicPoint(unit).Y - y) - card.AttackDistance;
        foreach (var enemy in units)
        {
            if (enemy.Team != team
                && int.Abs(enemy.LogicCoords.Col - col) <= reach
                && enemy.Hp >= 1
                && enemy.IsChannelAllow(BattleUnitChannelsE.AttackReceiver)
                && ahead.Contains(enemy.LogicPosition.Y))
            {
                var away = MathF.Abs(y - enemy.LogicPosition.Y);
                distance = away - rowsReach;
                if (away < nearest && near.Contains(enemy.LogicPosition.Y))
                {
                    (target, nearest) = (enemy, away);
                }
            }
        }

        return (target, distance);
    }

    /// <summary>
    /// Fills the list with a talent's targets and copies them to the context. Returns false if there aren't enough
    /// targets.
    /// </summary>
    public bool SetTalentTargets(TalentDef talent, BattleUnit? caster, BuffContext? context, List<BattleUnit> targets)
    {
        targets.Clear();
        FilterTalent(talent, caster, context, targets);
        var kept = 0;
        for (var i = 0; i < targets.Count; i++)
        {
            if (CheckTarget(talent, caster, targets[i], context))
            {
                targets[kept++] = targets[i];
            }
        }

        targets.RemoveRange(kept, targets.Count - kept);
        if (kept < talent.Conf.MinTargetCount)
        {
            targets.Clear();
            return false;
        }

        TakeFirst(talent.Conf.TargetCount, talent.Conf.TargetSort, caster, context, targets);
        if (targets.Count == 0)
        {
            return false;
        }

        if (context is not null)
        {
            context.Targets.Clear();
            context.Targets.AddRange(targets);
        }

        return true;
    }

    /// <summary>Fills the list with the targets of an effect that searches for them itself.</summary>
    public void SetTargets(
        TargetFilters filter,
        PredicateDef[] predicates,
        TargetSorts sort,
        int count,
        BattleUnit? caster,
        BuffContext? context,
        List<BattleUnit> targets)
    {
        targets.Clear();
        Filter(filter, caster, context, targets);
        targets.RemoveAll(unit => !CheckTarget(predicates, caster, unit, context));
        TakeFirst(count, sort, caster, context, targets);
    }

    /// <summary>
    /// Whether at least <paramref name="count"/> valid targets pass the filter and the predicates. The filter measures
    /// from the caster, even if the context has a position of its own.
    /// </summary>
    public bool HasTargets(
        TargetFilters filter, PredicateDef[] predicates, int count, BattleUnit? caster, BuffContext? context)
    {
        var candidates = fight.Lists.Rent();
        Filter(filter, caster, null, candidates);
        var found = 0;
        for (var i = 0; i < candidates.Count && found < count; i++)
        {
            if (CheckTarget(predicates, caster, candidates[i], context))
            {
                found++;
            }
        }

        fight.Lists.Return(candidates);
        return found >= count;
    }

    /// <summary>Whether another unit of the same side is in the unit's column.</summary>
    public bool HasCompany(BattleUnit unit)
    {
        foreach (var other in _columns.In(unit.LogicCoords.Col))
        {
            if (other.Team == unit.Team && !ReferenceEquals(other, unit))
            {
                return true;
            }
        }

        return false;
    }

    public bool CheckTarget(TalentDef talent, BattleUnit? caster, BattleUnit target, BuffContext? context) =>
        CheckTarget(talent.TargetPredicates, caster, target, context)
        && fight.Predicates.Check(talent.TargetPredicate, target, caster, context);

    public bool CheckCaster(TalentDef talent, BattleUnit? caster, BuffContext? context) =>
        caster is null
        || ((caster.Hp > 0 || talent.Trigger is TriggersE.OnDeath or TriggersE.OnSubunitDeath)
            && fight.Predicates.Check(talent.CasterPredicate, caster, caster, context)
            && fight.Predicates.Check(talent.CasterPredicates, caster, caster, context));

    private bool CheckTarget(PredicateDef[] predicates, BattleUnit? caster, BattleUnit target, BuffContext? context) =>
        (ReferenceEquals(target, caster) || (target.Hp > 0 && target.IsChannelAllow(BattleUnitChannelsE.TalentReceiver)))
        && fight.Predicates.Check(predicates, target, caster, context);

    /// <summary>
    /// Keeps only the first targets in the given order if there are more than needed. Otherwise, the list isn't sorted.
    /// </summary>
    private void TakeFirst(
        int count, TargetSorts sort, BattleUnit? caster, BuffContext? context, List<BattleUnit> targets)
    {
        if (count > 0 && count < targets.Count)
        {
            _sorter.TakeFirst(count, sort, context?.LogicPosition ?? caster?.LogicPosition ?? default, targets);
        }
    }
}
