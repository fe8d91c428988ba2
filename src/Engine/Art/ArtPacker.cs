using Kesh.Engine.Drawing;

namespace Kesh.Engine.Art;

/// <summary>Packs the pictures of a group onto sheets.</summary>
internal static class ArtPacker
{
    /// <summary>
    /// Width of the border around each picture, in pixels. It repeats the picture's edge, so that neighbouring pictures
    /// don't show when the picture is stretched.
    /// </summary>
    private const int Rim = 1;

    /// <summary>
    /// Possible widths and maximum heights of a sheet, in pixels: about a quarter, half or all of a page's side, so
    /// that sheets fit together on a page. Sheets of backgrounds can have other widths.
    /// </summary>
    private static readonly int[] Sides = [1020, 2040, PageSpace.LargestPage - TexturePage.Corner];

    /// <summary>Copies the pictures onto sheets and frees their own pixels.</summary>
    public static List<ArtSheet> Pack(IReadOnlyCollection<ArtPicture> pictures)
    {
        // Units are shown part by part. The picture of a whole unit is rarely needed, so it comes last and may be on
        // another page.
        var figures = pictures.Where(static p => p.Name.Contains('#')).Select(static p => p.Name[..p.Name.IndexOf('#')]).ToHashSet();
        return
        [
            .. pictures.GroupBy(p => (
                    IsFigure: figures.Contains(p.Name), IsLarge: LargeCopy.Is(p.Name), IsBackground: ArtSheet.IsBackground(p.Width, p.Height)))
                .OrderBy(static group => group.Key)
                .SelectMany(static group => PackAlike(group, group.Key.IsBackground)),
        ];
    }

    private static List<ArtSheet> PackAlike(IEnumerable<ArtPicture> pictures, bool isBackground)
    {
        // A fixed order makes the same sheets from the same pictures every time.
        var left = pictures.OrderByDescending(static p => p.Height).ThenBy(static p => p.Name, StringComparer.Ordinal).ToList();
        var widest = left.Select(static p => p.Width).DefaultIfEmpty(0).Max() + (2 * Rim);
        var tallest = left.Select(static p => p.Height).DefaultIfEmpty(0).Max() + (2 * Rim);
        var width = isBackground ? widest : Sides.First(side => side >= widest);
        var height = isBackground ? Sides[^1] : Sides.First(side => side >= tallest);
        var sheets = new List<ArtSheet>();
        while (left.Count > 0)
        {
            var packer = new RectanglePacker(width, height);
            var placed = new List<(ArtPicture Picture, int X, int Y)>();
            left.RemoveAll(picture =>
            {
                var fits = packer.TryPlace(picture.Width + (2 * Rim), picture.Height + (2 * Rim), out var x, out var y);
                if (fits)
                {
                    placed.Add((picture, x + Rim, y + Rim));
                }

                return fits;
            });
            sheets.Add(Draw(placed, width, packer.UsedHeight));
        }

        return sheets;
    }

    private static ArtSheet Draw(List<(ArtPicture Picture, int X, int Y)> placed, int width, int height)
    {
        var pixels = new ArtPixels(width, height);
        var sheet = pixels.Bytes;
        var entries = new ArtEntry[placed.Count];
        for (var i = 0; i < placed.Count; i++)
        {
            var (picture, x, y) = placed[i];
            var source = picture.Pixels.Bytes;
            for (var row = -Rim; row < picture.Height + Rim; row++)
            {
                var from = source.Slice(Math.Clamp(row, 0, picture.Height - 1) * picture.Width * 4, picture.Width * 4);
                var to = sheet[((((y + row) * width) + x - Rim) * 4)..];
                from[..4].CopyTo(to);
                from.CopyTo(to[4..]);
                from[^4..].CopyTo(to[(from.Length + 4)..]);
            }

            picture.Pixels.Dispose();
            entries[i] = new ArtEntry(picture.Name, x, y, picture.Width, picture.Height, picture.PieceMin, picture.PieceMax);
        }

        return new ArtSheet(width, height, new PackedPixels(width, height, pixels), entries);
    }
}
