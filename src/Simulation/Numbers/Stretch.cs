namespace Kesh.Simulation.Numbers;

/// <summary>
/// A part of a column between two positions in any order, both included. Positions are never NaN and 0 may equal -0, so
/// the processor's own minimum and maximum can be used.
/// </summary>
internal readonly struct Stretch(float a, float b)
{
    public static readonly Stretch Everywhere = new(float.NegativeInfinity, float.PositiveInfinity);

    public readonly float Low = float.MinNative(a, b);
    public readonly float High = float.MaxNative(a, b);

    public bool Contains(float value) => (value >= Low) & (value <= High);

    /// <summary>Extends the stretch so that it contains another position.</summary>
    public Stretch With(float value) => new(float.MinNative(Low, value), float.MaxNative(High, value));

    /// <summary>Returns the part that two overlapping stretches have in common.</summary>
    public Stretch Shared(in Stretch other) => new(float.MaxNative(Low, other.Low), float.MinNative(High, other.High));
}
