/*
 * Compares each unit that needs it with the other units in its column and casts OnCollision when
 * at least one contact is new. Collisions remembers contacts between calls, while NewCollisions
 * holds only those that began in this call. Units of both teams count.
 */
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
            var reach = fight.Field.SlotHeight * unit.CollisionRadius;
            // Ended contacts are dropped before new ones are sought, so a unit that leaves and
            // comes back triggers the talents again.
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

            if (unit.NewCollisions.Count > 0)
            {
                fight.Talents.TryCast(TriggersE.OnCollision, unit, null);
            }
        }
    }

    /// <summary>
    /// Only the first unit's radius counts, so contact can be one-sided.
    /// </summary>
    private static bool IsInContact(BattleUnit unit, BattleUnit other, float reach) =>
        other.LogicCoords.Col == unit.LogicCoords.Col
        && reach > MathF.Abs(unit.LogicPosition.Y - other.LogicPosition.Y)
        && other.IsChannelAllow(BattleUnitChannelsE.TalentReceiver);
}
