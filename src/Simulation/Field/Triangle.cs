using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Field;

public readonly record struct Triangle(LogicPoint PointA, LogicPoint PointB, LogicPoint PointC)
{
    /// <summary>
    /// Whether a point is inside the triangle. Points on an edge count only if the corners are given clockwise, with y
    /// pointing up.
    /// </summary>
    public bool Contains(LogicPoint p)
    {
        var (a, b, c) = (PointA, PointB, PointC);
        var s1 = ((a.Y - c.Y) * p.X) + ((c.X - a.X) * p.Y) + (a.X * c.Y) - (a.Y * c.X);
        var s2 = ((b.Y - a.Y) * p.X) + ((a.X - b.X) * p.Y) + (a.Y * b.X) - (a.X * b.Y);
        var s3 = ((c.Y - b.Y) * p.X) + ((b.X - c.X) * p.Y) + (b.Y * c.X) - (b.X * c.Y);
        return (s1 >= 0f && s2 >= 0f && s3 >= 0f) || (s1 < 0f && s2 < 0f && s3 < 0f);
    }
}
