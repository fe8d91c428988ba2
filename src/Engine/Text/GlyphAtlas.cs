using System.Numerics;
using Kesh.Engine.Drawing;
using SkiaSharp;

namespace Kesh.Engine.Text;

/// <summary>
/// White shapes of characters on a texture page. Each is created when it is first needed. Outlines are separate shapes,
/// so that they can have another colour than the characters.
/// </summary>
public sealed class GlyphAtlas
{
    private readonly Dictionary<Key, Glyph> _glyphs = [];
    private PageBlock _block;
    private GlyphPixels _pixels = null!;
    private RectanglePacker _packer = null!;

    public GlyphAtlas(PageBlock block) => MoveTo(block);

    /// <summary>Raised when all shapes were removed. Texts that have already been drawn must be drawn again.</summary>
    public event Action? Cleared;

    public TexturePage Page => _block.Page;

    /// <summary>Creates an atlas with a small page of its own, for stages without a window.</summary>
    public static GlyphAtlas CreateAlone() => new(new PageSpace(1024, 1024).Take(1020, 1020));

    /// <summary>Number that grows each time all existing glyphs become invalid.</summary>
    public int Generation { get; private set; }

    /// <summary>Moves the atlas to another block of a texture page and removes all shapes.</summary>
    public void MoveTo(PageBlock block)
    {
        _block = block;
        _pixels = new GlyphPixels(block.Width, block.Height);
        Clear();
    }

    /// <param name="pixels">Font size in pixels.</param>
    /// <param name="outline">Width of the outline in quarters of a pixel; 0 for the character itself.</param>
    /// <param name="halves">Number of half pixels by which the shape is moved to the right: 0 or 1.</param>
    internal Glyph Get(Font font, int character, int pixels, int outline, int halves)
    {
        var key = new Key(font, character, pixels, outline, halves);
        if (!_glyphs.TryGetValue(key, out var glyph))
        {
            _glyphs[key] = glyph = Make(key);
        }

        return glyph;
    }

    private void Clear()
    {
        _glyphs.Clear();

        // Discard the shapes that no renderer has taken yet. Without a renderer, they would pile up.
        _block.Page.Forget(_block.X, _block.Y, _block.Width, _block.Height);
        _packer = new RectanglePacker(_block.Width, _block.Height);
        Generation++;
        Cleared?.Invoke();
    }

    private Glyph Make(in Key key)
    {
        using var path = key.Font.OutlineOf(key.Character, key.Pixels);
        if (path.IsEmpty)
        {
            return default;
        }

        // A transparent pixel around each shape makes its edges smooth when it is drawn between pixels.
        var reach = (key.Outline / 4f) + 1f;
        var shift = key.Halves / 2f;
        var bounds = path.TightBounds;
        var (left, top) = ((int)MathF.Floor(bounds.Left + shift - reach), (int)MathF.Floor(bounds.Top - reach));
        var width = (int)MathF.Ceiling(bounds.Right + shift + reach) - left;
        var height = (int)MathF.Ceiling(bounds.Bottom + reach) - top;
        if (!_packer.TryPlace(width, height, out var x, out var y))
        {
            Clear();
            if (!_packer.TryPlace(width, height, out x, out y))
            {
                return default;
            }
        }

        _pixels.Draw(SKRectI.Create(x, y, width, height), path, new Vector2(shift - left, -top), key.Outline / 2f);
        _block.Page.Write(_block.X, _block.Y + y, _block.Width, height, _pixels, _pixels.StartOf(y));

        // Leave out the outer half of the transparent pixels. There, the graphics card would mix in whatever is beside
        // the shape on the page: another shape, one from before the page was cleared, or memory that was never written.
        const float Half = 0.5f;
        return new Glyph(
            new Vector2(left + Half, Half - (top + height)),
            new Vector2(left + width - Half, -top - Half),
            _block.Uv(x + Half, y + height - Half),
            _block.Uv(x + width - Half, y + Half));
    }

    private readonly record struct Key(Font Font, int Character, int Pixels, int Outline, int Halves);
}

/// <summary>
/// The shape of a character on the page. Its position is relative to the start of the character on the baseline, in
/// pixels with y up.
/// </summary>
internal readonly record struct Glyph(Vector2 Min, Vector2 Max, Vector2 UvMin, Vector2 UvMax)
{
    public bool IsEmpty => Max == Min;
}
