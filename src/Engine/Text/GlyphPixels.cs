using System.Numerics;
using System.Runtime.InteropServices;
using Kesh.Engine.Drawing;
using SkiaSharp;

namespace Kesh.Engine.Text;

/// <summary>
/// The shapes of an atlas in main memory. They are white, so one byte for each pixel is enough. Because they are kept,
/// all new shapes of a frame can be copied to the texture together, as whole rows.
/// </summary>
internal sealed class GlyphPixels(int width, int height) : IPixelSource
{
    // Shapes are drawn directly into the array, so the garbage collection mustn't move it.
    private readonly byte[] _opacities = GC.AllocateArray<byte>(width * height, pinned: true);

    public long Length => _opacities.Length * 4L;

    /// <summary>Returns the offset of a row's first byte.</summary>
    public long StartOf(int row) => row * width * 4L;

    /// <summary>Draws a shape into an area. Removes everything that was there before.</summary>
    /// <param name="origin">Where to draw the origin of the shape, from the top left corner of the area.</param>
    /// <param name="stroke">Width of the line along the shape's edge, in pixels; 0 to only fill the shape.</param>
    public void Draw(SKRectI area, SKPath path, Vector2 origin, float stroke)
    {
        // Use a canvas that begins at the area. On a larger one, a shape would look slightly different at each place.
        var info = new SKImageInfo(area.Width, area.Height, SKColorType.Alpha8, SKAlphaType.Premul);
        var first = Marshal.UnsafeAddrOfPinnedArrayElement(_opacities, (area.Top * width) + area.Left);
        using var surface = SKSurface.Create(info, first, width);
        using var paint = new SKPaint
        {
            Color = SKColors.White,
            IsAntialias = true,
            Style = stroke > 0f ? SKPaintStyle.StrokeAndFill : SKPaintStyle.Fill,
            StrokeWidth = stroke,
            StrokeJoin = SKStrokeJoin.Round,
        };
        surface.Canvas.Clear();
        surface.Canvas.Translate(origin.X, origin.Y);
        surface.Canvas.DrawPath(path, paint);
    }

    public void Read(long first, Span<byte> target)
    {
        var colors = MemoryMarshal.Cast<byte, uint>(target);
        var opacities = _opacities.AsSpan((int)(first / 4), colors.Length);
        for (var i = 0; i < colors.Length; i++)
        {
            colors[i] = opacities[i] * 0x01010101u;
        }
    }
}
