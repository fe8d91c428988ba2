using Kesh.Simulation.Definitions;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.View;

/// <summary>
/// Uses the free ground behind a large crowd: of the units on one side that are close behind each other in a lane, the
/// rear ones are drawn further back. So they don't hide each other, and the two sides don't mix.
/// </summary>
internal static class CrowdRows
{
    /// <summary>Distance that two units of a side keep along their lane if there is room, in world units.</summary>
    private const float Gap = 1.65f;

    /// <summary>Distance from which on an enemy is behind a unit instead of beside it, in world units.</summary>
    private const float Behind = 0.5f;

    /// <summary>Maximum distance that a unit is drawn behind its place, in world units.</summary>
    private const float Farthest = 1.25f;

    /// <summary>
    /// Maximum distance for units that fight from close by, in world units. Further back, they would seem to strike the
    /// air.
    /// </summary>
    private const float FarthestForMelee = 0.6f;

    /// <summary>
    /// How much of the distance to its place counts when the order of units is determined. Otherwise, two units at
    /// almost the same place could keep changing theirs.
    /// </summary>
    private const float Inertia = 0.3f;

    /// <summary>
    /// Distance between the opponent's last row and the farthest point to which their units step back, in world units.
    /// Further back, they would hide the castle.
    /// </summary>
    private const float RoomBeforeCastle = 0.4f;

    /// <summary>
    /// Returns how far the unit should be drawn above its place, in world units. Below it, this is negative.
    /// </summary>
    /// <param name="nearest">Height of the nearest row, in world units.</param>
    /// <param name="farthest">Height of the farthest row, in world units.</param>
    public static float Find(UnitView view, List<UnitView> views, float nearest, float farthest)
    {
        // The player's units fight upwards.
        var forward = view.IsOpponent ? -1f : 1f;
        var (team, lane) = (view.Unit!.Team, view.Unit.LogicCoords.Col);
        var (ahead, behind) = (float.PositiveInfinity, float.NegativeInfinity);
        foreach (var other in views)
        {
            if (other.Unit!.LogicCoords.Col != lane || other == view || other.State != UnitView.Presence.Standing || other.IsDigging)
            {
                continue;
            }

            var lead = (other.Home.Y - view.Home.Y) * forward;
            if (other.Unit.Team != team)
            {
                // Enemies behind the unit need their ground. Ignore how far they are drawn from their places; otherwise
                // both would keep making room for each other.
                behind = lead < -Behind ? MathF.Max(behind, lead) : behind;
            }
            else
            {
                var place = lead + (other.Aside.Y * forward);
                lead += Inertia * (other.Aside.Y - view.Aside.Y) * forward;
                if (lead > 0f || (lead == 0f && other.UniqId < view.UniqId))
                {
                    ahead = MathF.Min(ahead, place);
                }
                else
                {
                    behind = MathF.Max(behind, place);
                }
            }
        }

        if (float.IsPositiveInfinity(ahead))
        {
            return 0f;
        }

        // If there isn't enough ground for all, the units share it evenly.
        var end = forward > 0f ? nearest - view.Home.Y : view.Home.Y - (farthest - RoomBeforeCastle);
        var most = view.Unit.Card.Attack == AttackKind.Melee ? FarthestForMelee : Farthest;
        var free = MathF.Max(MathF.Max((ahead + behind) / 2f, end), -most);
        return MathF.Min(0f, MathF.Max(ahead - Gap, free)) * forward;
    }
}
