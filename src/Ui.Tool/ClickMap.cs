/*
 * Lays a grid over a finished picture and asks a ClickCheck at each grid point what a click and
 * the wheel would do there. Draw does nothing unless IsWanted is set, so callers needn't check it
 * themselves.
 */
using System.Numerics;
using Kesh.Engine.Tree;
using SkiaSharp;

namespace Kesh.Ui.Tool;

/// <summary>Draws dots over a picture that show where clicks have an effect.</summary>
internal static class ClickMap
{
    /// <summary>Distance between two dots, in pixels.</summary>
    private const int Step = 20;
    private const float Radius = 3.5f;

    private static readonly SKColor Good = new(0, 215, 30);
    private static readonly SKColor Bad = new(235, 20, 20);
    private static readonly SKColor Wheel = new(255, 225, 0);

    /// <summary>Whether all tools that take pictures draw the dots.</summary>
    public static bool IsWanted { get; set; }

    /// <param name="isPreview">Whether the picture shows windows without their code.</param>
    public static void Draw(Stage stage, SKCanvas canvas, bool isPreview = false)
    {
        if (!IsWanted)
        {
            return;
        }

        // The check describes the stage as it is now, so the canvas must show the same moment.
        var check = new ClickCheck(stage, isPreview);
        using var fill = new SKPaint { IsAntialias = true };
        using var ring = new SKPaint { IsAntialias = true, IsStroke = true, StrokeWidth = 1.5f };
        // Starting at half a step keeps the dots off the edges: a height of 100 gives rows at 10,
        // 30, 50, 70 and 90.
        for (var y = Step / 2; y < stage.Size.Y; y += Step)
        {
            for (var x = Step / 2; x < stage.Size.X; x += Step)
            {
                // The canvas counts y downwards but the check counts it upwards. In a window 720
                // high, row 10 is tested at 710.
                var point = new Vector2(x, stage.Size.Y - y);
                if (check.Scrolls(point))
                {
                    ring.Color = Wheel;
                    // The wheel's ring has a radius of 5.5 and the dot one of 3.5, so both stay
                    // visible at the same point.
                    canvas.DrawCircle(x, y, Radius + 2f, ring);
                }

                switch (check.Test(point))
                {
                    case ClickEffect.Reacts:
                        fill.Color = Good;
                        canvas.DrawCircle(x, y, Radius, fill);
                        break;
                    case ClickEffect.LooksAlive:
                        fill.Color = Bad;
                        canvas.DrawCircle(x, y, Radius, fill);
                        break;
                    case ClickEffect.ReactsUnseen:
                        ring.Color = Bad;
                        canvas.DrawCircle(x, y, Radius, ring);
                        break;
                }
            }
        }
    }
}
