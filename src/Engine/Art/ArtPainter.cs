using System.Numerics;
using Kesh.Engine.Skeletons;
using SkiaSharp;
using Svg.Skia;

namespace Kesh.Engine.Art;

/// <summary>
/// Turns a drawing into pixels. If there is a skeleton file beside it, each part of the drawing also becomes a picture
/// of its own.
/// </summary>
internal static class ArtPainter
{
    /// <summary>
    /// Maximum width and height of a picture, in pixels. With the border that the packer adds, such a picture just fits
    /// on the largest possible page.
    /// </summary>
    private const float Largest = 4088f;

    /// <summary>
    /// Width of a rim, in drawing units. A rim is the white shape that is drawn behind a unit's part and sticks out on
    /// all sides.
    /// </summary>
    private const float RimWidth = 7f;

    /// <summary>
    /// Resolution of a rim, as a share of its part's resolution. Half is enough, because rims are plain and soft. The
    /// upper limit is <see cref="FinestRim"/>, in pixels per drawing unit.
    /// </summary>
    private const float RimDetail = 0.5f;

    private const float FinestRim = 0.4f;
    private const int RimSteps = 16;

    /// <param name="name">Name of the drawing in the library.</param>
    /// <param name="scale">Number of window pixels per drawing unit.</param>
    public static List<ArtPicture> Paint(string path, string name, in ArtHeader header, float scale)
    {
        var usual = header.SmallWidth > 0f ? scale * header.SmallWidth / header.Size.X : 0f;
        scale = Math.Min(scale * header.Detail, Largest / Math.Max(header.Size.X, header.Size.Y));
        var text = DrawingText.Read(path);
        using var drawing = new SKSvg();
        var whole = drawing.FromSvg(text) ?? throw new FormatException("can't be drawn");
        var size = header.Size;
        var pictures = new List<ArtPicture> { PaintWhole(name, whole, size, usual > 0f ? usual : scale) };
        if (usual > 0f)
        {
            pictures.Add(PaintWhole(LargeCopy.Of(name), whole, size, scale));
        }

        if (File.Exists(Path.ChangeExtension(path, ".skel.json")))
        {
            foreach (var part in SvgParts.Cut(text))
            {
                using var picture = part.Picture;
                pictures.Add(PaintPiece($"{name}#{part.Name}", picture, part.Bounds, size, scale));
                if (ArtRims.Has(name))
                {
                    pictures.Add(PaintRim(part, name, size, MathF.Min(FinestRim, scale * RimDetail)));
                }
            }
        }

        return pictures;
    }

    private static ArtPicture PaintWhole(string name, SKPicture drawing, Vector2 size, float scale)
    {
        var frame = drawing.CullRect;
        var (width, height) = (Pixels(size.X * scale), Pixels(size.Y * scale));
        var toPixels = SKMatrix.CreateTranslation(-frame.Left, -frame.Top)
            .PostConcat(SKMatrix.CreateScale(width / frame.Width, height / frame.Height));
        return new ArtPicture(name, width, height, Draw(drawing, toPixels, width, height), Vector2.Zero, size);
    }

    private static int Pixels(float length) => Math.Max(1, (int)MathF.Ceiling(length - 0.01f));

    /// <summary>Draws the part's shape in white, a little larger on all sides.</summary>
    private static ArtPicture PaintRim(SvgPart part, string drawing, Vector2 size, float scale)
    {
        var bounds = SKRect.Inflate(part.Bounds, RimWidth + 1f, RimWidth + 1f);
        using var shape = Silhouette(part.Picture, bounds, scale);
        using var recorder = new SKPictureRecorder();
        var canvas = recorder.BeginRecording(bounds);
        for (var i = 0; i < RimSteps; i++)
        {
            var (sin, cos) = MathF.SinCos(i * MathF.Tau / RimSteps);
            var place = SKRect.Create(
                bounds.Left + (cos * RimWidth), bounds.Top + (sin * RimWidth), shape.Width / scale, shape.Height / scale);
            canvas.DrawImage(shape, place, new SKSamplingOptions(SKFilterMode.Linear));
        }

        using var rim = recorder.EndRecording();
        return PaintPiece(ArtRims.Of($"{drawing}#{part.Name}"), rim, bounds, size, scale);
    }

    /// <summary>
    /// Draws the part's shape once as a white image. The rim is made of sixteen copies of this image, which is much
    /// faster than drawing the shape's curves sixteen times.
    /// </summary>
    private static SKImage Silhouette(SKPicture picture, SKRect bounds, float scale)
    {
        using var surface = SKSurface.Create(new SKImageInfo(
            Pixels(bounds.Width * scale), Pixels(bounds.Height * scale), SKColorType.Rgba8888, SKAlphaType.Premul));
        using var white = new SKPaint { ColorFilter = SKColorFilter.CreateBlendMode(SKColors.White, SKBlendMode.SrcIn) };
        surface.Canvas.Scale(scale);
        surface.Canvas.Translate(-bounds.Left, -bounds.Top);
        surface.Canvas.DrawPicture(picture, white);
        return surface.Snapshot();
    }

    private static ArtPicture PaintPiece(string name, SKPicture picture, SKRect bounds, Vector2 size, float scale)
    {
        var (left, top) = ((int)MathF.Floor(bounds.Left * scale), (int)MathF.Floor(bounds.Top * scale));
        var width = Math.Clamp((int)MathF.Ceiling(bounds.Right * scale) - left, 1, (int)Largest);
        var height = Math.Clamp((int)MathF.Ceiling(bounds.Bottom * scale) - top, 1, (int)Largest);
        var toPixels = SKMatrix.CreateScale(scale, scale).PostConcat(SKMatrix.CreateTranslation(-left, -top));
        return new ArtPicture(
            name,
            width,
            height,
            Draw(picture, toPixels, width, height),
            new Vector2(left / scale, size.Y - ((top + height) / scale)),
            new Vector2((left + width) / scale, size.Y - (top / scale)));
    }

    private static ArtPixels Draw(SKPicture picture, SKMatrix toPixels, int width, int height)
    {
        var pixels = new ArtPixels(width, height);
        pixels.Draw(picture, toPixels);
        return pixels;
    }
}
