using System.Numerics;
using Kesh.Engine.Drawing;

namespace Kesh.Client.Battle.View;

/// <summary>
/// The ground around the field. Its picture lies in the middle and goes on as far as the window shows, so that wide and
/// tall windows see more of the valley and never its end. What leaves the picture on one side comes in on the other.
/// </summary>
public sealed class MeadowView : Renderer
{
    /// <summary>World units in one drawing unit.</summary>
    private const float Unit = 0.01f;

    public required Sprite Sprite { get; init; }

    /// <summary>Stands beside the other by turns: things lie elsewhere, so that wide windows don't seem to repeat.</summary>
    public required Sprite Side { get; init; }

    protected override void Draw(DrawList list, in DrawScope scope)
    {
        var size = Sprite.Size * Unit;
        var view = scope.View;
        var reach = new Vector2(Stage.Size.X, Stage.Size.Y) / view.M11;
        var middle = Node.WorldPosition;
        var lowest = (new Vector2(-view.M31, -view.M32) / view.M11) - middle;
        var (left, right) = (Tile(lowest.X, size.X), Tile(lowest.X + reach.X, size.X));
        var (bottom, top) = (Tile(lowest.Y, size.Y), Tile(lowest.Y + reach.Y, size.Y));
        for (var y = bottom; y <= top; y++)
        {
            for (var x = left; x <= right; x++)
            {
                var place = new Matrix3x2(Unit, 0f, 0f, Unit, middle.X + (x * size.X), middle.Y + (y * size.Y));
                list.Add(x % 2 == 0 ? Sprite : Side, place, scope, ShownColor);
            }
        }

        static int Tile(float distance, float size) => (int)MathF.Floor((distance / size) + 0.5f);
    }
}
