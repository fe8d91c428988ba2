/*
 * Tests units against the predicates of talents and effects, for both the caster and the target
 * checks of BattleTargetManager. Control narrows from a list of predicates to the conditions of
 * one predicate, and from there to a single test of either the relation to the caster or the
 * condition's record. A HasUnits condition calls back into fight.Targets, which evaluates nested
 * predicates here again. No results are kept between calls, so an answer reflects the units as
 * they are at that moment.
 */
using Kesh.Content.Battle.Targeting;
using Kesh.Simulation.Buffs;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Units;
using ConditionTypesE = Kesh.Content.Battle.Targeting.PredicateConditionItem.ConditionTypesE;
using ParityCheckTypeE = Kesh.Content.Battle.Targeting.UnitParityCondition.UnitConditionCheckTypeE;
using RelativeE = Kesh.Content.Battle.Targeting.RelativeCondition.RelativeConditionValueE;

namespace Kesh.Simulation.Targeting;

/// <summary>Evaluates the content's predicates, which test a unit from the point of view of a caster.</summary>
internal sealed class PredicateManager(FightState fight)
{
    /// <summary>
    /// The predicates are joined by "and", whatever joins the conditions inside them. An empty
    /// array passes.
    /// </summary>
    public bool Check(PredicateDef[] predicates, BattleUnit unit, BattleUnit? caster, BuffContext? context)
    {
        foreach (var predicate in predicates)
        {
            if (!Check(predicate, unit, caster, context))
            {
                return false;
            }
        }

        return true;
    }

    public bool Check(PredicateDef predicate, BattleUnit unit, BattleUnit? caster, BuffContext? context)
    {
        // "Or" is decided by the first condition that holds, "and" by the first that doesn't.
        foreach (var condition in predicate.Conditions)
        {
            if (Check(condition, unit, caster, context) == predicate.IsOr)
            {
                return predicate.IsOr;
            }
        }

        // No condition has decided the result. That means all of them held for "and", which
        // passes, or none held for "or", which fails. A predicate without conditions passes in
        // both cases.
        return !predicate.IsOr || predicate.Conditions.Length == 0;
    }

    /// <summary>
    /// A relation takes precedence, and the record is then ignored. Invert flips the result of
    /// either test, but a condition with neither relation nor record fails even when inverted. It
    /// therefore fails an "and" predicate and is passed over in an "or".
    /// </summary>
    private bool Check(ConditionDef condition, BattleUnit unit, BattleUnit? caster, BuffContext? context) =>
        condition.Relative != RelativeE.None
            ? IsRelative(condition.Relative, unit, caster) != condition.Invert
            : condition.Record is not null && Holds(condition, unit, caster, context) != condition.Invert;

    /// <summary>
    /// Kind must fit the type of the record, or the cast throws. ReferenceId is a buff group, a
    /// mechanic group or a card id, depending on Kind. UnitParity holds for even counts, so 0 and 2
    /// pass and 3 doesn't; odd counts need Invert. HasUnits doesn't look at the tested unit, just
    /// at the caster and the context.
    /// </summary>
    private bool Holds(ConditionDef condition, BattleUnit unit, BattleUnit? caster, BuffContext? context) =>
        condition.Kind switch
        {
            ConditionTypesE.Type => unit.Card.Type == ((TypeCondition)condition.Record!).Value,
            ConditionTypesE.BuffGroup => HoldsBuffOf(unit, condition.ReferenceId),
            ConditionTypesE.MechanicGroup => unit.Card.MechanicGroups.AsSpan().Contains(condition.ReferenceId),
            ConditionTypesE.UnitParity =>
                Count(condition.ReferenceId, ((UnitParityCondition)condition.Record!).CheckType, unit) % 2 == 0,
            ConditionTypesE.UnitCount => HasCount((UnitCountCondition)condition.Record!, condition.ReferenceId, unit),
            ConditionTypesE.BattleState => IsInState(((BattleStateCondition)condition.Record!).States, unit.State),
            ConditionTypesE.Channels => HasChannels((ChannelsStateCondition)condition.Record!, unit),
            ConditionTypesE.Interactor => context?.Interactor is { } interactor && ReferenceEquals(interactor, unit),
            ConditionTypesE.HasUnits => HasUnits((HasUnitsCondition)condition.Record!, condition, caster, context),
            ConditionTypesE.AttackType =>
                (int)unit.Card.Attack == (int)((AttackTypeCondition)condition.Record!).AttackType,
            _ => throw new InvalidOperationException($"No predicate condition for {condition.Kind}"),
        };

    /// <summary>
    /// Whether the unit has this relation to the caster. Without a caster, as for the modifiers of an adventure run,
    /// the unit counts as its own caster.
    /// </summary>
    private static bool IsRelative(RelativeE value, BattleUnit unit, BattleUnit? caster)
    {
        // Without a caster, Self, Same, Ally and Selfmate therefore hold, Enemy and Teammate
        // don't, and Mob still depends on the unit's team.
        caster ??= unit;
        return value switch
        {
            RelativeE.Mob => unit.Team == Team.Mob,
            RelativeE.Self => ReferenceEquals(unit, caster),
            RelativeE.Same => ReferenceEquals(unit.Card, caster.Card),
            RelativeE.Ally => unit.Team == caster.Team,
            RelativeE.Enemy => unit.Team != caster.Team,
            RelativeE.Selfmate => unit.Team == caster.Team && unit.IsSelfPlayerUnit == caster.IsSelfPlayerUnit,
            RelativeE.Teammate => unit.Team == caster.Team && unit.IsSelfPlayerUnit != caster.IsSelfPlayerUnit,
            _ => throw new InvalidOperationException($"Relative Condition Value {value} is not supported."),
        };
    }

    /// <summary>Whether the unit has a buff of this group. Buffs that haven't been activated yet count too.</summary>
    private static bool HoldsBuffOf(BattleUnit unit, int group) =>
        AnyOf(unit.BuffHolder.Buffs, group) || AnyOf(unit.BuffHolder.PendingBuffs, group);

    private static bool AnyOf(IReadOnlyList<Buff> buffs, int group)
    {
        for (var i = 0; i < buffs.Count; i++)
        {
            // A buff can belong to several groups, and one match is enough.
            if (buffs[i].Card.Groups.AsSpan().Contains(group))
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>
    /// Whether the list contains exactly this state. An entry <see cref="BattleUnitStatesE.Any"/> doesn't stand for all
    /// states here.
    /// </summary>
    private static bool IsInState(List<BattleUnitState> states, BattleUnitStatesE state)
    {
        foreach (var entry in states)
        {
            if (entry.Data.State == state)
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>
    /// All channels in Enabled must be open and all in Disabled closed. Channels in neither list
    /// don't matter, so two empty lists pass.
    /// </summary>
    private static bool HasChannels(ChannelsStateCondition condition, BattleUnit unit)
    {
        foreach (var channel in condition.Enabled)
        {
            if (!unit.IsChannelAllow(channel.Data.Channel))
            {
                return false;
            }
        }

        foreach (var channel in condition.Disabled)
        {
            if (unit.IsChannelAllow(channel.Data.Channel))
            {
                return false;
            }
        }

        return true;
    }

    /// <summary>
    /// The number must be exact: a Count of 2 isn't met by 3 units. The check type is converted by
    /// its number, so both enums must keep the same numbering.
    /// </summary>
    private bool HasCount(UnitCountCondition condition, int cardId, BattleUnit unit) =>
        Count(cardId, (ParityCheckTypeE)condition.CheckType, unit) == condition.Count;

    /// <summary>
    /// Counts the units with this card, including those that died in this frame. Units on the side of the tested unit
    /// count as allies.
    /// </summary>
    private int Count(int cardId, ParityCheckTypeE checkType, BattleUnit unit)
    {
        var count = 0;
        foreach (var other in fight.Units)
        {
            // A check type other than All or Ally counts the units of other teams. With 2 such
            // units on the tested unit's side and 3 elsewhere, All gives 5, Ally 2 and the
            // remaining case 3. The tested unit isn't left out if it has this card itself.
            if (other.Card.Id == cardId
                && (checkType == ParityCheckTypeE.All
                    || (checkType == ParityCheckTypeE.Ally) == (other.Team == unit.Team)))
            {
                count++;
            }
        }

        return count;
    }

    /// <summary>
    /// At least one unit is required even if the content gives a count of zero, because HasTargets
    /// would return true for zero without finding anybody.
    /// </summary>
    private bool HasUnits(HasUnitsCondition condition, ConditionDef def, BattleUnit? caster, BuffContext? context) =>
        fight.Targets.HasTargets(condition.Filter, def.Predicates, int.Max(1, condition.Count), caster, context);
}
