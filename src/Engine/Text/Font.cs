using Kesh.Runtime;
using SkiaSharp;

namespace Kesh.Engine.Text;

/// <summary>One cut of a typeface. All measures are shares of the font size.</summary>
public sealed class Font
{
    private const float MeasuredAt = 1024f;
    private const int CommonCharacters = 0x500;

    private readonly SKFont? _outlines;
    private readonly float[] _common = new float[CommonCharacters];
    private readonly Dictionary<int, float> _others = [];

    private Font(string name, SKTypeface? typeface)
    {
        Name = name;
        Array.Fill(_common, float.NaN);
        if (typeface == null)
        {
            return;
        }

        _outlines = new SKFont(typeface, MeasuredAt)
        {
            Subpixel = true, LinearMetrics = true, Hinting = SKFontHinting.None,
        };
        var metrics = _outlines.Metrics;
        Ascent = -metrics.Ascent / MeasuredAt;
        Descent = metrics.Descent / MeasuredAt;
    }

    public string Name { get; }

    /// <summary>What <c>&lt;b&gt;</c> switches to; a font without a bold cut stays as it is.</summary>
    public Font Bold { get; internal set; } = null!;

    /// <summary>From the baseline up to the top of a line.</summary>
    public float Ascent { get; } = 0.93f;

    /// <summary>From the baseline down to the bottom of a line.</summary>
    public float Descent { get; } = 0.24f;

    public float LineHeight => Ascent + Descent;

    /// <summary>Reads a font file. A missing or broken one is logged and shows every character as a box.</summary>
    public static Font Load(string path)
    {
        var typeface = File.Exists(path) ? SKTypeface.FromFile(path) : null;
        if (typeface == null)
        {
            Log.Error($"#text# No usable font in {path}");
        }

        var font = new Font(Path.GetFileNameWithoutExtension(path), typeface);
        font.Bold = font;
        return font;
    }

    /// <summary>How far a character moves the pen.</summary>
    public float Advance(int character)
    {
        if ((uint)character >= CommonCharacters)
        {
            if (!_others.TryGetValue(character, out var width))
            {
                _others[character] = width = Measure(character);
            }

            return width;
        }

        ref var known = ref _common[character];
        if (float.IsNaN(known))
        {
            known = Measure(character);
        }

        return known;
    }

    /// <summary>The character's outline in pixels for a font size, pen at 0,0, y down.</summary>
    internal SKPath OutlineOf(int character, float pixels)
    {
        if (_outlines == null)
        {
            var box = new SKPathBuilder();
            box.AddRect(new SKRect(0.08f * pixels, -0.7f * pixels, 0.52f * pixels, 0f));
            return box.Detach();
        }

        var path = _outlines.GetGlyphPath(_outlines.GetGlyph(character)) ?? new SKPath();
        var scaled = new SKPath();
        path.Transform(SKMatrix.CreateScale(pixels / MeasuredAt, pixels / MeasuredAt), scaled);
        path.Dispose();
        return scaled;
    }

    private float Measure(int character)
    {
        if (_outlines == null)
        {
            return 0.6f;
        }

        ReadOnlySpan<ushort> glyph = [_outlines.GetGlyph(character)];
        Span<float> width = stackalloc float[1];
        _outlines.GetGlyphWidths(glyph, width, [], null);
        return width[0] / MeasuredAt;
    }
}
