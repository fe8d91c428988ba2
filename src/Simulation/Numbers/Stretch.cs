namespace Kesh.Simulation.Numbers;

/// <summary>
/// The part of a column between two positions, both included. The positions can be given in any order.
/// </summary>
/// <remarks>
/// The processor's own minimum and maximum are fast, but may treat NaN, 0 and -0 differently. This doesn't matter here:
/// positions are never NaN, and 0 equals -0.
/// </remarks>
internal readonly struct Stretch(float a, float b)
{
    public static readonly Stretch Everywhere = new(float.NegativeInfinity, float.PositiveInfinity);

    public readonly float Low = float.MinNative(a, b);
    public readonly float High = float.MaxNative(a, b);

    public bool Contains(float value) => (value >= Low) & (value <= High);

    /// <summary>Returns the smallest stretch that contains this one and another position.</summary>
    public Stretch With(float value) => new(float.MinNative(Low, value), float.MaxNative(High, value));

    /// <summary>Returns the part that two overlapping stretches have in common.</summary>
    public Stretch Shared(in Stretch other) => new(float.MaxNative(Low, other.Low), float.MinNative(High, other.High));
}
