namespace Kesh.Simulation.Numbers;

/// <summary>
/// A part of a column between two points, given in any order and both included. Places are numbers, and 0 is as good as
/// −0: the processor's own comparison does.
/// </summary>
internal readonly struct Stretch(float a, float b)
{
    public static readonly Stretch Everywhere = new(float.NegativeInfinity, float.PositiveInfinity);

    public readonly float Low = float.MinNative(a, b);
    public readonly float High = float.MaxNative(a, b);

    public bool Contains(float value) => (value >= Low) & (value <= High);

    /// <summary>Long enough for another point.</summary>
    public Stretch With(float value) => new(float.MinNative(Low, value), float.MaxNative(High, value));

    /// <summary>What both cover, of two that have a point in common.</summary>
    public Stretch Shared(in Stretch other) => new(float.MaxNative(Low, other.Low), float.MinNative(High, other.High));
}
