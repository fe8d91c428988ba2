using System.Numerics;

namespace Kesh.Client.Battle.View;

/// <summary>
/// Keeps crowds readable: pictures of fighters who stand on top of each other move a little apart, and all are smaller
/// while there are many. Only the drawing moves; for the fight everybody stands where he stood.
/// </summary>
internal sealed class CrowdSpread
{
    /// <summary>With so many on the field everybody has his full size,</summary>
    private const int Few = 10;

    /// <summary>and with so many the smallest.</summary>
    private const int Many = 22;

    private const float SmallestSize = 0.74f;

    /// <summary>So far a picture may go from its fighter's place; further away he would seem to stand in another cell.</summary>
    private static readonly Vector2 Farthest = new(0.5f, 0.55f);

    /// <summary>Distance in which two pictures cover too much of each other, at full size.</summary>
    private static readonly Vector2 Room = new(0.9f, 1.05f);

    /// <summary>Fighters of a column stand in one line: so strongly they are pushed out of it, to different sides.</summary>
    private const float Lean = 0.6f;

    private const float Push = 4f;

    /// <summary>How fast places and sizes change, a second.</summary>
    private const float Speed = 6f;

    private const float LongestStep = 1f / 30f;

    public void Advance(List<UnitView> views, float seconds)
    {
        var share = Speed * MathF.Min(seconds, LongestStep);
        var standing = 0;
        foreach (var view in views)
        {
            standing += view.State == UnitView.Presence.Standing ? 1 : 0;
        }

        var size = float.Lerp(1f, SmallestSize, float.Clamp((standing - Few) / (float)(Many - Few), 0f, 1f));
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
                    push += GetPush(view, other, size);
                }
            }

            var wanted = Vector2.Clamp(push * Push, -Farthest, Farthest);
            view.Aside += (wanted - view.Aside) * share;
        }
    }

    private static Vector2 GetPush(UnitView view, UnitView other, float size)
    {
        var room = Room * size;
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
