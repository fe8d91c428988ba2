using System.Numerics;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.View;

/// <summary>
/// Keeps fights readable. Units that fight each other are drawn on different sides of their lane, units that overlap
/// are drawn a little apart, and all units are drawn smaller while there are many. Fights aren't affected.
/// </summary>
internal sealed class CrowdSpread
{
    /// <summary>Up to this number of units on the field, all are drawn at full size.</summary>
    private const int Few = 10;

    /// <summary>From this number of units on, all are drawn at the smallest size.</summary>
    private const int Many = 22;

    /// <summary>Up to this number of units on the field, players can follow each of them.</summary>
    private const int Followed = 14;

    /// <summary>From this number of units on, players can't follow single units.</summary>
    private const int Confusing = 24;

    /// <summary>Up to this number of units on the field, units step fully to their side of the lane.</summary>
    private const int RoomForSides = 24;

    /// <summary>
    /// From this number of units on, there is no room for stepping aside. Units would only hide their neighbours.
    /// </summary>
    private const int NoRoomForSides = 40;

    /// <summary>
    /// Maximum distance that units push each other from their places, in world units. Further away, a unit would seem
    /// to be in another cell. In large crowds, <see cref="CrowdRows"/> replaces the vertical part.
    /// </summary>
    private static readonly Vector2 Farthest = new(0.5f, 0.55f);

    /// <summary>Distance below which two units of full size are pushed apart, in world units.</summary>
    private static readonly Vector2 Room = new(0.9f, 1.05f);

    /// <summary>How strongly units that are right behind each other are pushed to different sides.</summary>
    private const float Lean = 0.6f;

    /// <summary>Distance to the side below which two units are right behind each other, in world units.</summary>
    private const float SameLane = 0.2f;

    private const float Push = 4f;

    /// <summary>Distance from the middle of a lane to its sides, in world units.</summary>
    private const float Sidestep = 0.3f;

    /// <summary>Time in which a unit steps from the middle of the lane to its side, in seconds.</summary>
    private const float SidestepSeconds = 0.25f;

    /// <summary>How quickly places and sizes change; higher is quicker.</summary>
    private const float Speed = 6f;

    /// <summary>
    /// Maximum speed at which units make room, in world units per second. They would jerk when another one dies, lands
    /// or digs itself out.
    /// </summary>
    private const float MaxSpeed = 2.4f;

    private const float LongestStep = 1f / 30f;

    /// <summary>How crowded the field is, from 0 for a few units to 1 for many.</summary>
    public float Crowding { get; private set; }

    /// <summary>How hard it is to follow single units, from 0 up to 14 units on the field to 1 from 24 on.</summary>
    public float Confusion { get; private set; }

    public void Advance(List<UnitView> views, BattlegroundView ground, float seconds)
    {
        var spread = new Vector2(ground.Layout.CrowdSpread, 1f);
        var (nearest, farthest) = (ground.SlotPositions[0, 0].Y, ground.SlotPositions[ground.SlotPositions.GetLength(0) - 1, 0].Y);
        seconds = MathF.Min(seconds, LongestStep);
        var (share, farthestWay) = (Speed * seconds, MaxSpeed * seconds);
        var standing = 0;
        foreach (var view in views)
        {
            standing += view.State == UnitView.Presence.Standing ? 1 : 0;
        }

        Crowding = float.Clamp((standing - Few) / (float)(Many - Few), 0f, 1f);
        Confusion = float.Clamp((standing - Followed) / (float)(Confusing - Followed), 0f, 1f);
        var size = float.Lerp(1f, ground.Layout.CrowdSize, Crowding);
        var roomForSides = float.Clamp((NoRoomForSides - standing) / (float)(NoRoomForSides - RoomForSides), 0f, 1f);
        for (var i = 0; i < views.Count; i++)
        {
            var view = views[i];
            view.CrowdSize += (size - view.CrowdSize) * share;
            if (view.State != UnitView.Presence.Standing)
            {
                continue;
            }

            var step = seconds / SidestepSeconds;
            view.Side += float.Clamp(LaneSides.Find(view, views) - view.Side, -step, step);
            var wanted = FindAside(view, views, spread, size, roomForSides);
            // Units of the last row must not cover the player's name below it.
            wanted.Y = MathF.Max(wanted.Y, MathF.Min(0f, nearest - view.Home.Y));
            if (Confusion > 0f && view.Unit!.Team != Team.Mob)
            {
                wanted.Y = float.Lerp(wanted.Y, CrowdRows.Find(view, views, nearest, farthest), Confusion);
            }

            var way = (wanted - view.Aside) * share;
            view.Aside += way.Length() > farthestWay ? Vector2.Normalize(way) * farthestWay : way;
        }
    }

    /// <summary>Returns how far the unit should be drawn from its place.</summary>
    /// <param name="spread">Factor by which units are spread further than in narrow windows.</param>
    /// <param name="size">Size of the units; 1 is normal.</param>
    /// <param name="roomForSides">How far units can step to their side of the lane, from 0 to 1.</param>
    private static Vector2 FindAside(UnitView view, List<UnitView> views, Vector2 spread, float size, float roomForSides)
    {
        var push = Vector2.Zero;
        foreach (var other in views)
        {
            if (other != view && other.State == UnitView.Presence.Standing)
            {
                push += GetPush(view, other, Room * spread * size);
            }
        }

        // Others can't push a unit beyond its side. Otherwise it would be closer to the next lane than to its enemy.
        var side = view.Side * roomForSides;
        var farthest = Farthest with { X = float.Lerp(Farthest.X, Sidestep, MathF.Abs(side)) } * spread;
        return Vector2.Clamp((push * Push) + new Vector2(side * Sidestep * spread.X, 0f), -farthest, farthest);
    }

    private static Vector2 GetPush(UnitView view, UnitView other, Vector2 room)
    {
        var away = (view.Home + view.Aside - other.Home - other.Aside) / room;
        var distance = away.Length();
        if (distance >= 1f)
        {
            return Vector2.Zero;
        }

        if (MathF.Abs(view.Home.X - other.Home.X) < SameLane)
        {
            // Units behind one that has stepped aside take the other side, so that their faces stay visible.
            var side = (view.UniqId < other.UniqId ? -1f : 1f) + (3f * (view.Side - other.Side));
            away.X += Lean * float.Clamp(side, -1f, 1f);
        }

        return away.LengthSquared() > 0f ? Vector2.Normalize(away) * ((1f - distance) * room) : Vector2.Zero;
    }
}
