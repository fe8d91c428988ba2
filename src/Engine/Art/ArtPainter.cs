using System.Numerics;
using System.Runtime.InteropServices;
using Kesh.Engine.Skeletons;
using SkiaSharp;
using Svg.Skia;

namespace Kesh.Engine.Art;

/// <summary>Turns one drawing into pixels; one with a skeleton beside it also into its parts.</summary>
internal static class ArtPainter
{
    /// <summary>Room on a page for one picture with its rim.</summary>
    private const float Largest = 4088f;

    /// <param name="name">The name of the drawing in the library.</param>
    /// <param name="scale">Pixels in one drawing unit.</param>
    public static List<ArtPicture> Paint(string path, string name, in ArtHeader header, float scale)
    {
        scale = Math.Min(scale * header.Detail, Largest / Math.Max(header.Size.X, header.Size.Y));
        using var drawing = new SKSvg();
        // By its path, so that it may show other drawings: a portrait doesn't draw the fighter again.
        var whole = drawing.Load(path) ?? throw new FormatException("can't be drawn");
        var frame = whole.CullRect;
        var (width, height) = (Pixels(header.Size.X * scale), Pixels(header.Size.Y * scale));
        var toPixels = SKMatrix.CreateTranslation(-frame.Left, -frame.Top)
            .PostConcat(SKMatrix.CreateScale(width / frame.Width, height / frame.Height));
        var pictures = new List<ArtPicture>
        {
            new(name, width, height, Draw(whole, toPixels, width, height), Vector2.Zero, header.Size),
        };
        var size = header.Size;
        if (File.Exists(Path.ChangeExtension(path, ".skel.json")))
        {
            pictures.AddRange(SvgParts.Cut(File.ReadAllText(path)).Select(part => PaintPart(part, name, size, scale)));
        }

        return pictures;
    }

    private static int Pixels(float length) => Math.Max(1, (int)MathF.Ceiling(length - 0.01f));

    private static ArtPicture PaintPart(SvgPart part, string drawing, Vector2 size, float scale)
    {
        using var picture = part.Picture;
        var (left, top) = ((int)MathF.Floor(part.Bounds.Left * scale), (int)MathF.Floor(part.Bounds.Top * scale));
        var width = Math.Clamp((int)MathF.Ceiling(part.Bounds.Right * scale) - left, 1, (int)Largest);
        var height = Math.Clamp((int)MathF.Ceiling(part.Bounds.Bottom * scale) - top, 1, (int)Largest);
        var toPixels = SKMatrix.CreateScale(scale, scale).PostConcat(SKMatrix.CreateTranslation(-left, -top));
        return new ArtPicture(
            $"{drawing}#{part.Name}",
            width,
            height,
            Draw(picture, toPixels, width, height),
            new Vector2(left / scale, size.Y - ((top + height) / scale)),
            new Vector2((left + width) / scale, size.Y - (top / scale)));
    }

    private static byte[] Draw(SKPicture picture, SKMatrix toPixels, int width, int height)
    {
        var pixels = new byte[width * height * 4];
        var pin = GCHandle.Alloc(pixels, GCHandleType.Pinned);
        try
        {
            using var surface = SKSurface.Create(
                new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul), pin.AddrOfPinnedObject());
            surface.Canvas.SetMatrix(toPixels);
            surface.Canvas.DrawPicture(picture);
            surface.Canvas.Flush();
        }
        finally
        {
            pin.Free();
        }

        return pixels;
    }
}
