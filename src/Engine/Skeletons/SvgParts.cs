using System.Xml;
using System.Xml.Linq;
using SkiaSharp;
using Svg.Skia;

namespace Kesh.Engine.Skeletons;

/// <summary>One top-level group of a drawing, as a picture in the coordinates of the drawing.</summary>
/// <param name="Bounds">The area that the part covers, including soft edges.</param>
public sealed record SvgPart(string Name, SKPicture Picture, SKRect Bounds);

/// <summary>Splits a drawing into its parts.</summary>
public static class SvgParts
{
    /// <summary>How far parts may extend beyond the drawing's frame, as a share of its size.</summary>
    private const float Margin = 0.5f;

    /// <summary>Number of pixels along the longer side when measuring the area that a part covers.</summary>
    private const int BoundsResolution = 512;

    private static readonly HashSet<string> Shared =
    [
        "defs", "style", "linearGradient", "radialGradient", "clipPath", "mask", "pattern", "filter", "symbol",
        "title", "desc", "metadata",
    ];

    private static readonly XmlReaderSettings Safe = new() { DtdProcessing = DtdProcessing.Prohibit, XmlResolver = null };

    /// <exception cref="FormatException">
    /// The text isn't a valid drawing, or it has shapes outside of all parts.
    /// </exception>
    public static List<SvgPart> Cut(string svg)
    {
        var root = Parse(svg);
        var frame = Frame(root);
        var big = SKRect.Inflate(frame, frame.Width * Margin, frame.Height * Margin);
        root.SetAttributeValue("viewBox", FormattableString.Invariant($"{big.Left} {big.Top} {big.Width} {big.Height}"));
        root.SetAttributeValue("width", big.Width);
        root.SetAttributeValue("height", big.Height);

        var parts = new List<SvgPart>();
        foreach (var element in root.Elements().Where(e => !Shared.Contains(e.Name.LocalName)).ToList())
        {
            var name = (string?)element.Attribute("id");
            if (element.Name.LocalName != "g" || string.IsNullOrEmpty(name))
            {
                throw new FormatException($"<{element.Name.LocalName}> stands outside of every <g id=\"part\">");
            }

            if (parts.Exists(p => p.Name == name))
            {
                throw new FormatException($"part \"{name}\" stands twice in the drawing");
            }

            // Draw every part, even if the drawing hides it. Some parts, such as closed eyes, are hidden at first, and
            // the skeleton decides when to show them.
            element.SetAttributeValue("visibility", null);
            var picture = Draw(root, element, big);
            parts.Add(new SvgPart(name, picture, Covered(picture, big)));
        }

        return parts;
    }

    private static XElement Parse(string svg)
    {
        try
        {
            using var reader = XmlReader.Create(new StringReader(svg), Safe);
            return XDocument.Load(reader).Root!;
        }
        catch (XmlException error)
        {
            throw new FormatException(error.Message, error);
        }
    }

    private static SKRect Frame(XElement root)
    {
        var box = ((string?)root.Attribute("viewBox") ?? $"0 0 {Size(root, "width")} {Size(root, "height")}")
            .Split([' ', ','], StringSplitOptions.RemoveEmptyEntries)
            .Select(n => float.TryParse(n, out var number) ? number : 0f).ToArray();
        return box is [var x, var y, > 0f and var width, > 0f and var height]
            ? SKRect.Create(x, y, width, height)
            : throw new FormatException("has neither a viewBox nor a width and height");
    }

    private static string Size(XElement root, string name) => ((string?)root.Attribute(name))?.Replace("px", "") ?? "0";

    /// <summary>
    /// Draws a single part. The other parts become definitions, so that this one can use their shapes and colours.
    /// </summary>
    private static SKPicture Draw(XElement root, XElement part, SKRect frame)
    {
        XNamespace svg = root.Name.Namespace;
        var alone = new XElement(root.Name, root.Attributes());
        alone.Add(root.Elements().Where(e => Shared.Contains(e.Name.LocalName)));
        alone.Add(new XElement(svg + "defs", root.Elements().Where(e => e != part && !Shared.Contains(e.Name.LocalName))));
        alone.Add(part);
        using var drawing = new SKSvg();
        var picture = drawing.FromSvg(alone.ToString(SaveOptions.DisableFormatting))
            ?? throw new FormatException($"part \"{part.Attribute("id")?.Value}\" can't be drawn");

        // The SVG library moves the frame's corner to (0, 0). Move it back, so that all parts share the drawing's
        // coordinates.
        using var recorder = new SKPictureRecorder();
        var canvas = recorder.BeginRecording(frame);
        canvas.Translate(frame.Left, frame.Top);
        canvas.DrawPicture(picture);
        return recorder.EndRecording();
    }

    private static SKRect Covered(SKPicture picture, SKRect frame)
    {
        var scale = BoundsResolution / Math.Max(frame.Width, frame.Height);
        using var bitmap = new SKBitmap(new SKImageInfo(
            (int)MathF.Ceiling(frame.Width * scale), (int)MathF.Ceiling(frame.Height * scale), SKColorType.Alpha8));
        using (var canvas = new SKCanvas(bitmap))
        {
            canvas.Clear();
            canvas.Scale(scale);
            canvas.Translate(-frame.Left, -frame.Top);
            canvas.DrawPicture(picture);
        }

        int left = bitmap.Width, top = bitmap.Height, right = -1, bottom = -1;
        var pixels = bitmap.GetPixelSpan();
        for (var y = 0; y < bitmap.Height; y++)
        {
            var row = pixels.Slice(y * bitmap.RowBytes, bitmap.Width);
            var first = row.IndexOfAnyExcept((byte)0);
            if (first >= 0)
            {
                left = Math.Min(left, first);
                right = Math.Max(right, row.LastIndexOfAnyExcept((byte)0));
                top = Math.Min(top, y);
                bottom = y;
            }
        }

        return right < 0
            ? SKRect.Empty
            : new SKRect(
                frame.Left + ((left - 1) / scale),
                frame.Top + ((top - 1) / scale),
                frame.Left + ((right + 2) / scale),
                frame.Top + ((bottom + 2) / scale));
    }
}
