/*
 * Swaps the positions of units found by two separate searches when the buff is activated. Both
 * searches start from the buff's target and share the limit UnitsCount. The results are paired by
 * index, and Move shows the visual effect before it makes each unit jump.
 */
using Kesh.Content.Battle.Buffs;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs.Effects;

/// <summary>Makes pairs of units change places.</summary>
internal sealed class SwitchUnitsEffect(SwitchUnitsEffectInfo info, EffectDef def, Buff buff) : EffectBase(buff)
{
    public override void Activate(int frame)
    {
        base.Activate(frame);
        var first = Fight.Lists.Rent();
        var second = Fight.Lists.Rent();
        Find(info.FirstUnits, def.First, first);
        Find(info.SecondUnits, def.Second, second);
        // Units without a partner stay where they are: of 3 and 2 found units, two pairs are
        // swapped.
        for (var i = 0; i < first.Count && i < second.Count; i++)
        {
            var (a, b) = (first[i], second[i]);
            if (!ReferenceEquals(a, b))
            {
                // Saved before the first move, because b needs the place that a is about to leave.
                var place = a.LogicPosition;
                Move(a, b.LogicPosition);
                Move(b, place);
            }
        }

        Fight.Lists.Return(second);
        Fight.Lists.Return(first);
    }

    private void Find(SwitchUnitsEffectInfo.SwitchUnitInfo search, PredicateDef[] predicates, List<BattleUnit> found) =>
        Fight.Targets.SetTargets(
            search.TargetFilter, predicates, search.TargetSort, info.UnitsCount, Target, null, found);

    private void Move(BattleUnit unit, LogicPoint position)
    {
        Fight.PlaceFx(new(info.AllyFx, info.EnemyFx), unit, unit);
        Fight.Jump(unit, Fight.GetCoordsOnField(position), position, unit.LogicCoords.Col, Buff);
    }
}
