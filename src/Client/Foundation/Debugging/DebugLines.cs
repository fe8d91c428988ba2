using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;

namespace Kesh.Client.Foundation.Debugging;

/// <summary>
/// Draws lines in the world, for debugging. A line is two pixels wide. Its duration is in real seconds; 0 shows it for
/// one frame.
/// </summary>
public sealed class DebugLines : Renderer, IUpdated
{
    private const float HalfWidth = 1f;
    private const float PillarHeight = 4f;

    private static readonly Rgba Magenta = new(255, 0, 255);

    private readonly List<Line> _lines = [];

    public DebugLines() => Layer = SortingLayer.Overlay;

    public void DrawLine(Vector2 from, Vector2 to, Rgba color, float duration = 0f)
    {
        _lines.Add(new Line(from, to, color, Stage.Loop.Clock.RealTime + duration));
        MarkChanged();
    }

    /// <summary>Draws a quadrilateral. The corners are bottom left, bottom right, top left and top right.</summary>
    public void DrawDebugRect(Vector2 lb, Vector2 rb, Vector2 lt, Vector2 rt, Rgba color, float duration = 0f)
    {
        DrawLine(lb, rb, color, duration);
        DrawLine(rb, rt, color, duration);
        DrawLine(rt, lt, color, duration);
        DrawLine(lt, lb, color, duration);
    }

    /// <param name="pos">Centre of the square.</param>
    /// <param name="size">Half the length of an edge.</param>
    public void DrawDebugBox(Vector2 pos, float size, Rgba color, float duration = 0f) => DrawDebugRect(
        pos + new Vector2(-size, -size),
        pos + new Vector2(size, -size),
        pos + new Vector2(-size, size),
        pos + new Vector2(size, size),
        color,
        duration);

    public void DrawDebugCircle(Vector2 center, float radius, Rgba color, float duration = 0f)
    {
        var last = center + new Vector2(0f, radius);
        for (var degrees = 1; degrees <= 360; degrees++)
        {
            var (sin, cos) = MathF.SinCos(float.DegreesToRadians(degrees));
            var next = center + (new Vector2(-sin, cos) * radius);
            DrawLine(last, next, color, duration);
            last = next;
        }
    }

    /// <summary>Marks a point with a vertical line. The default colour is magenta.</summary>
    public void DrawPillar(Vector2 point, float time = 0f, Rgba color = default) =>
        DrawLine(point, point + new Vector2(0f, PillarHeight), color == default ? Magenta : color, time);

    public void Update()
    {
        var now = Stage.Loop.Clock.RealTime;
        if (_lines.RemoveAll(line => line.Until < now) > 0)
        {
            MarkChanged();
        }
    }

    protected override void Draw(DrawList list, in DrawScope scope)
    {
        foreach (var line in _lines)
        {
            var from = Vector2.Transform(line.From, scope.View);
            var to = Vector2.Transform(line.To, scope.View);
            if (from == to)
            {
                continue;
            }

            var along = Vector2.Normalize(to - from) * HalfWidth;
            var side = new Vector2(-along.Y, along.X);
            var color = line.Color.Premultiply(scope.Alpha);
            list.AddQuad(null, Corner(from - side), Corner(from + side), Corner(to + side), Corner(to - side), scope);

            Vertex Corner(Vector2 at) => new(at, 0f, color, Vector2.Zero);
        }
    }

    private readonly record struct Line(Vector2 From, Vector2 To, Rgba Color, double Until);
}
