namespace Kesh.Simulation.Numbers;

/// <summary>A part of a column between two points, given in any order and both included.</summary>
internal readonly struct Stretch(float a, float b)
{
    private readonly float _low = MathF.Min(a, b);
    private readonly float _high = MathF.Max(a, b);

    public bool Contains(float value) => value >= _low && value <= _high;
}
