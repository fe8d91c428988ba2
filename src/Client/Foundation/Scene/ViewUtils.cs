using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Ui;

namespace Kesh.Client.Foundation.Scene;

public static class ViewUtils
{
    private static readonly DrawList Probe = new();

    /// <summary>Whether the point is inside the box. A point on the edge isn't.</summary>
    public static bool ContainsWorldPoint(this Box bounds, Vector2 point) =>
        point.X > bounds.Min.X && point.Y > bounds.Min.Y && point.X < bounds.Max.X && point.Y < bounds.Max.Y;

    /// <summary>Whether the renderer's bounding box overlaps the window.</summary>
    public static bool IsVisibleFrom(this Renderer? renderer, Camera? camera)
    {
        if (renderer is not { IsDestroyed: false } || camera is not { IsDestroyed: false })
        {
            return false;
        }

        // Only the renderer knows its size, so let it draw into a list that is never shown.
        Probe.Clear();
        ((IDrawn)renderer).Draw(Probe, DrawScope.For(camera.View));
        if (Probe.QuadCount == 0)
        {
            return false;
        }

        var min = new Vector2(float.PositiveInfinity);
        var max = new Vector2(float.NegativeInfinity);
        foreach (ref readonly var vertex in Probe.Vertices)
        {
            min = Vector2.Min(min, vertex.Position);
            max = Vector2.Max(max, vertex.Position);
        }

        var window = camera.Stage.Size;
        return min.X <= window.X && min.Y <= window.Y && max.X >= 0f && max.Y >= 0f;
    }
}
