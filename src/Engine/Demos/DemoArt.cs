/*
 * Supplies the demos with pictures that need no image files. Two white shapes are computed pixel
 * by pixel, each on a texture page of its own, and whoever shows them gives them their colour. The
 * helpers hang such pictures and texts under a UI node.
 */
using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Text;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Engine.Demos;

/// <summary>Simple shapes and colours for the demos.</summary>
internal static class DemoArt
{
    public static readonly Rgba Blue = new(58, 132, 224);
    public static readonly Rgba Gold = new(255, 200, 60);
    public static readonly Rgba Panel = new(52, 58, 92);
    public static readonly Rgba Deep = new(32, 36, 62);

    private const int Radius = 20;
    private const int Side = (2 * Radius) + 8;

    /// <summary>A white box with round corners. It can be stretched.</summary>
    public static Sprite RoundBox { get; } = Make("round box", Radius, new Vector4(Radius));

    public static Sprite Disc { get; } = Make("disc", Side / 2f, Vector4.Zero);

    public static UiRect Box(Node parent, string name, Rgba color, Sprite? sprite)
    {
        var rect = UiRect.Create(name, parent);
        rect.Node.Add(new Image { Color = color, Sprite = sprite });
        return rect;
    }

    public static Label Write(UiRect rect, string text, float size, TextAlign align = TextAlign.Center) =>
        rect.Node.Add(new Label { Text = text, Style = new TextStyle { Size = size, Align = align, AutoSize = true, MaxSize = size } });

    /// <summary>
    /// Draws a white square with round corners. A radius of half the side, 24, leaves no straight
    /// edge, so it gives a disc.
    /// </summary>
    private static Sprite Make(string name, float radius, Vector4 border)
    {
        const int At = TexturePage.Corner;
        var page = new TexturePage(At + Side, At + Side);
        var pixels = new byte[Side * Side * 4];
        for (var y = 0; y < Side; y++)
        {
            for (var x = 0; x < Side; x++)
            {
                var fromMiddle = Vector2.Abs(new Vector2(x + 0.5f, y + 0.5f) - new Vector2(Side / 2f));
                // Distance from the inner square that holds the corner centres. With radius 20 it
                // reaches 4 from the middle: pixel (0, 24) is 19.5 outside and full, pixel (0, 0)
                // is 27.6 outside and empty.
                var outside = Vector2.Max(fromMiddle - new Vector2((Side / 2f) - radius), Vector2.Zero).Length();
                // All four bytes get the same coverage, which is white in premultiplied colour.
                pixels.AsSpan(((y * Side) + x) * 4, 4).Fill((byte)(Math.Clamp(radius - outside + 0.5f, 0f, 1f) * 255f));
            }
        }

        page.Write(At, At, Side, Side, new PixelArray(pixels));
        // UvMin has the larger v, so the first pixel row is at the sprite's greatest y.
        return new Sprite
        {
            Name = name, Page = page, Size = new Vector2(Side), Border = border,
            UvMin = new Vector2(At, At + Side) / (At + Side), UvMax = new Vector2(At + Side, At) / (At + Side),
        };
    }
}
