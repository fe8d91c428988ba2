using System.Globalization;

namespace Kesh.Engine.Drawing;

/// <summary>A colour whose channels aren't multiplied by its alpha.</summary>
public readonly record struct Rgba(byte R, byte G, byte B, byte A = 255)
{
    public static readonly Rgba White = new(255, 255, 255);
    public static readonly Rgba Black = new(0, 0, 0);
    public static readonly Rgba Clear = new(0, 0, 0, 0);

    /// <summary>Reads "#rrggbb" or "#rrggbbaa". The "#" is optional.</summary>
    public static bool TryParse(ReadOnlySpan<char> text, out Rgba color)
    {
        text = text.TrimStart('#');
        color = White;
        if (text.Length is not (6 or 8) ||
            !uint.TryParse(text, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var value))
        {
            return false;
        }

        if (text.Length == 6)
        {
            value = (value << 8) | 0xFF;
        }

        color = new Rgba((byte)(value >> 24), (byte)(value >> 16), (byte)(value >> 8), (byte)value);
        return true;
    }

    public static Rgba Lerp(Rgba from, Rgba to, float t)
    {
        return new Rgba(Mix(from.R, to.R), Mix(from.G, to.G), Mix(from.B, to.B), Mix(from.A, to.A));

        byte Mix(byte a, byte b) => (byte)Math.Clamp(MathF.Round(a + ((b - a) * t)), 0f, 255f);
    }

    public Rgba WithAlpha(float alpha) => this with { A = (byte)Math.Clamp(MathF.Round(alpha * 255f), 0f, 255f) };

    /// <summary>
    /// Packs the premultiplied colour for a <see cref="Vertex"/>, with red in the lowest byte. <paramref name="alpha"/>
    /// fades the colour first: 1 keeps it, and 0 makes it transparent.
    /// </summary>
    public uint Premultiply(float alpha)
    {
        var a = A * Math.Clamp(alpha, 0f, 1f);
        var k = a / 255f;
        return (uint)((R * k) + 0.5f) | ((uint)((G * k) + 0.5f) << 8) | ((uint)((B * k) + 0.5f) << 16) | ((uint)(a + 0.5f) << 24);
    }

    public override string ToString() => $"#{R:x2}{G:x2}{B:x2}{A:x2}";
}
