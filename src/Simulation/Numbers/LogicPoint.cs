namespace Kesh.Simulation.Numbers;

/// <summary>
/// A position or direction on the field, x along the rows and y along the columns. Every operation is written
/// out, so that each machine rounds the same way. Where it happens often, points are handed over by "in": to pack one into
/// a register the processor has to wait until both halves are written.
/// </summary>
public readonly record struct LogicPoint(float X, float Y)
{
    public static readonly LogicPoint Up = new(0f, 1f);
    public static readonly LogicPoint Down = new(0f, -1f);

    public float Length => MathF.Sqrt((X * X) + (Y * Y));

    public static LogicPoint operator +(LogicPoint a, LogicPoint b) => new(a.X + b.X, a.Y + b.Y);

    public static LogicPoint operator -(LogicPoint a, LogicPoint b) => new(a.X - b.X, a.Y - b.Y);

    public static LogicPoint operator -(LogicPoint a) => new(-a.X, -a.Y);

    public static LogicPoint operator *(LogicPoint a, float factor) => new(a.X * factor, a.Y * factor);

    public static float Distance(LogicPoint a, LogicPoint b) => (a - b).Length;

    /// <summary>The same direction with length 1; no direction stays none.</summary>
    public LogicPoint Normalised()
    {
        var length = Length;
        return length > 0f ? new LogicPoint(X / length, Y / length) : default;
    }
}
