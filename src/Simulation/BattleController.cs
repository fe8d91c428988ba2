/*
 * Advances the fight by one logic frame, working on state that it shares through the fight object.
 * RunFrame lets timers, bullets and talents go first, then takes the units through collisions,
 * decisions, actions, their own ticks, deaths and buff changes. The decision pass picks a state
 * and plans a step, and the action pass carries both out. Dead units gather in _deadUnits and new
 * ones in fight.SpawnedUnits; both reach fight.Units only after the last pass. RunFrame reads
 * fight.Frame but doesn't advance it, so its caller has to.
 */
using System.Runtime.InteropServices;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation;

/// <summary>
/// One logic frame. Each step is a pass of its own over all units, in the order of their list: joining two passes into
/// one would change who acts first.
/// </summary>
internal sealed class BattleController(FightState fight)
{
    /// <summary>Attack points closer than this are the same place.</summary>
    private const float SamePositionDistance = 0.1f;

    /// <summary>
    /// Units that are dead but still in fight.Units. ClearDeadUnits empties the list at the end of
    /// a frame.
    /// </summary>
    private readonly List<BattleUnit> _deadUnits = [];

    public void RunFrame()
    {
        var frame = fight.Frame;
        fight.Timers.Run();
        UpdateMobsPosition();
        // The round starts before bullets and talents tick, so that they find units with positions
        // and start buffs even in frame 0.
        if (frame == 0)
        {
            StartRound();
        }

        fight.BulletManager.RoundFrameTick();
        fight.Talents.RoundFrameTick();

        // Nobody leaves or joins the list before the steps are over.
        var units = CollectionsMarshal.AsSpan(fight.Units);
        // The span reads the list's array directly and doesn't notice changes to the list, as a
        // foreach over the list would. An addition or removal during a pass would leave it with
        // outdated or shifted entries.
        CheckUnitsCollisions(units);
        foreach (var unit in units)
        {
            TickUnitPrepare(unit);
        }

        // Movement waits until all units have decided, so a decision doesn't depend on whether a
        // neighbour earlier in the list has already moved.
        foreach (var unit in units)
        {
            TickUnitAction(unit);
            unit.View?.SetAnimationSpeed(fight.Input.Speed.GetFactor(frame));
        }

        foreach (var unit in units)
        {
            unit.Tick(frame);
        }

        // Deaths are looked for only after all units have acted, so a unit whose Hp reaches 0
        // during the action pass can still strike back in the same frame. A unit found dead here
        // loses its planned casts.
        foreach (var unit in units)
        {
            if (!CheckUnitDeath(unit))
            {
                CastPlanned(unit);
            }
        }

        // Buffs given by actions, deaths and planned casts are activated here, while the dead are
        // still in the list.
        foreach (var unit in units)
        {
            unit.ApplyBuffsChanges(frame);
        }

        ClearDeadUnits();
        JoinSpawnedUnits();
    }

    /// <summary>For trying things out: a side dies without anybody answering to it.</summary>
    public void KillSilently(Team team)
    {
        // Talents.OnBattleUnitDead is skipped, but the next ClearDeadUnits still raises UnitDied
        // for these units. The state Dead keeps CheckUnitDeath from adding them to _deadUnits
        // again.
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

        fight.Talents.ApplyStartBuffs(fight.Units);
        fight.Talents.ApplyModifiers(fight.Units, fight.Input.ModifierTalents);
        // Activates the start buffs now instead of at the end of the frame, so they already count
        // in the passes of frame 0. The loop is separate because the talents must have seen the
        // whole list first.
        foreach (var unit in fight.Units)
        {
            unit.ApplyBuffsChanges(fight.Frame);
        }

        Talents.BattleCries.Schedule(fight.Units);
        fight.Events.RoundFightStarted();
    }

    /// <summary>Mobs stay in the middle of their cells, whatever pushes them.</summary>
    private void UpdateMobsPosition()
    {
        foreach (var mob in fight.Mobs)
        {
            mob.LogicPosition = fight.Field.GetLogicPosition(mob.LogicCoords);
        }
    }

    /// <summary>
    /// Keeps each unit's contacts from frame to frame and casts OnCollision only when a contact is
    /// new. A lasting contact doesn't trigger again, but one that was lost and regained does.
    /// </summary>
    private void CheckUnitsCollisions(ReadOnlySpan<BattleUnit> units)
    {
        foreach (var unit in units)
        {
            if (!unit.NeedCalcCollision || unit.StartFightFrame > fight.Frame)
            {
                continue;
            }

            unit.NewCollisions.Clear();
            // With a slot height of 2 and a radius of 0.5, the reach is 1, and a unit exactly 1
            // away isn't in contact. Only this unit's radius counts, so contact can be one-sided.
            var reach = fight.Field.SlotHeight * unit.CollisionRadius;
            // Runs backwards because RemoveAt shifts the entries behind the removed one.
            for (var i = unit.Collisions.Count - 1; i >= 0; i--)
            {
                if (!IsInContact(unit, unit.Collisions[i], reach))
                {
                    unit.Collisions.RemoveAt(i);
                }
            }

            foreach (var other in fight.Columns.In(unit.LogicCoords.Col))
            {
                if (!ReferenceEquals(other, unit)
                    && IsInContact(unit, other, reach)
                    && !unit.Collisions.Contains(other))
                {
                    unit.Collisions.Add(other);
                    unit.NewCollisions.Add(other);
                }
            }

            // Cast once after the search, so the talents find NewCollisions complete however many
            // contacts were added.
            if (unit.NewCollisions.Count > 0)
            {
                fight.Talents.TryCast(TriggersE.OnCollision, unit, null);
            }
        }
    }

    private static bool IsInContact(BattleUnit unit, BattleUnit other, float reach) =>
        other.LogicCoords.Col == unit.LogicCoords.Col
        && reach > MathF.Abs(unit.LogicPosition.Y - other.LogicPosition.Y)
        && other.IsChannelAllow(BattleUnitChannelsE.TalentReceiver);

    /// <summary>Decides what the unit does in this frame.</summary>
    private void TickUnitPrepare(BattleUnit unit)
    {
        var frame = fight.Frame;
        // Must come before the switch, because the castle's range check and the walking
        // destination both depend on this count.
        unit.SamePositionUnitsCount = GetSamePositionUnitsCount(unit);
        unit.TriggerData.Clear();
        var state = unit.State;
        switch (state)
        {
            // The last frame is inclusive: with LastSpawnFrame 30, the unit is still spawning in
            // frame 30 and turns idle in 31. It first tries to attack or walk in frame 32.
            case BattleUnitStatesE.Spawn when unit.LastSpawnFrame < frame:
            case BattleUnitStatesE.BattleCry when unit.LastBattleCryFrame < frame:
                unit.SetState(BattleUnitStatesE.Idle, frame);
                break;
            case BattleUnitStatesE.Attack:
                if (!TryAttackState(unit))
                {
                    unit.SetState(BattleUnitStatesE.Idle, frame);
                }

                break;
            case BattleUnitStatesE.Idle:
                // Only the state changes here. TryWalkState plans a step once a later frame finds
                // the unit in Movement.
                if (!TryAttackState(unit) && unit.CanWalk(frame))
                {
                    unit.SetState(BattleUnitStatesE.Movement, frame);
                }

                break;
            case BattleUnitStatesE.Movement:
                if (!TryAttackState(unit))
                {
                    TryWalkState(unit);
                }

                break;
            case BattleUnitStatesE.Talent when unit.LastTalentFrame < frame:
                // A talent can interrupt a battle cry. With LastTalentFrame 40 and
                // LastBattleCryFrame 50, the unit returns to BattleCry in frame 41 and turns idle
                // in 51.
                unit.SetState(
                    unit.LastBattleCryFrame < frame ? BattleUnitStatesE.Idle : BattleUnitStatesE.BattleCry, frame);
                break;
        }

        // True for entering as well as leaving Movement, such as Idle to Movement or Movement to
        // Attack, but not for Idle to Attack.
        unit.TriggerData.IsWalkingChanged = state != unit.State
            && (state == BattleUnitStatesE.Movement || unit.State == BattleUnitStatesE.Movement);
    }

    private void TickUnitAction(BattleUnit unit)
    {
        if (unit.State == BattleUnitStatesE.Movement)
        {
            TickUnitMovement(unit);
        }
        else if (unit.State == BattleUnitStatesE.Attack)
        {
            fight.Combat.TickUnitAttack(unit);
        }

        // Asked after the move or attack, and once for the three triggers, so a cast by the first
        // doesn't keep the others from being tried.
        if (unit.CanUseTalent(fight.Frame) && fight.Frame >= unit.StartFightFrame)
        {
            fight.Talents.TryCast(TriggersE.ByCooldown, unit, null);
            fight.Talents.TryCast(TriggersE.OnTick, unit, null);
            fight.Talents.TryCast(TriggersE.StartMoving, unit, null);
        }
    }

    private void TickUnitMovement(BattleUnit unit)
    {
        if (unit.NextLogicPosition is { } next)
        {
            unit.MoveTo(fight.GetCoordsByLogic(next), next);
        }
    }

    /// <summary>Units of its side that want to stand where it does and are closer to it.</summary>
    private int GetSamePositionUnitsCount(BattleUnit unit)
    {
        var count = 0;
        var point = AttackPoint(unit);
        foreach (var other in fight.Columns.In(unit.LogicCoords.Col, unit.Team))
        {
            // A unit at Y 10 facing -1 with distance 3 aims at 7. Another at Y 8 with distance 1
            // aims there too and is counted. The strict comparison leaves out the unit itself and
            // those with an equal distance.
            if (other.NextAttackDistance < unit.NextAttackDistance
                && MathF.Abs(AttackPoint(other) - point) <= SamePositionDistance)
            {
                count++;
            }
        }

        return count;

        static float AttackPoint(BattleUnit unit) =>
            unit.LogicPosition.Y + (unit.LogicDirection.Y * unit.NextAttackDistance);
    }

    private bool TryAttackState(BattleUnit unit)
    {
        // Checked before the search for a target, so a unit that may not attack keeps the
        // AttackTarget it has.
        if (fight.Frame < unit.StartFightFrame || !unit.IsChannelAllow(BattleUnitChannelsE.AttackOwner))
        {
            return false;
        }

        fight.Targets.SetAttackTarget(unit);
        // A unit may attack without a target unit if the castle is in range, so AttackTarget can
        // be null in the Attack state.
        if (unit.AttackTarget is null && !IsCastleInAttackDistance(unit))
        {
            return false;
        }

        unit.SetState(BattleUnitStatesE.Attack, fight.Frame);
        return true;
    }

    private void TryWalkState(BattleUnit unit)
    {
        if (unit.CanWalk(fight.Frame))
        {
            var direction = (GetLogicDestination(unit) - unit.LogicPosition).Normalised();
            // Only plans the step; TickUnitMovement takes it in the action pass. The frame length
            // is in seconds, so Speed is a distance per second.
            unit.NextLogicPosition = unit.LogicPosition + (direction * unit.Speed * LogicFrames.Length);
        }
    }

    /// <summary>Where the unit wants to stand: at the castle, one behind the other.</summary>
    private LogicPoint GetLogicDestination(BattleUnit unit) =>
        fight.Targets.GetCastleAttackLogicPoint(unit)
        - (unit.LogicDirection * (fight.Content.UnitsVerticalOffset * unit.SamePositionUnitsCount));

    /// <summary>
    /// Measures to the unit's own place in the queue, not to the front. With an offset of 0.3 and
    /// two units ahead, that place is 0.6 further back. AttackDistance is in slots, so 1.5 slots of
    /// height 2 allow a distance of 3, inclusive.
    /// </summary>
    private bool IsCastleInAttackDistance(BattleUnit unit) =>
        MathF.Abs(GetLogicDestination(unit).Y - unit.LogicPosition.Y)
        <= unit.Card.AttackDistance * fight.Field.SlotHeight;

    /// <summary>True only in the frame in which the unit is found dead.</summary>
    private bool CheckUnitDeath(BattleUnit unit)
    {
        if (unit.Hp > 0 || unit.State == BattleUnitStatesE.Dead)
        {
            return false;
        }

        // Set before the talents react, so they already see the unit as dead although it is still
        // in fight.Units.
        unit.SetState(BattleUnitStatesE.Dead, fight.Frame);
        fight.Talents.OnBattleUnitDead(unit);
        _deadUnits.Add(unit);
        return true;
    }

    private void CastPlanned(BattleUnit unit)
    {
        // Only the front of the queue is examined, so cries must be queued in the order of their
        // frames. Several cries for the same frame are all cast.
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
        if (_deadUnits.Count == 0)
        {
            return;
        }

        foreach (var unit in _deadUnits)
        {
            fight.Units.Remove(unit);
            fight.Mobs.Remove(unit);
            // Raised after the removal, so listeners no longer find the unit in fight.Units.
            fight.Events.UnitDied(unit);
            var frames = 0;
            // A unit that can't attack plays no death animation and gets a fading time of 0
            // frames.
            if (unit.Card.Attack != Definitions.AttackKind.None)
            {
                unit.View?.PlayDeath();
                frames = LogicFrames.FromSeconds(unit.Card.Animations.Death);
            }

            // Until it has faded, others may still ask it how hard it hit.
            fight.FadingUnits.Add(unit);
            fight.Timers.At(fight.Frame + frames, () =>
            {
                fight.FadingUnits.Remove(unit);
                unit.Dispose();
            });
        }

        _deadUnits.Clear();
        // The columns are looked up from the list of units, so they have to be rebuilt whenever it
        // changes.
        fight.Columns.Invalidate();
    }

    private void JoinSpawnedUnits()
    {
        var spawned = fight.SpawnedUnits;
        if (spawned.Count == 0)
        {
            return;
        }

        // The new units join before their start buffs are applied, so effects that search the list
        // can find them. They missed this frame's passes and are first ticked in the next one.
        fight.Units.AddRange(spawned);
        fight.Columns.Invalidate();
        fight.Talents.ApplyStartBuffs(spawned);
        foreach (var unit in spawned)
        {
            // A battle cry that lasts into this frame or beyond takes the place of the spawn
            // state. TickUnitPrepare ends either state once its last frame is over.
            unit.SetState(
                unit.LastBattleCryFrame < fight.Frame ? BattleUnitStatesE.Spawn : BattleUnitStatesE.BattleCry,
                fight.Frame);
            fight.Events.UnitSpawned(unit);
        }

        spawned.Clear();
    }
}
