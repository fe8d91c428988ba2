/*
 * Collects labelled pictures and writes them to one or more PNG files. Save asks Arrange how many
 * of the remaining pictures fit on a sheet, lets Draw paint them at those places, and continues
 * with the first one left over. Arrange and Draw both rely on a cell being a label strip with the
 * picture below it. The sheet owns the added pictures until Dispose.
 */
using Kesh.Engine.Text;
using SkiaSharp;

namespace Kesh.Ui.Tool;

/// <summary>Puts pictures side by side, each with a label.</summary>
internal sealed class PictureSheet : IDisposable
{
    private const int Columns = 4;
    private const int Rows = 2;
    private const int LeastPage = 2400;
    private const int LabelHeight = 24;
    private const int Gap = 12;

    private readonly List<(string Label, SKImage Image)> _shots = [];
    private readonly SKFont _font = new(
        SKTypeface.FromFile(Path.Combine(AppContext.BaseDirectory, "fonts", FontLibrary.Regular + ".ttf")), LabelHeight * 0.7f);

    /// <summary>
    /// Takes over the image: Dispose frees it, so the caller must not.
    /// </summary>
    public void Add(string label, SKImage image) => _shots.Add((label, image));

    /// <param name="picture">
    /// Path of the PNG file. If the pictures need more than one sheet, the others are called "name-2.png" and so on. A
    /// single picture is saved without its label.
    /// </param>
    public void Save(string picture)
    {
        // The full path is needed because a bare "sheet.png" has no folder part, and creating a
        // folder with an empty name throws.
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(picture))!);
        if (_shots is [var single])
        {
            Write(single.Image, picture);
            return;
        }

        var (first, page) = (0, 1);
        while (first < _shots.Count)
        {
            var places = Arrange(first, out var size);
            using var sheet = Draw(first, places, size);
            Write(sheet, page == 1 ? picture : $"{Path.ChangeExtension(picture, null)}-{page}{Path.GetExtension(picture)}");
            // Arrange places at least one picture, so this loop ends. Without pictures it doesn't
            // start, and no file is written.
            first += places.Count;
            page++;
        }
    }

    public void Dispose()
    {
        // The font doesn't free its typeface, so that is done separately, while the font can still
        // be asked for it.
        _shots.ForEach(static shot => shot.Image.Dispose());
        _font.Typeface?.Dispose();
        _font.Dispose();
    }

    private static void Write(SKImage image, string path)
    {
        using var data = image.Encode(SKEncodedImageFormat.Png, 90);
        File.WriteAllBytes(path, data.ToArray());
    }

    /// <summary>
    /// A label wider than its picture widens the cell, so it can't run into the next label.
    /// </summary>
    private int WidthOf(int shot) => Math.Max(_shots[shot].Image.Width, (int)_font.MeasureText(_shots[shot].Label)) + Gap;

    /// <summary>Returns the positions of as many pictures as fit on one sheet, row by row.</summary>
    private List<SKPointI> Arrange(int first, out SKSizeI size)
    {
        var places = new List<SKPointI>();
        var (x, y, rowHeight) = (0, 0, 0);
        var model = _shots[first].Image;
        // The first picture sets the page's limits. One of 1080 x 1920 gives 4 * 1092 = 4368 by 2
        // * 1956 = 3912, while small ones get 2400 by 2400 and may fit in more columns or rows.
        var (pageWidth, pageHeight) = (
            Math.Max(LeastPage, Columns * (model.Width + Gap)), Math.Max(LeastPage, Rows * (model.Height + LabelHeight + Gap)));
        size = SKSizeI.Empty;
        for (var i = first; i < _shots.Count; i++)
        {
            if (x > 0 && x + WidthOf(i) > pageWidth)
            {
                (x, y, rowHeight) = (0, y + rowHeight, 0);
            }

            var height = _shots[i].Image.Height + LabelHeight + Gap;
            // The first row is exempt, as is the first picture of a row above, so a picture larger
            // than the page still gets a place.
            if (y > 0 && y + height > pageHeight)
            {
                break;
            }

            places.Add(new SKPointI(x, y));
            x += WidthOf(i);
            rowHeight = Math.Max(rowHeight, height);
            // Only the room in use counts, so a half-empty sheet is saved without its blank rest.
            size = new SKSizeI(Math.Max(size.Width, x), Math.Max(size.Height, y + rowHeight));
        }

        return places;
    }

    private SKImage Draw(int first, List<SKPointI> places, SKSizeI size)
    {
        using var paint = new SKPaint { IsAntialias = true };
        using var surface = SKSurface.Create(new SKImageInfo(size.Width, size.Height));
        surface.Canvas.Clear(SKColors.White);
        for (var i = 0; i < places.Count; i++)
        {
            var (label, image) = _shots[first + i];
            // The text is placed by its baseline, 18 pixels down in the strip of 24.
            surface.Canvas.DrawText(label, places[i].X, places[i].Y + (LabelHeight * 0.75f), SKTextAlign.Left, _font, paint);
            surface.Canvas.DrawImage(image, places[i].X, places[i].Y + LabelHeight, SKSamplingOptions.Default);
        }

        return surface.Snapshot();
    }
}
