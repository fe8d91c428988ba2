using Kesh.Simulation.Definitions;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Talents;

/// <summary>
/// Schedules the battle cries, the talents that units cast before they start to fight. Cries with the same priority
/// start together. The next priority starts after all earlier cries have had their effect.
/// </summary>
internal static class BattleCries
{
    /// <summary>Number of frames before the first cries, between two priorities, and before the fight itself.</summary>
    private const int Pause = 3;

    public static void Schedule(List<BattleUnit> units)
    {
        var cries = new List<(BattleUnit Unit, TalentDef Talent)>();
        foreach (var unit in units)
        {
            unit.SetState(BattleUnitStatesE.Spawn, 0);
            foreach (var talent in unit.Talents)
            {
                if (talent.Trigger == TriggersE.BattleCry)
                {
                    cries.Add((unit, talent));
                }
            }
        }

        var groupFrame = Pause;
        var applyEnd = 0;
        var lastFrame = 0;
        int? priority = null;
        // The sort is stable, so the units keep their order within one priority and round.
        foreach (var (unit, talent) in cries.OrderByDescending(c => c.Talent.Priority).ThenBy(c => c.Unit.SummonRoundIndex))
        {
            if (priority is not null && priority != talent.Priority)
            {
                groupFrame += applyEnd + Pause;
                applyEnd = 0;
            }

            priority = talent.Priority;
            unit.BattleCryQueue.Enqueue(new(groupFrame, talent));
            applyEnd = int.Max(applyEnd, talent.ApplyDelayFrames);
            lastFrame = int.Max(lastFrame, groupFrame + talent.CastFrames);
        }

        foreach (var unit in units)
        {
            unit.SetState(BattleUnitStatesE.BattleCry, 0);
            unit.LastBattleCryFrame = lastFrame;
            unit.StartFightFrame = lastFrame + Pause;
        }
    }
}
