namespace Kesh.Simulation.Numbers;

/// <summary>A part of a column between two points, given in any order and both included.</summary>
internal readonly struct Stretch(float a, float b)
{
    public static readonly Stretch Everywhere = new(float.NegativeInfinity, float.PositiveInfinity);

    public readonly float Low = MathF.Min(a, b);
    public readonly float High = MathF.Max(a, b);

    public bool Contains(float value) => value >= Low && value <= High;

    /// <summary>Long enough for another point.</summary>
    public Stretch With(float value) => new(MathF.Min(Low, value), MathF.Max(High, value));

    /// <summary>What both cover, of two that have a point in common.</summary>
    public Stretch Shared(in Stretch other) => new(MathF.Max(Low, other.Low), MathF.Min(High, other.High));
}
