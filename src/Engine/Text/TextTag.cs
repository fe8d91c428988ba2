using System.Globalization;
using Kesh.Engine.Drawing;

namespace Kesh.Engine.Text;

internal enum TagKind : byte { Color, Bold, Size, Rise, Sprite }

/// <summary>
/// A tag inside a text, such as <c>&lt;size=125%&gt;</c>. Anything that isn't exactly a known tag is plain text.
/// </summary>
internal readonly ref struct TextTag
{
    /// <summary>
    /// Maximum length of a tag in characters. Without this limit, it would take long to read texts with many "&lt;".
    /// </summary>
    private const int Longest = 128;

    private static readonly Dictionary<string, Rgba> Names = new(StringComparer.OrdinalIgnoreCase)
    {
        ["black"] = Rgba.Black,
        ["blue"] = new(0, 0, 255),
        ["cyan"] = new(0, 255, 255),
        ["gray"] = new(128, 128, 128),
        ["green"] = new(0, 128, 0),
        ["orange"] = new(255, 165, 0),
        ["purple"] = new(160, 32, 240),
        ["red"] = new(255, 0, 0),
        ["white"] = Rgba.White,
        ["yellow"] = new(255, 235, 4),
    };

    private static readonly Dictionary<string, Rgba>.AlternateLookup<ReadOnlySpan<char>> ColorNames =
        Names.GetAlternateLookup<ReadOnlySpan<char>>();

    public TagKind Kind { get; private init; }

    public bool Closes { get; private init; }

    public int Length { get; private init; }

    public Rgba Color { get; private init; }

    /// <summary>
    /// Depending on the tag, either the factor for the font size, or the height above the baseline in the node's units.
    /// </summary>
    public float Number { get; private init; }

    public ReadOnlySpan<char> Name { get; private init; }

    /// <summary>Reads the tag at the start of a text that begins with "&lt;".</summary>
    public static bool TryRead(ReadOnlySpan<char> text, out TextTag tag)
    {
        tag = default;
        var end = text[..Math.Min(text.Length, Longest)].IndexOf('>');
        if (end < 2)
        {
            return false;
        }

        var body = text[1..end];
        var length = end + 1;
        switch (body)
        {
            case "b":
                tag = new TextTag { Kind = TagKind.Bold, Length = length };
                return true;
            case "/b":
                tag = new TextTag { Kind = TagKind.Bold, Length = length, Closes = true };
                return true;
            case "/color":
                tag = new TextTag { Kind = TagKind.Color, Length = length, Closes = true };
                return true;
            case "/size":
                tag = new TextTag { Kind = TagKind.Size, Length = length, Closes = true };
                return true;
            case "/voffset":
                tag = new TextTag { Kind = TagKind.Rise, Length = length, Closes = true };
                return true;
        }

        var equals = body.IndexOf('=');
        if (equals < 0)
        {
            return false;
        }

        var value = body[(equals + 1)..].Trim('"');
        switch (body[..equals])
        {
            case "color" when TryReadColor(value, out var color):
                tag = new TextTag { Kind = TagKind.Color, Length = length, Color = color };
                return true;
            case "size" when value.EndsWith("%") && TryReadNumber(value[..^1], out var percent) && percent is > 0f and <= 1000f:
                tag = new TextTag { Kind = TagKind.Size, Length = length, Number = percent / 100f };
                return true;
            case "voffset" when TryReadNumber(value, out var rise) && Math.Abs(rise) <= 1000f:
                tag = new TextTag { Kind = TagKind.Rise, Length = length, Number = rise };
                return true;
            case "sprite name" when value.Length > 0:
                tag = new TextTag { Kind = TagKind.Sprite, Length = length, Name = value };
                return true;
            default:
                return false;
        }
    }

    private static bool TryReadColor(ReadOnlySpan<char> value, out Rgba color) =>
        value.StartsWith("#") ? Rgba.TryParse(value, out color) : ColorNames.TryGetValue(value, out color);

    private static bool TryReadNumber(ReadOnlySpan<char> value, out float number) =>
        float.TryParse(value, NumberStyles.AllowLeadingSign | NumberStyles.AllowDecimalPoint, CultureInfo.InvariantCulture, out number);
}
