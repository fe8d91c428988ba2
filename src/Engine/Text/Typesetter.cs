using Kesh.Engine.Art;
using Kesh.Engine.Drawing;

namespace Kesh.Engine.Text;

/// <summary>What every text of a stage shares: fonts, the shapes of characters, and the small pictures inside texts.</summary>
public sealed class Typesetter
{
    private readonly Func<string, Sprite?> _findIcon;
    private readonly Dictionary<string, Sprite?> _icons = [];
    private readonly Dictionary<string, Sprite?>.AlternateLookup<ReadOnlySpan<char>> _iconsBySpan;

    /// <param name="findIcon">The picture that <c>&lt;sprite name=…&gt;</c> names, or none.</param>
    public Typesetter(FontLibrary fonts, GlyphAtlas glyphs, Func<string, Sprite?> findIcon)
    {
        Fonts = fonts;
        Glyphs = glyphs;
        _findIcon = findIcon;
        _iconsBySpan = _icons.GetAlternateLookup<ReadOnlySpan<char>>();
    }

    public FontLibrary Fonts { get; }

    public GlyphAtlas Glyphs { get; }

    /// <summary>Small pictures for texts are drawings of the art folder "icons".</summary>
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
