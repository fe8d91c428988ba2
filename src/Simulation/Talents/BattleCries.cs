using Kesh.Simulation.Definitions;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Talents;

/// <summary>
/// Plans the battle cries at the start of a fight. All of one priority start together; the next ones follow when the
/// last of them has had its effect.
/// </summary>
internal static class BattleCries
{
    /// <summary>Frames before the first cries, between priorities, and before the fight itself.</summary>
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
        // Stable: within one priority and round the units keep their order.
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
