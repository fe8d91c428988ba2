using System.Runtime.InteropServices;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation;

/// <summary>
/// Runs a logic frame in steps. The steps in which units act go through all units in the order of their list. Don't
/// merge two of them: each must be over for all units before the next one starts.
/// </summary>
internal sealed class FrameRunner(FightState fight)
{
    private readonly List<BattleUnit> _deadUnits = new(16);
    private readonly UnitDecisions _decisions = new(fight);

    public void RunFrame()
    {
        var frame = fight.Frame;
        fight.Timers.Run();
        UpdateMobsPosition();
        if (frame == 0)
        {
            StartRound();
        }

        fight.BulletManager.RoundFrameTick();
        fight.Talents.RoundFrameTick();

        // The list of units doesn't change until the steps are over.
        var units = CollectionsMarshal.AsSpan(fight.Units);
        Collisions.Check(fight, units);
        foreach (var unit in units)
        {
            _decisions.TickUnitPrepare(unit);
        }

        var speed = fight.Input.Speed.GetFactor(frame);
        foreach (var unit in units)
        {
            TickUnitAction(unit);
            unit.SafeView?.SetAnimationSpeed(speed);
        }

        foreach (var unit in units)
        {
            unit.Tick(frame);
        }

        foreach (var unit in units)
        {
            if (!CheckUnitDeath(unit) && frame <= unit.StartFightFrame)
            {
                CastPlanned(unit);
            }
        }

        foreach (var unit in units)
        {
            unit.ApplyBuffsChanges(frame);
        }

        ClearDeadUnits();
        JoinSpawnedUnits();
    }

    /// <summary>Kills all units of a side without reporting the deaths to talents. For developers.</summary>
    public void KillSilently(Team team)
    {
        foreach (var unit in fight.Units)
        {
            if (unit.Team == team && unit.State != BattleUnitStatesE.Dead)
            {
                unit.SilentKill();
                unit.SetState(BattleUnitStatesE.Dead, fight.Frame);
                _deadUnits.Add(unit);
            }
        }
    }

    private void StartRound()
    {
        foreach (var unit in fight.Units)
        {
            unit.RoundInit();
            unit.LogicPosition = fight.Field.GetLogicPosition(unit.LogicCoords);
        }

        fight.Talents.ApplyStartBuffs(CollectionsMarshal.AsSpan(fight.Units));
        fight.Talents.ApplyModifiers(fight.Units, fight.Input.ModifierTalents);
        foreach (var unit in fight.Units)
        {
            unit.ApplyBuffsChanges(fight.Frame);
        }

        Talents.BattleCries.Schedule(fight.Units);
        fight.Events.RoundFightStarted();
    }

    /// <summary>Puts mobs back into the middle of their cells, because effects may have pushed them.</summary>
    private void UpdateMobsPosition()
    {
        foreach (var mob in fight.Mobs)
        {
            mob.LogicPosition = fight.Field.GetLogicPosition(mob.LogicCoords);
        }
    }

    private void TickUnitAction(BattleUnit unit)
    {
        if (unit.State == BattleUnitStatesE.Movement)
        {
            _decisions.TickUnitMovement(unit);
        }
        else if (unit.State == BattleUnitStatesE.Attack)
        {
            fight.Combat.TickUnitAttack(unit);
        }

        if (fight.Frame >= unit.StartFightFrame)
        {
            foreach (var trigger in fight.Talents.SteadyTriggers)
            {
                // Most units don't have the trigger, and asking here is faster than a call.
                if (unit.HasTalent(trigger))
                {
                    fight.Talents.TryCast(trigger, unit, null);
                }
            }
        }
    }

    /// <summary>
    /// Marks the unit as dead if it has no hit points left. Returns true only in the frame in which that happens.
    /// </summary>
    private bool CheckUnitDeath(BattleUnit unit)
    {
        if (unit.Hp > 0 || unit.State == BattleUnitStatesE.Dead)
        {
            return false;
        }

        unit.SetState(BattleUnitStatesE.Dead, fight.Frame);
        _deadUnits.Add(unit);
        fight.Talents.OnBattleUnitDead(unit);
        return true;
    }

    /// <summary>
    /// Casts the battle cries that are due and, in the unit's first fighting frame, its talents for the start of a
    /// fight.
    /// </summary>
    private void CastPlanned(BattleUnit unit)
    {
        while (unit.BattleCryQueue.TryPeek(out var cry) && cry.Frame == fight.Frame)
        {
            unit.BattleCryQueue.Dequeue();
            fight.Talents.TryCast(cry.Talent, unit, null);
        }

        if (fight.Frame == unit.StartFightFrame)
        {
            fight.Talents.TryCast(TriggersE.FightStart, unit, null);
        }
    }

    private void ClearDeadUnits()
    {
        while (_deadUnits.Count > 0)
        {
            var unit = _deadUnits[0];
            _deadUnits.RemoveAt(0);
            fight.Units.Remove(unit);
            fight.Columns.Invalidate();
            if (fight.Mobs.Remove(unit))
            {
                fight.DeadMobs.Add(unit);
            }

            fight.Events.UnitDied(unit);
            var frames = 0;
            if (unit.Card.Attack != Definitions.AttackKind.None)
            {
                unit.SafeView?.PlayDeath();
                frames = LogicFrames.FromSeconds(unit.Card.Animations.Death);
            }

            // The unit keeps its buffs until it has faded out, because effects that it has caused may still use its
            // damage.
            fight.FadingUnits.Add(unit);
            fight.Timers.At(fight.Frame + frames, () =>
            {
                fight.FadingUnits.Remove(unit);
                unit.Dispose();
            });
        }
    }

    private void JoinSpawnedUnits()
    {
        var spawned = fight.SpawnedUnits;
        if (spawned.Count == 0)
        {
            return;
        }

        var first = fight.Units.Count;
        fight.Units.AddRange(spawned);
        spawned.Clear();
        fight.Columns.Invalidate();
        var joined = CollectionsMarshal.AsSpan(fight.Units)[first..];
        fight.Talents.ApplyStartBuffs(joined);
        foreach (var unit in joined)
        {
            unit.SetState(
                unit.LastBattleCryFrame < fight.Frame ? BattleUnitStatesE.Spawn : BattleUnitStatesE.BattleCry,
                fight.Frame);
            fight.Events.UnitSpawned(unit);
        }
    }
}
