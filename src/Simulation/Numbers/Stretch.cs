namespace Kesh.Simulation.Numbers;

/// <summary>
/// The part of a column between two positions, both included. The positions can be given in any order.
/// </summary>
internal readonly struct Stretch(float a, float b)
{
    public static readonly Stretch Everywhere = new(float.NegativeInfinity, float.PositiveInfinity);

    public readonly float Low = MathF.Min(a, b);
    public readonly float High = MathF.Max(a, b);

    public bool Contains(float value) => value >= Low && value <= High;

    /// <summary>Returns the smallest stretch that contains this one and another position.</summary>
    public Stretch With(float value) => new(MathF.Min(Low, value), MathF.Max(High, value));
}
