using System.Numerics;

namespace Kesh.Engine.Drawing;

/// <summary>Clips a convex polygon to a rectangle, one edge after the other.</summary>
internal static class PolygonClip
{
    /// <summary>
    /// Clips a polygon in place. Returns its new number of corners, which can be up to four more than before; 0 if
    /// nothing is left.
    /// </summary>
    public static int Clip(Span<Vertex> polygon, int count, in Vector4 clip)
    {
        Span<Vertex> other = stackalloc Vertex[polygon.Length];
        for (var edge = 0; edge < 4 && count > 0; edge++)
        {
            var kept = 0;
            for (var i = 0; i < count; i++)
            {
                ref readonly var from = ref polygon[i];
                ref readonly var to = ref polygon[(i + 1) % count];
                var (a, b) = (Inside(from, edge, clip), Inside(to, edge, clip));
                if (a >= 0f)
                {
                    other[kept++] = from;
                }

                if (a >= 0f != b >= 0f)
                {
                    other[kept++] = Between(from, to, a / (a - b));
                }
            }

            other[..kept].CopyTo(polygon);
            count = kept;
        }

        return count < 3 ? 0 : count;
    }

    private static float Inside(in Vertex v, int edge, in Vector4 clip) => edge switch
    {
        0 => v.Position.X - clip.X,
        1 => v.Position.Y - clip.Y,
        2 => clip.Z - v.Position.X,
        _ => clip.W - v.Position.Y,
    };

    // All corners of a quad usually have the same colour. In a gradient, a new corner takes the colour of the nearer
    // old one.
    private static Vertex Between(in Vertex from, in Vertex to, float t) => new(
        Vector2.Lerp(from.Position, to.Position, t), from.Fill, t < 0.5f ? from.Color : to.Color, Vector2.Lerp(from.Uv, to.Uv, t));
}
