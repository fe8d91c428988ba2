using System.Globalization;
using System.Numerics;
using System.Xml;

namespace Kesh.Engine.Art;

/// <summary>Values from the first tag of an SVG file: its size and our own attributes.</summary>
/// <remarks>
/// <list type="bullet">
/// <item><c>data-pivot="0.5 0"</c> is the point of the drawing that is at the node's position, as shares of the width
/// and height. (0, 0) is the bottom left. UI elements ignore it.</item>
/// <item><c>data-border="12 12 12 12"</c> gives the widths of the edges that keep their size when the picture is
/// stretched: left, bottom, right, top.</item>
/// <item><c>data-detail="2"</c> multiplies the resolution, for pictures that need more or fewer pixels.</item>
/// <item><c>data-small="64"</c> is the width of a second, smaller copy, for places that show the picture small.</item>
/// <item><c>data-soft="true"</c> marks a drawing of light or shadow. The check for blurred pictures ignores it.</item>
/// </list>
/// </remarks>
internal readonly record struct ArtHeader(Vector2 Size, Vector2 Pivot, Vector4 Border, float Detail, float SmallWidth, bool IsSoft)
{
    private static readonly XmlReaderSettings Safe = new() { DtdProcessing = DtdProcessing.Ignore, XmlResolver = null };

    /// <exception cref="FormatException">
    /// The file isn't an SVG drawing, or a number in its first tag is invalid.
    /// </exception>
    public static ArtHeader Read(string path)
    {
        try
        {
            using var reader = XmlReader.Create(path, Safe);
            if (reader.MoveToContent() != XmlNodeType.Element || reader.LocalName != "svg")
            {
                throw new FormatException("is no SVG drawing");
            }

            var box = Numbers(reader, "viewBox", 4) ?? [0f, 0f, 0f, 0f];
            var size = new Vector2(Length(reader, "width") ?? box[2], Length(reader, "height") ?? box[3]);
            if (!(size.X > 0f && size.Y > 0f && size.X <= 16384f && size.Y <= 16384f))
            {
                throw new FormatException("has no usable size");
            }

            return new ArtHeader(
                size,
                Numbers(reader, "data-pivot", 2) is { } pivot ? new Vector2(pivot) : new Vector2(0.5f),
                Numbers(reader, "data-border", 4) is { } border ? new Vector4(border) : Vector4.Zero,
                Numbers(reader, "data-detail", 1) is [> 0f and <= 8f and var detail] ? detail : 1f,
                Numbers(reader, "data-small", 1) is [> 0f and var small] && small < size.X ? small : 0f,
                reader.GetAttribute("data-soft") == "true");
        }
        catch (XmlException error)
        {
            throw new FormatException($"can't be read: {error.Message}", error);
        }
    }

    private static float? Length(XmlReader reader, string name) =>
        reader.GetAttribute(name) is { } text && !text.EndsWith('%') ? Numbers(text.Replace("px", ""), name, 1)[0] : null;

    private static float[]? Numbers(XmlReader reader, string name, int count) =>
        reader.GetAttribute(name) is { } text ? Numbers(text, name, count) : null;

    private static float[] Numbers(string text, string name, int count)
    {
        var words = text.Split([' ', ',', '\n', '\t'], StringSplitOptions.RemoveEmptyEntries);
        var numbers = new float[words.Length];
        for (var i = 0; i < words.Length; i++)
        {
            if (!float.TryParse(words[i], CultureInfo.InvariantCulture, out numbers[i]) || !float.IsFinite(numbers[i]))
            {
                throw new FormatException($"has {name}=\"{text}\"");
            }
        }

        return numbers.Length == count ? numbers : throw new FormatException($"has {name}=\"{text}\" instead of {count} numbers");
    }
}
