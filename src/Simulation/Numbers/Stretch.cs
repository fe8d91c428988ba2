namespace Kesh.Simulation.Numbers;

/// <summary>
/// The part of a column between two positions, both included. The positions can be given in any order.
/// </summary>
internal readonly struct Stretch(float a, float b)
{
    public static readonly Stretch Everywhere = new(float.NegativeInfinity, float.PositiveInfinity);

    private readonly float _low = MathF.Min(a, b);
    private readonly float _high = MathF.Max(a, b);

    public bool Contains(float value) => value >= _low && value <= _high;

    /// <summary>Returns the smallest stretch that contains this one and another position.</summary>
    public Stretch With(float value) => new(MathF.Min(_low, value), MathF.Max(_high, value));
}
