namespace Kesh.Simulation;

/// <summary>Makes the mobs of a finished round match the master's.</summary>
internal sealed class MobsSync(FightState fight)
{
    public void Run(IReadOnlyList<(int Id, int Hp)> master)
    {
        var hitPoints = new Dictionary<int, int>();
        foreach (var (id, hp) in master)
        {
            if (hp > 0)
            {
                hitPoints[id] = hp;
            }
        }

        foreach (var mob in fight.Mobs.ToArray())
        {
            if (!hitPoints.TryGetValue(mob.UniqId, out var hp))
            {
                Log($"#mob# Remove dead mob {mob.Code}");
                fight.Mobs.Remove(mob);
                fight.Units.Remove(mob);
                mob.Dispose();
            }
            else if (hp != mob.Hp)
            {
                Log($"#mob# Sync {mob.Code} hp: {mob.Hp} -> {hp}");
                mob.Return(int.Min(hp, mob.FullHp));
            }
        }

        foreach (var mob in fight.DeadMobs)
        {
            if (hitPoints.TryGetValue(mob.UniqId, out var hp))
            {
                Log($"#mob# Restore dead mob {mob.Code}");
                // Release the mob's old view, because it may still be showing the mob's death.
                mob.Dispose();
                fight.FadingUnits.Remove(mob);
                fight.Units.Add(mob);
                fight.Mobs.Add(mob);
                mob.Return(int.Min(hp, mob.FullHp));
            }
        }

        fight.DeadMobs.Clear();
        // The next round takes the mobs in this order, which must be the same on every machine.
        fight.Mobs.Sort(static (a, b) => a.UniqId.CompareTo(b.UniqId));
        fight.Columns.Invalidate();
    }

    private void Log(string line) => fight.Events.Log(FightLogLevel.Warning, line);
}
