/*
 * Reads the style file once, in the constructor, into lookup tables for fonts, font colours and
 * materials and into a Palette. Afterwards the tables aren't changed, and the Find methods answer
 * from them. Mistakes in the file or in a name that is looked up are thrown through Fault of the
 * element concerned. WithSize is also used outside loading, when a TextDescription changes the
 * size of a text.
 */
using System.Numerics;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Engine.Drawing;
using Kesh.Engine.Text;

namespace Kesh.Client.Ui.Style;

/// <summary>Colours, fonts and materials, by the names that files of windows use.</summary>
public sealed class StyleSheet
{
    public const string File = "style";

    private readonly Dictionary<string, TextStyle> _fonts = [];
    private readonly Dictionary<string, Rgba> _fontColors = [];
    /// <summary>
    /// The plain material is entered in advance, so it can be found without being declared. A file
    /// that declares a material of the same name fails in Add as a duplicate.
    /// </summary>
    private readonly Dictionary<string, GraphicMaterial> _materials = new() { [GraphicMaterial.Plain.Name] = GraphicMaterial.Plain };

    /// <exception cref="FormatException">The file has a mistake.</exception>
    internal StyleSheet(MarkupElement root)
    {
        if (root.Name != File)
        {
            // A root named ScreenFiles.Broken carries an error message in its "text" attribute,
            // which is passed on as it is. Any other wrong root is reported as the wrong kind of
            // file.
            throw root.Name == ScreenFiles.Broken ? new FormatException(root["text"]) : root.Fault($"this file holds a <{File}>, not a <{root.Name}>");
        }

        var colors = new List<Palette.Swatch>();
        foreach (var element in root.Children)
        {
            // Elements with other names are skipped without an error.
            switch (element.Name)
            {
                case "color":
                    // Roles may repeat here, unlike the names of fonts and materials, because the
                    // swatches go into a list and the palette takes the first match.
                    colors.Add(new Palette.Swatch(element.ReadMember<ColorRole>(element.Required("role")), ReadColor(element, element.Required("value"))));
                    break;
                case "font":
                    Add(_fonts, element, ReadFont(element));
                    // Must follow Add, which throws on a duplicate name before this assignment
                    // could overwrite the earlier colour. Both tables thus have the same keys, and
                    // ColorOf can index this one for any font that FindFont accepts.
                    _fontColors[element.Required("name")] = ReadColor(element, element["color"]);
                    break;
                case "material":
                    Add(_materials, element, new GraphicMaterial(
                        element.Required("name"), ReadColor(element, element["fill"]), element.Number("phase"), element.Number("opacity", 1f)));
                    break;
            }
        }

        Palette = new Palette(colors);
    }

    public Palette Palette { get; }

    /// <summary>
    /// A missing text means white, but a text that can't be parsed is an error.
    /// </summary>
    internal static Rgba ReadColor(MarkupElement at, string? text) =>
        text == null ? Rgba.White : Rgba.TryParse(text, out var color) ? color : throw at.Fault($"\"{text}\" is no colour");

    /// <param name="at">The element that names the font. Its place is part of the error message.</param>
    /// <param name="text">Name of the font, and optionally a size, as in "h1 40".</param>
    internal TextStyle FindFont(MarkupElement at, string text)
    {
        var words = MarkupElement.Words(text);
        if (words.Length is 0 or > 2 || !_fonts.TryGetValue(words[0], out var font))
        {
            throw at.Fault($"there is no font \"{text}\", only {string.Join(", ", _fonts.Keys)}");
        }

        // For a font with size 60 and maximum 80, "h1" returns it unchanged, while "h1 40" returns
        // a copy with size and maximum both 40. The stored font isn't altered.
        return words.Length == 1 ? font : WithSize(font, at.ReadNumber(words[1]));
    }

    /// <summary>Colour of texts in this font, unless they have a colour of their own.</summary>
    internal Rgba ColorOf(string font) => _fontColors[MarkupElement.Words(font)[0]];

    internal GraphicMaterial FindMaterial(MarkupElement at, string name) => _materials.GetValueOrDefault(name)
        ?? throw at.Fault($"there is no material \"{name}\", only {string.Join(", ", _materials.Keys)}");

    /// <summary>
    /// Returns the font with another size. Texts may shrink to fit their box, but never get larger than this size.
    /// </summary>
    internal static TextStyle WithSize(TextStyle font, float size) => font with { Size = size, MaxSize = size };

    private static void Add<T>(Dictionary<string, T> known, MarkupElement element, T item)
    {
        if (!known.TryAdd(element.Required("name"), item))
        {
            throw element.Fault($"there is already a {element.Name} \"{element["name"]}\"");
        }
    }

    private static TextStyle ReadFont(MarkupElement element)
    {
        // Only a face that is named is checked; without one, the font keeps the default face of
        // TextStyle.
        if (element["face"] is { } face && !FontLibrary.Packaged.Has(face))
        {
            throw element.Fault($"there is no font file {face}");
        }

        var plain = new TextStyle();
        // Read first because the limits depend on it: with size 40 and no "max" or "min", the text
        // may grow to 40 and shrink to 20.
        var size = element.Number("size", plain.Size);
        return plain with
        {
            Font = element["face"] ?? plain.Font,
            Size = size,
            AutoSize = true,
            MaxSize = element.Number("max", size),
            MinSize = element.Number("min", size * 0.5f),
            Outline = element.Number("outline"),
            OutlineColor = ReadColor(element, element["outline-color"] ?? "#000000"),
            Shadow = element["shadow"] is { } shadow ? element.ReadPair(shadow) : Vector2.Zero,
            ShadowColor = ReadColor(element, element["shadow-color"] ?? "#00000080"),
            Align = element.Member("align", plain.Align),
            Anchor = element.Member("anchor", plain.Anchor),
            IsRich = element.Is("rich", plain.IsRich),
            Wraps = element.Is("wraps", plain.Wraps),
            LineSpacing = element.Number("spacing", plain.LineSpacing),
        };
    }
}
