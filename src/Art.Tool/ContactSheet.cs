/*
 * Draws many pictures into one PNG grid and returns the faults found on the way. Drawings and
 * Animations both first collect labelled cells, skipping files that fail, then hand Save a
 * callback that paints one cell. Save computes the grid and moves the canvas's origin to each
 * cell, so the callbacks work in coordinates relative to their cell. Faults never stop the sheet:
 * the good files are still drawn.
 */
using System.Xml;
using Kesh.Engine.Art;
using Kesh.Engine.Skeletons;
using SkiaSharp;
using Svg.Skia;

namespace Kesh.Art.Tool;

/// <summary>
/// Puts all drawings of a folder, or the animations of all its figures, side by side into one picture.
/// </summary>
public sealed class ContactSheet(string folder)
{
    private const int Big = 160;
    private const int Small = 60;
    private const int Gap = 8;
    private const int LabelHeight = 16;
    private const int Columns = 8;
    private const int Frames = 9;
    private const int StripHeight = 120;
    private const int StripColumns = 2;

    private static readonly SKColor Ground = new(0xbc, 0xd0, 0xb4);
    private static readonly SKColor Ink = new(0x2b, 0x1a, 0x30);

    /// <summary>Colour matrix that turns colours into grey.</summary>
    private static readonly float[] ToGrey =
        [.3f, .59f, .11f, 0, 0, .3f, .59f, .11f, 0, 0, .3f, .59f, .11f, 0, 0, 0, 0, 0, 1, 0];

    private readonly SKFont _font = new(
        SKTypeface.FromFile(Path.Combine(AppContext.BaseDirectory, "fonts", "Roboto-Regular.ttf")), 12);

    /// <returns>A message for each drawing that is faulty.</returns>
    public List<string> Drawings(string picture)
    {
        var faults = new List<string>();
        var cells = new List<(string Label, SKPicture Drawing)>();
        foreach (var file in Files("*.svg"))
        {
            try
            {
                var drawing = new SKSvg().FromSvg(DrawingText.Read(file));
                // The pattern rejects null as well as an empty area. Draw divides by the longer
                // side of that area, so it must not be zero.
                if (drawing is { CullRect.IsEmpty: false })
                {
                    cells.Add((Label(file, ".svg"), drawing));
                }
                else
                {
                    faults.Add($"{file}: can't be drawn");
                }
            }
            catch (Exception fault) when (fault is XmlException or FormatException)
            {
                faults.Add($"{file}: {fault.Message}");
            }
        }

        // A cell is 160 + 60 + 2 * 8 = 236 wide and 160 + 16 + 8 = 184 high. The two small copies
        // are stacked beside the big one and take 60 + 8 + 60 = 128 of its 160 pixels.
        const int width = Big + Small + (2 * Gap);
        const int height = Big + LabelHeight + Gap;
        Save(picture, cells.Count, Columns, width, height, (canvas, i) =>
        {
            var (label, drawing) = cells[i];
            Draw(canvas, drawing, SKRect.Create(0, LabelHeight, Big, Big), false);
            Draw(canvas, drawing, SKRect.Create(Big + Gap, LabelHeight, Small, Small), true);
            Draw(canvas, drawing, SKRect.Create(Big + Gap, LabelHeight + Small + Gap, Small, Small), false);
            Write(canvas, label);
        });
        return faults;
    }

    /// <returns>A message for each fault that was found in the skeletons.</returns>
    public List<string> Animations(string picture, string[] names)
    {
        var faults = new List<string>();
        var cells = new List<(string Label, SKImage Strip)>();
        foreach (var file in Files("*.skel.json"))
        {
            try
            {
                var skeleton = new SkeletonReader(File.ReadAllText).Read(file);
                // A missing animation is only reported here; Draw below still gets the full list
                // of names.
                faults.AddRange(names.Where(n => !skeleton.HasAnimation(n)).Select(n => $"{file}: has no \"{n}\""));
                using var strip = new SkeletonStrip(skeleton, File.ReadAllText);
                faults.AddRange(strip.UnusedParts.Select(p => $"{file}: never shows the part \"{p}\""));
                cells.Add((Label(file, ".skel.json"), strip.Draw(names, Frames, StripHeight)));
            }
            catch (FormatException fault)
            {
                faults.Add(fault.Message);
            }
        }

        // Strips can differ in size, so the largest one sets the cell for all. DefaultIfEmpty
        // supplies 0 when no skeleton could be read, because Max would throw on an empty sequence.
        var width = cells.Select(c => c.Strip.Width).DefaultIfEmpty().Max() + Gap;
        var height = cells.Select(c => c.Strip.Height).DefaultIfEmpty().Max() + LabelHeight + Gap;
        Save(picture, cells.Count, StripColumns, width, height, (canvas, i) =>
        {
            Write(canvas, cells[i].Label);
            canvas.DrawImage(cells[i].Strip, 0, LabelHeight, SKSamplingOptions.Default);
        });
        return faults;
    }

    /// <summary>
    /// Returns all matching files. Files and folders whose names start with an underscore are left out, because they
    /// contain only shared parts.
    /// </summary>
    private IEnumerable<string> Files(string pattern) =>
        Directory.EnumerateFiles(folder, pattern, SearchOption.AllDirectories)
            .Where(f => !Label(f, "").Split('/').Any(n => n.StartsWith('_')))
            .Order(StringComparer.Ordinal);

    /// <summary>
    /// Cuts off the ending by its length alone, so the file must really end with it:
    /// "imp/front.skel.json" becomes "imp/front". Files passes an empty ending and relies on the
    /// forward slashes to test each folder name on every platform.
    /// </summary>
    private string Label(string file, string ending) =>
        Path.GetRelativePath(folder, file)[..^ending.Length].Replace('\\', '/');

    private void Write(SKCanvas canvas, string label)
    {
        using var paint = new SKPaint { Color = Ink, IsAntialias = true };
        canvas.DrawText(label, 0, LabelHeight - 4, SKTextAlign.Left, _font, paint);
    }

    /// <summary>
    /// Fits the drawing by its longer side and aligns it to the top left: 200 x 100 into 160 x 160
    /// is scaled by 0.8 to 160 x 80. The target must be square, since only its width sets the
    /// scale.
    /// </summary>
    private static void Draw(SKCanvas canvas, SKPicture drawing, SKRect into, bool isGrey)
    {
        var size = drawing.CullRect;
        using var paint = new SKPaint { ColorFilter = isGrey ? SKColorFilter.CreateColorMatrix(ToGrey) : null };
        canvas.Save();
        canvas.ClipRect(into);
        // The layer collects the whole drawing, and the grey filter is applied once when the layer
        // is restored. Together with Save above, this needs two Restore calls.
        canvas.SaveLayer(paint);
        // The canvas applies these in reverse: the drawing's corner moves to the origin, then it
        // is scaled, then it moves into the target.
        canvas.Translate(into.Left, into.Top);
        canvas.Scale(into.Width / Math.Max(size.Width, size.Height));
        canvas.Translate(-size.Left, -size.Top);
        canvas.DrawPicture(drawing);
        canvas.Restore();
        canvas.Restore();
    }

    private static void Save(string picture, int count, int columns, int width, int height, Action<SKCanvas, int> drawCell)
    {
        // Fewer pictures than columns make the sheet narrower. Without any, one empty cell
        // remains, so the surface still has a valid size. Ten pictures in 8 columns need (10 + 7)
        // / 8 = 2 rows.
        columns = Math.Clamp(count, 1, columns);
        var rows = Math.Max(1, (count + columns - 1) / columns);
        // Each cell's size already includes the gap to its right and below; the extra gap is for
        // the left and top edges.
        using var surface = SKSurface.Create(new SKImageInfo((columns * width) + Gap, (rows * height) + Gap));
        surface.Canvas.Clear(Ground);
        for (var i = 0; i < count; i++)
        {
            surface.Canvas.Save();
            // With 8 columns, picture 9 lands in column 1 of row 1. Save and Restore around it
            // keep the offsets from adding up.
            surface.Canvas.Translate(Gap + (i % columns * width), Gap + (i / columns * height));
            drawCell(surface.Canvas, i);
            surface.Canvas.Restore();
        }

        using var image = surface.Snapshot();
        using var data = image.Encode(SKEncodedImageFormat.Png, 90);
        using var file = File.Create(picture);
        data.SaveTo(file);
    }
}
