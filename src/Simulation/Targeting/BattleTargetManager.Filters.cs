/*
 * Turns the content's target filters into lists of candidate units. A talent's filters are run one
 * by one and merged without duplicates, and each filter becomes either a UnitQuery, which is
 * tested against the fight's units, or a direct pick such as the attack target or the interactor.
 * The methods append to the list they are given, so callers must clear it first. Apart from the
 * attack search, health and predicates aren't tested here: BattleTargetManager does that
 * afterwards with CheckTarget.
 */
using Kesh.Content.Battle.Targeting;
using Kesh.Simulation.Buffs;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Targeting;

/// <summary>The content's filters, which find the units that could be targets.</summary>
internal sealed partial class BattleTargetManager
{
    /// <summary>Appends all units that match the query, in the order of the fight's list.</summary>
    public void Filter(in UnitQuery query, List<BattleUnit> found)
    {
        var rows = fight.Field.Rows;
        // A query for exactly one column needs to look at that column's units alone. With
        // DeltaCols, other columns can match too, so the whole list is searched.
        if (query.Col is { } col && query.DeltaCols is null)
        {
            foreach (var unit in fight.Columns.In(col))
            {
                if (query.Passes(unit, rows))
                {
                    found.Add(unit);
                }
            }

            return;
        }

        foreach (var unit in fight.Units)
        {
            if (query.Passes(unit, rows))
            {
                found.Add(unit);
            }
        }
    }

    private void FilterTalent(TalentDef talent, BattleUnit? caster, BuffContext? context, List<BattleUnit> found)
    {
        var filters = talent.Conf.TargetFilters;
        // Without a list of filters, the single TargetFilter applies, and it has no count of its
        // own.
        if (filters.Count == 0)
        {
            Filter(talent.Conf.TargetFilter, caster, context, found);
            return;
        }

        var candidates = fight.Lists.Rent();
        foreach (var entry in filters)
        {
            // The rented list is reused, and Filter only appends. Without this, candidates of the
            // previous entry would be offered again under this entry's count.
            candidates.Clear();
            Filter(entry.Filter, caster, context, candidates);
            // A Count of zero or less takes all candidates. Units that an earlier entry has found
            // don't use up the count: with Count 2, candidates A, B and C, and A already found, B
            // and C are added. The count is applied in candidate order, before CheckTarget has
            // looked at the units.
            var left = entry.Count > 0 ? int.Min(entry.Count, candidates.Count) : candidates.Count;
            for (var i = 0; i < candidates.Count && left > 0; i++)
            {
                if (!found.Contains(candidates[i]))
                {
                    found.Add(candidates[i]);
                    left--;
                }
            }
        }

        fight.Lists.Return(candidates);
    }

    private void Filter(TargetFilters filter, BattleUnit? caster, BuffContext? context, List<BattleUnit> found)
    {
        // The place of the event takes precedence over the caster's own. HasTargets passes no
        // context for this reason, to measure from the caster. With neither, the search starts at
        // cell 0, 0.
        var cell = context?.LogicCoords ?? caster?.LogicCoords ?? new Coords(0, 0);
        var position = context?.LogicPosition ?? caster?.LogicPosition ?? default;
        switch (filter.Data)
        {
            case TargetFilters.CellsTargetFilterInfo info:
                Filter(new UnitQuery { Cells = info.Cells }, found);
                break;
            case TargetFilters.RelativeCellsTargetFilterInfo info:
                Filter(new UnitQuery { Origin = cell, Mirror = info.Mirror, Cells = info.Cells }, found);
                break;
            case TargetFilters.ColumnsTargetFilterInfo info:
                Filter(Forward(info.Forward, new() { Col = cell.Col, DeltaCols = info.Cols }), found);
                break;
            case TargetFilters.RowsTargetFilterInfo info:
                Filter(new UnitQuery { Row = cell.Row, DeltaRows = info.Rows }, found);
                break;
            case TargetFilters.NearTargetFilter info:
                Filter(Forward(info.Forward, new() { LogicPosition = position, NearTo = Rows(info.Distance) }), found);
                break;
            case TargetFilters.FarTargetFilter info:
                Filter(Forward(info.Forward, new() { LogicPosition = position, FarFrom = Rows(info.Distance) }), found);
                break;
            case TargetFilters.NearColumnTargetFilter info:
                // Col is set without DeltaCols, so the query takes the short way through a single
                // column.
                Filter(
                    Forward(info.Forward, new()
                    {
                        Col = cell.Col, LogicPositionY = position.Y, NearTo = Rows(info.Distance),
                    }),
                    found);
                break;
            case TargetFilters.FarColumnTargetFilter info:
                Filter(
                    Forward(info.Forward, new()
                    {
                        Col = cell.Col, LogicPositionY = position.Y, FarFrom = Rows(info.Distance),
                    }),
                    found);
                break;
            case TargetFilters.AttackTargetFilter:
                // FilterAttack measures from the caster itself, so a position in the context has
                // no effect here. It yields one unit at most.
                if (caster is not null && FilterAttack(caster).Target is { } target)
                {
                    found.Add(target);
                }

                break;
            case TargetFilters.NewCollisionsTargetFilter:
                if (caster is not null)
                {
                    found.AddRange(caster.NewCollisions);
                }

                break;
            case TargetFilters.InteractorTargetFilter:
                if (context?.Interactor is { } interactor)
                {
                    found.Add(interactor);
                }

                break;
            case null or TargetFilters.AllTargetFilterInfo:
                // A filter without data counts as one for all units. Dead units that are still in
                // the list are included, and CheckTarget drops them later unless the unit is the
                // caster itself.
                found.AddRange(fight.Units);
                break;
            default:
                throw new InvalidOperationException($"Unsupported TargetFiltersE.{filter.TargetFilterType}");
        }

        // Content gives distances in rows, while positions are in field units: a distance of 2
        // becomes twice the slot height.
        float Rows(float distance) => distance * fight.Field.SlotHeight;

        // Forward means up for casters on Blue's side, and down for all others.
        UnitQuery Forward(bool only, UnitQuery query)
        {
            if (only)
            {
                query.ForwardPositionY = position.Y;
                // Without a caster, the team counts as Mob, so forward is down.
                query.ForwardInvert = (caster?.Team ?? Team.Mob) != Team.Blue;
            }

            return query;
        }
    }
}
