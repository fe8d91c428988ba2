using HarfBuzzSharp;

namespace Kesh.Engine.Text;

/// <summary>
/// Measures kerning: how much the distance between two characters changes, as in "AV". Each pair is measured only once.
/// </summary>
internal sealed class Kerning
{
    private const int UnitsPerSize = 4096;

    // Ligatures are off, because they would replace both characters with a single shape.
    private static readonly Feature[] Features = [Feature.Parse("-liga"), Feature.Parse("-clig"), Feature.Parse("kern")];
    private static readonly Feature[] Without = [Feature.Parse("-liga"), Feature.Parse("-clig"), Feature.Parse("-kern")];

    private readonly Dictionary<(int Left, int Right), float> _known = [];
    private readonly HarfBuzzSharp.Font _font;

    public Kerning(string path)
    {
        using var file = Blob.FromFile(path);
        using var face = new Face(file, 0);
        _font = new HarfBuzzSharp.Font(face);
        _font.SetScale(UnitsPerSize, UnitsPerSize);
        _font.SetFunctionsOpenType();
    }

    /// <summary>
    /// Returns how much the distance between two characters changes, as a share of the font size. It is usually
    /// negative or 0.
    /// </summary>
    public float Between(int left, int right)
    {
        lock (_known)
        {
            if (!_known.TryGetValue((left, right), out var distance))
            {
                distance = (float)(Width(left, right, Features) - Width(left, right, Without)) / UnitsPerSize;
                _known[(left, right)] = distance;
            }

            return distance;
        }
    }

    private int Width(int left, int right, Feature[] features)
    {
        using var buffer = new HarfBuzzSharp.Buffer();
        buffer.AddUtf32((ReadOnlySpan<int>)[left, right]);
        buffer.GuessSegmentProperties();
        _font.Shape(buffer, features);
        var width = 0;
        foreach (var glyph in buffer.GetGlyphPositionSpan())
        {
            width += glyph.XAdvance;
        }

        return width;
    }
}
