using System.Numerics;
using Kesh.Core.Text;

namespace Kesh.Core.Geometry;

/// <summary>Returns changed copies of vectors, and compares positions. The ground is the x-z plane.</summary>
public static class VectorUtils
{
    public static Vector2 ChangeX(this Vector2 vector, float value) => vector with { X = value };

    public static Vector2 ChangeY(this Vector2 vector, float value) => vector with { Y = value };

    public static Vector3 ChangeX(this Vector3 vector, float value) => vector with { X = value };

    public static Vector3 ChangeY(this Vector3 vector, float value) => vector with { Y = value };

    public static Vector3 ChangeZ(this Vector3 vector, float value) => vector with { Z = value };

    public static Vector2 ModifyX(this Vector2 vector, float value) => vector with { X = vector.X + value };

    public static Vector2 ModifyY(this Vector2 vector, float value) => vector with { Y = vector.Y + value };

    public static Vector3 ModifyX(this Vector3 vector, float value) => vector with { X = vector.X + value };

    public static Vector3 ModifyY(this Vector3 vector, float value) => vector with { Y = vector.Y + value };

    public static Vector3 ModifyZ(this Vector3 vector, float value) => vector with { Z = vector.Z + value };

    public static Vector2 ToXzVector(this Vector3 v) => new(v.X, v.Z);

    public static Vector2 ToXyVector(this Vector3 v) => new(v.X, v.Y);

    public static Vector3 FromXzVector(this Vector2 v, float newY) => new(v.X, newY, v.Y);

    public static Vector3 FromXyVector(this Vector2 v, float newZ = 0f) => new(v.X, v.Y, newZ);

    public static float DistanceTo(this Vector2 a, Vector2 b) => Vector2.Distance(a, b);

    public static float DistanceTo(this Vector3 a, Vector3 b) => Vector3.Distance(a, b);

    /// <summary>Whether the points are at most this far apart.</summary>
    public static bool Within(this Vector2 a, Vector2 target, float distance) =>
        Vector2.DistanceSquared(a, target) <= distance * distance;

    /// <summary>Whether the points are at most this far apart.</summary>
    public static bool Within(this Vector3 a, Vector3 target, float distance) =>
        Vector3.DistanceSquared(a, target) <= distance * distance;

    public static bool Approx(this Vector3 a, Vector3 b) => a.X.Approx(b.X) && a.Y.Approx(b.Y) && a.Z.Approx(b.Z);

    /// <summary>
    /// Whether the point is inside the box between two opposite corners, which can be given in any order. Points on the
    /// surface aren't inside.
    /// </summary>
    public static bool IsInside(this Vector3 point, Vector3 a, Vector3 b) =>
        point.X.IsInside(a.X, b.X) && point.Y.IsInside(a.Y, b.Y) && point.Z.IsInside(a.Z, b.Z);

    public static bool LessThen(this Vector3 src, Vector3 dst) => src.X < dst.X && src.Z < dst.Z && src.Y < dst.Y;

    /// <summary>
    /// Whether the point is to the right of the line from A to B, on a map where x points right and z points up. Points
    /// on the line aren't.
    /// </summary>
    public static bool IsPointToTheRightOfTheLine(Vector3 point, Vector3 lineA, Vector3 lineB) =>
        ((point.X - lineA.X) * (lineB.Z - lineA.Z)) - ((point.Z - lineA.Z) * (lineB.X - lineA.X)) > 0f;

    /// <summary>
    /// Whether the point is inside a box when seen from above. The box may only be rotated around the y axis.
    /// </summary>
    public static bool ContainsPointByXZ(Vector3 position, Quaternion rotation, Vector3 center, Vector3 size, Vector3 point)
    {
        var half = size / 2f;
        ReadOnlySpan<Vector3> corners =
        [
            Corner(half.X, half.Z), Corner(half.X, -half.Z), Corner(-half.X, -half.Z), Corner(-half.X, half.Z),
        ];
        for (var i = 0; i < corners.Length; i++)
        {
            if (!IsPointToTheRightOfTheLine(point, corners[i], corners[(i + 1) % corners.Length]))
            {
                return false;
            }
        }

        return true;

        Vector3 Corner(float x, float z) => position + Vector3.Transform(center + new Vector3(x, 0f, z), rotation);
    }
}
