using System.Buffers.Binary;
using System.Collections.Concurrent;
using Kesh.Runtime;
using SkiaSharp;

namespace Kesh.Engine.Text;

/// <summary>
/// A font file. All measures are shares of the font size. Stages on several threads may share a font.
/// </summary>
public sealed class Font
{
    private const float MeasuredAt = 1024f;

    /// <summary>Distance by which a character's outline is first moved inwards, to round its corners.</summary>
    private const float RoundingLoss = 0.03f * MeasuredAt;

    /// <summary>
    /// Distance by which the outline is moved outwards again after it was moved inwards. It is a little more than
    /// <see cref="RoundingLoss"/>, so that the characters look plump.
    /// </summary>
    private const float RoundingGain = 0.044f * MeasuredAt;

    private readonly Lock _gate = new();
    private readonly bool _isRound;
    private readonly Dictionary<int, SKPath> _rounded = [];
    private readonly SKFont? _outlines;
    private readonly ConcurrentDictionary<int, float> _widths = [];
    private readonly Kerning? _kerning;

    private Font(string path, SKTypeface? typeface, bool isRound)
    {
        (Name, _isRound) = (Path.GetFileNameWithoutExtension(path), isRound);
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
        _kerning = new Kerning(path);
    }

    public string Name { get; }

    /// <summary>The font for <c>&lt;b&gt;</c>. A font without a bold version refers to itself.</summary>
    public Font Bold { get; internal set; } = null!;

    /// <summary>Distance from the baseline to the top of the line.</summary>
    public float Ascent { get; } = 0.93f;

    /// <summary>Distance from the baseline to the bottom of the line.</summary>
    public float Descent { get; } = 0.24f;

    public float LineHeight => Ascent + Descent;

    /// <summary>
    /// Reads a font file. If it is missing or broken, logs an error and shows every character as a box.
    /// </summary>
    public static Font Load(string path, bool isRound = false)
    {
        var typeface = File.Exists(path) && IsWhole(path) ? SKTypeface.FromFile(path) : null;
        if (typeface == null)
        {
            Log.Error($"#text# No usable font in {path}");
        }

        var font = new Font(path, typeface, isRound);
        font.Bold = font;
        return font;
    }

    /// <summary>Returns the width of a character, including the space around it.</summary>
    public float Advance(int character) => _widths.GetOrAdd(character, static (character, font) => font.Measure(character), this);

    /// <summary>
    /// Returns how much the distance between two characters changes, as in "AV". It is usually negative or 0.
    /// </summary>
    public float Kern(int left, int right) => _kerning?.Between(left, right) ?? 0f;

    /// <summary>
    /// Returns the outline of a character at a font size in pixels. It starts at (0, 0) on the baseline, and y points
    /// down.
    /// </summary>
    internal SKPath OutlineOf(int character, float pixels)
    {
        if (_outlines == null)
        {
            var box = new SKPathBuilder();
            box.AddRect(new SKRect(0.08f * pixels, -0.7f * pixels, 0.52f * pixels, 0f));
            return box.Detach();
        }

        var scaled = new SKPath();
        var scale = SKMatrix.CreateScale(pixels / MeasuredAt, pixels / MeasuredAt);
        lock (_gate)
        {
            if (_isRound)
            {
                if (!_rounded.TryGetValue(character, out var rounded))
                {
                    using var sharp = ReadOutline(_outlines, character);
                    _rounded[character] = rounded = RoundCorners(sharp);
                }

                rounded.Transform(scale, scaled);
            }
            else
            {
                using var path = ReadOutline(_outlines, character);
                path.Transform(scale, scaled);
            }
        }

        return scaled;
    }

    /// <summary>
    /// Whether the file contains all tables that it lists. An incomplete file could be opened, but would show nothing.
    /// </summary>
    private static bool IsWhole(string path)
    {
        using var file = File.OpenRead(path);
        Span<byte> part = stackalloc byte[16];
        if (file.ReadAtLeast(part[..12], 12, throwOnEndOfStream: false) < 12)
        {
            return false;
        }

        for (var tables = BinaryPrimitives.ReadUInt16BigEndian(part[4..]); tables > 0; tables--)
        {
            if (file.ReadAtLeast(part, part.Length, throwOnEndOfStream: false) < part.Length ||
                (long)BinaryPrimitives.ReadUInt32BigEndian(part[8..]) + BinaryPrimitives.ReadUInt32BigEndian(part[12..]) > file.Length)
            {
                return false;
            }
        }

        return true;
    }

    private static SKPath ReadOutline(SKFont font, int character) => font.GetGlyphPath(font.GetGlyph(character)) ?? new SKPath();

    /// <summary>Rounds the corners of a shape by making it thinner and then thicker.</summary>
    private static SKPath RoundCorners(SKPath sharp)
    {
        using var pen = new SKPaint { Style = SKPaintStyle.Stroke, StrokeWidth = RoundingLoss * 2f, StrokeJoin = SKStrokeJoin.Round };
        using var edge = pen.GetFillPath(sharp);
        using var core = sharp.Op(edge, SKPathOp.Difference);
        pen.StrokeWidth = RoundingGain * 2f;
        using var rim = pen.GetFillPath(core);
        using var plump = core.Op(rim, SKPathOp.Union);

        // Add the original, because its thinnest parts may have disappeared. Its right-angled corners are hidden inside
        // the round ones.
        return plump.Op(sharp, SKPathOp.Union);
    }

    private float Measure(int character)
    {
        if (_outlines == null)
        {
            return 0.6f;
        }

        Span<float> width = stackalloc float[1];
        lock (_gate)
        {
            _outlines.GetGlyphWidths([_outlines.GetGlyph(character)], width, [], null);
        }

        return width[0] / MeasuredAt;
    }
}
