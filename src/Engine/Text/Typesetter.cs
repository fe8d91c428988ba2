using Kesh.Engine.Art;
using Kesh.Engine.Drawing;

namespace Kesh.Engine.Text;

/// <summary>
/// Everything that the texts of a stage share: fonts, shapes of characters, and small pictures inside texts.
/// </summary>
public sealed class Typesetter
{
    private readonly Func<string, Sprite?> _findIcon;
    private readonly Dictionary<string, Sprite?> _icons = [];
    private readonly Dictionary<string, Sprite?>.AlternateLookup<ReadOnlySpan<char>> _iconsBySpan;

    /// <param name="findIcon">Returns the picture for <c>&lt;sprite name=…&gt;</c>, or null.</param>
    public Typesetter(FontLibrary fonts, GlyphAtlas glyphs, Func<string, Sprite?> findIcon)
    {
        Fonts = fonts;
        Glyphs = glyphs;
        _findIcon = findIcon;
        _iconsBySpan = _icons.GetAlternateLookup<ReadOnlySpan<char>>();
    }

    public FontLibrary Fonts { get; }

    public GlyphAtlas Glyphs { get; }

    /// <summary>
    /// Returns a function that finds the pictures for use in texts. They are in the art folder "icons".
    /// </summary>
    public static Func<string, Sprite?> IconsOf(ArtLibrary art) => name => art.TryFind($"icons/{name}");

    internal Sprite? FindIcon(ReadOnlySpan<char> name)
    {
        if (!_iconsBySpan.TryGetValue(name, out var icon))
        {
            var key = name.ToString();
            _icons[key] = icon = _findIcon(key);
        }

        return icon;
    }
}
