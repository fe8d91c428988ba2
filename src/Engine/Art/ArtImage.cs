using Kesh.Runtime;
using SkiaSharp;
using Svg.Skia;

namespace Kesh.Engine.Art;

/// <summary>Draws pictures that are shown outside the game's window.</summary>
public static class ArtImage
{
    /// <summary>
    /// Draws a picture in the middle of a square. Returns null if there is no such drawing. Can be called on any
    /// thread.
    /// </summary>
    /// <param name="folder">Folder of the <see cref="ArtLibrary"/>.</param>
    /// <param name="name">Name of a whole drawing, such as "folder/name".</param>
    /// <param name="side">Width and height of the square, in pixels.</param>
    public static SKBitmap? Draw(string folder, string name, int side)
    {
        if (FolderPath.Find(folder, name + ".svg") is not { } path || !File.Exists(path))
        {
            return null;
        }

        using var svg = new SKSvg();
        SKPicture drawing;
        try
        {
            drawing = svg.FromSvg(DrawingText.Read(path))!;
        }
        catch (Exception error)
        {
            // The SVG library can throw any kind of exception.
            Log.Error($"#art# {path} can't be drawn: {error.Message}");
            return null;
        }

        var frame = drawing.CullRect;
        var scale = side / Math.Max(frame.Width, frame.Height);
        var image = new SKBitmap(new SKImageInfo(side, side, SKColorType.Rgba8888, SKAlphaType.Premul), SKBitmapAllocFlags.ZeroPixels);
        using var canvas = new SKCanvas(image);
        canvas.Translate(side / 2f, side / 2f);
        canvas.Scale(scale);
        canvas.Translate(-frame.MidX, -frame.MidY);
        canvas.DrawPicture(drawing);
        return image;
    }
}
