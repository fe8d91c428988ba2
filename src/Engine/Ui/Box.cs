using System.Numerics;

namespace Kesh.Engine.Ui;

/// <summary>A rectangle without rotation, given by its bottom left and top right corners.</summary>
public readonly record struct Box(Vector2 Min, Vector2 Max)
{
    public Vector2 Size => Max - Min;

    public Vector2 Center => (Min + Max) / 2f;

    public bool Contains(Vector2 point) =>
        point.X >= Min.X && point.Y >= Min.Y && point.X < Max.X && point.Y < Max.Y;

    /// <summary>
    /// Returns the part that both boxes share. If they are apart, the size of the result is negative in at least one
    /// direction.
    /// </summary>
    public Box Cut(in Box other) => new(Vector2.Max(Min, other.Min), Vector2.Min(Max, other.Max));

    /// <summary>Returns the smallest box that contains both.</summary>
    public Box Join(in Box other) => new(Vector2.Min(Min, other.Min), Vector2.Max(Max, other.Max));

    /// <param name="slack">Width or height that the boxes may share without overlapping.</param>
    public bool Overlaps(in Box other, float slack = 0f)
    {
        var shared = Cut(other).Size;
        return shared.X > slack && shared.Y > slack;
    }

    /// <summary>Transforms this box and returns the bounding box of the result.</summary>
    public Box Transform(in Matrix3x2 matrix)
    {
        var a = Vector2.Transform(Min, matrix);
        var b = Vector2.Transform(Max, matrix);
        if (matrix.M12 == 0f && matrix.M21 == 0f)
        {
            return new Box(Vector2.Min(a, b), Vector2.Max(a, b));
        }

        var c = Vector2.Transform(new Vector2(Min.X, Max.Y), matrix);
        var d = Vector2.Transform(new Vector2(Max.X, Min.Y), matrix);
        return new Box(Vector2.Min(Vector2.Min(a, b), Vector2.Min(c, d)), Vector2.Max(Vector2.Max(a, b), Vector2.Max(c, d)));
    }
}
