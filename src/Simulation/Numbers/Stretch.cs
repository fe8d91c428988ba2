namespace Kesh.Simulation.Numbers;

/// <summary>A part of a column between two points, given in any order and both included.</summary>
internal readonly struct Stretch(float a, float b)
{
    public static readonly Stretch Everywhere = new(float.NegativeInfinity, float.PositiveInfinity);

    private readonly float _low = MathF.Min(a, b);
    private readonly float _high = MathF.Max(a, b);

    public bool Contains(float value) => value >= _low && value <= _high;

    /// <summary>Long enough for another point.</summary>
    public Stretch With(float value) => new(MathF.Min(_low, value), MathF.Max(_high, value));
}
