using System.Numerics;

namespace Kesh.Client.Battle.View;

/// <summary>
/// Keeps crowds readable. Units that overlap are drawn a little apart, and all units are drawn smaller while there are
/// many. Fights aren't affected.
/// </summary>
internal sealed class CrowdSpread
{
    /// <summary>Up to this number of units on the field, all are drawn at full size.</summary>
    private const int Few = 10;

    /// <summary>From this number of units on, all are drawn at the smallest size.</summary>
    private const int Many = 22;

    /// <summary>
    /// Maximum distance between a unit's place and its picture, in world units. Further away, the unit would seem to be
    /// in another cell.
    /// </summary>
    private static readonly Vector2 Farthest = new(0.5f, 0.55f);

    /// <summary>Distance below which two units of full size are pushed apart, in world units.</summary>
    private static readonly Vector2 Room = new(0.9f, 1.05f);

    /// <summary>How strongly units that are right behind each other are pushed to different sides.</summary>
    private const float Lean = 0.6f;

    private const float Push = 4f;

    /// <summary>How quickly places and sizes change; higher is quicker.</summary>
    private const float Speed = 6f;

    private const float LongestStep = 1f / 30f;

    /// <summary>How crowded the field is, from 0 for a few units to 1 for many.</summary>
    public float Crowding { get; private set; }

    public void Advance(List<UnitView> views, BattlegroundView ground, float seconds)
    {
        var spread = new Vector2(ground.Layout.CrowdSpread, 1f);
        var lowest = ground.SlotPositions[0, 0].Y;
        var share = Speed * MathF.Min(seconds, LongestStep);
        var standing = 0;
        foreach (var view in views)
        {
            standing += view.State == UnitView.Presence.Standing ? 1 : 0;
        }

        Crowding = float.Clamp((standing - Few) / (float)(Many - Few), 0f, 1f);
        var size = float.Lerp(1f, ground.Layout.CrowdSize, Crowding);
        for (var i = 0; i < views.Count; i++)
        {
            var view = views[i];
            view.CrowdSize += (size - view.CrowdSize) * share;
            if (view.State != UnitView.Presence.Standing)
            {
                continue;
            }

            var push = Vector2.Zero;
            foreach (var other in views)
            {
                if (other != view && other.State == UnitView.Presence.Standing)
                {
                    push += GetPush(view, other, Room * spread * size);
                }
            }

            var wanted = Vector2.Clamp(push * Push, -Farthest * spread, Farthest * spread);
            // Units of the last row must not cover the player's name below it.
            wanted.Y = MathF.Max(wanted.Y, MathF.Min(0f, lowest - view.Home.Y));
            view.Aside += (wanted - view.Aside) * share;
        }
    }

    private static Vector2 GetPush(UnitView view, UnitView other, Vector2 room)
    {
        var away = (view.Home + view.Aside - other.Home - other.Aside) / room;
        var distance = away.Length();
        if (distance >= 1f)
        {
            return Vector2.Zero;
        }

        if (MathF.Abs(view.Home.X - other.Home.X) < 0.1f)
        {
            away.X += view.UniqId < other.UniqId ? -Lean : Lean;
        }

        return away.LengthSquared() > 0f ? Vector2.Normalize(away) * ((1f - distance) * room) : Vector2.Zero;
    }
}
