namespace Kesh.Simulation.Numbers;

/// <summary>
/// A position or direction on the field; x grows with the column and y with the row. Every operation is written out, so
/// that all machines round in the same way.
/// </summary>
/// <remarks>
/// Methods that are called very often take points by "in". Passing a point in a register is slower, because the
/// processor has to wait until both halves are written.
/// </remarks>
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

    /// <summary>Returns the same direction with length 1. A point of length 0 stays as it is.</summary>
    public LogicPoint Normalised()
    {
        var length = Length;
        return length > 0f ? new LogicPoint(X / length, Y / length) : default;
    }
}
