using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation;

/// <summary>Decides whether a unit stands, walks or attacks next, and where it walks.</summary>
internal sealed class UnitDecisions(FightState fight)
{
    /// <summary>Distance below which two attack points count as the same place, in field units.</summary>
    private const float SamePositionDistance = 0.1f;

    /// <summary>Decides what the unit does in this frame.</summary>
    public void TickUnitPrepare(BattleUnit unit)
    {
        var frame = fight.Frame;
        unit.SamePositionUnitsCount = CountQueue(unit);
        unit.TriggerData.Clear();
        var state = unit.State;
        switch (state)
        {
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
                unit.SetState(
                    unit.LastBattleCryFrame < frame ? BattleUnitStatesE.Idle : BattleUnitStatesE.BattleCry, frame);
                break;
        }

        if (state != unit.State
            && (state == BattleUnitStatesE.Movement || unit.State == BattleUnitStatesE.Movement))
        {
            unit.TriggerData.IsWalkingChanged = true;
        }
    }

    public void TickUnitMovement(BattleUnit unit)
    {
        if (unit.NextLogicPosition is { } next)
        {
            unit.MoveTo(fight.GetCoordsByLogic(next), next);
        }
    }

    /// <summary>Counts the units of the same side that want to stand in the same place and are closer to it.</summary>
    private int CountQueue(BattleUnit unit)
    {
        var column = fight.Columns.In(unit.LogicCoords.Col);
        var (team, distance, point) = (unit.Team, unit.NextAttackDistance, unit.AttackPoint);
        var count = 0;
        foreach (var other in column)
        {
            if (other.Team == team
                && other.NextAttackDistance < distance
                && MathF.Abs(other.AttackPoint - point) <= SamePositionDistance)
            {
                count++;
            }
        }

        return count;
    }

    private bool TryAttackState(BattleUnit unit)
    {
        if (fight.Frame < unit.StartFightFrame || !unit.IsChannelAllow(BattleUnitChannelsE.AttackOwner))
        {
            return false;
        }

        fight.Targets.SetAttackTarget(unit);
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
            unit.NextLogicPosition = unit.LogicPosition + (direction * unit.Speed * LogicFrames.Length);
        }
    }

    /// <summary>
    /// Returns the point towards which the unit walks. It is at the enemy's castle, behind units that are closer to the
    /// same place.
    /// </summary>
    private LogicPoint GetLogicDestination(BattleUnit unit) =>
        fight.Targets.GetCastleAttackLogicPoint(unit)
        - (unit.LogicDirection * (fight.Content.UnitsVerticalOffset * unit.SamePositionUnitsCount));

    private bool IsCastleInAttackDistance(BattleUnit unit) =>
        MathF.Abs(GetLogicDestination(unit).Y - unit.LogicPosition.Y) <= unit.Card.AttackDistance * fight.Field.SlotHeight;
}
