using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation;

/// <summary>Casts the talents that contact with another unit triggers. A contact counts only when it begins.</summary>
internal static class Collisions
{
    public static void Check(FightState fight, ReadOnlySpan<BattleUnit> units)
    {
        foreach (var unit in units)
        {
            if (!unit.NeedCalcCollision || unit.StartFightFrame > fight.Frame)
            {
                continue;
            }

            unit.NewCollisions.Clear();
            var side = fight.Columns.SideOf(unit);
            if (long.Max(side.QueueChangedAt, side.EnemiesChangedAt) <= unit.CollisionsFoundAt)
            {
                continue;
            }

            unit.CollisionsFoundAt = fight.Columns.Now;
            var reach = fight.Field.SlotHeight * unit.CollisionRadius;
            for (var i = unit.Collisions.Count - 1; i >= 0; i--)
            {
                if (!IsInContact(unit, unit.Collisions[i], reach))
                {
                    unit.Collisions.RemoveAt(i);
                }
            }

            // The search looks a little further than the reach, so that rounding can't hide a unit. IsInContact
            // measures exactly.
            var y = unit.LogicPosition.Y;
            var around = new Stretch(y - (reach * 1.01f), y + (reach * 1.01f));
            foreach (var (other, _) in fight.Columns.In(unit.LogicCoords.Col).Within(around))
            {
                if (!ReferenceEquals(other, unit)
                    && !IsKnown(unit, other)
                    && IsInContact(unit, other, reach))
                {
                    unit.Collisions.Add(other);
                    unit.NewCollisions.Add(other);
                }
            }

            if (unit.NewCollisions.Count > 0)
            {
                fight.Talents.TryCast(TriggersE.OnCollision, unit, null);
            }
        }
    }

    /// <summary>Whether the units were already in contact. Usually they were, so this is checked first.</summary>
    private static bool IsKnown(BattleUnit unit, BattleUnit other)
    {
        foreach (var known in unit.Collisions)
        {
            if (ReferenceEquals(known, other))
            {
                return true;
            }
        }

        return false;
    }

    private static bool IsInContact(BattleUnit unit, BattleUnit other, float reach) =>
        other.LogicCoords.Col == unit.LogicCoords.Col
        && reach > MathF.Abs(unit.LogicPosition.Y - other.LogicPosition.Y)
        && other.IsChannelAllow(BattleUnitChannelsE.TalentReceiver);
}
