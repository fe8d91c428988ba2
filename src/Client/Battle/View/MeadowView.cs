using System.Numerics;
using Kesh.Engine.Drawing;

namespace Kesh.Client.Battle.View;

/// <summary>
/// The ground around the field. Its picture is repeated in all directions, so that it fills windows of every shape.
/// </summary>
public sealed class MeadowView : Renderer
{
    /// <summary>World units in one drawing unit.</summary>
    private const float Unit = 0.01f;

    public required Sprite Sprite { get; init; }

    /// <summary>
    /// A second picture that alternates with the first one from left to right, so that the ground looks less
    /// repetitive. If it is null, the first picture is mirrored instead.
    /// </summary>
    public required Sprite? Side { get; init; }

    protected override void Draw(DrawList list, in DrawScope scope)
    {
        // Calculate relative to the node, because a card's window shows the field at another place and size.
        var toWindow = Node.WorldMatrix * scope.View;
        var size = Sprite.Size * Unit;
        var (low, high) = (Vector2.Max(new(scope.Clip.X, scope.Clip.Y), Vector2.Zero), Vector2.Min(new(scope.Clip.Z, scope.Clip.W), Stage.Size));
        var origin = new Vector2(toWindow.M31, toWindow.M32);
        var (from, to) = ((low - origin) / toWindow.M11, (high - origin) / toWindow.M11);
        var (left, right) = (Tile(from.X, size.X), Tile(to.X, size.X));
        var (bottom, top) = (Tile(from.Y, size.Y), Tile(to.Y, size.Y));
        for (var y = bottom; y <= top; y++)
        {
            for (var x = left; x <= right; x++)
            {
                var isSide = x % 2 != 0;
                var place = new Matrix3x2(isSide && Side == null ? -Unit : Unit, 0f, 0f, Unit, x * size.X, y * size.Y) * Node.WorldMatrix;
                list.Add((isSide ? Side : null) ?? Sprite, place, scope, ShownColor);
            }
        }

        static int Tile(float distance, float size) => (int)MathF.Floor((distance / size) + 0.5f);
    }
}
