using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;

namespace Kesh.Client.Battle.View;

/// <summary>
/// A cell of the field, or a mark that covers it. It is a picture or a plain colour, stretched between four corners.
/// </summary>
public sealed class CellView : Renderer
{
    private Sprite? _sprite;

    public Sprite? Sprite
    {
        get => _sprite;
        set => SetShown(ref _sprite, value);
    }

    /// <summary>Positions relative to the node.</summary>
    public required (Vector2 LeftBottom, Vector2 LeftTop, Vector2 RightTop, Vector2 RightBottom) Corners { get; set; }

    protected override void Draw(DrawList list, in DrawScope scope)
    {
        var toWindow = Node.WorldMatrix * scope.View;
        var color = ShownColor.Premultiply(scope.Alpha);
        var (uvMin, uvMax) = (_sprite?.UvMin ?? default, _sprite?.UvMax ?? default);
        list.AddQuad(
            _sprite?.Page,
            new Vertex(Vector2.Transform(Corners.LeftBottom, toWindow), FillPhase, color, uvMin),
            new Vertex(Vector2.Transform(Corners.LeftTop, toWindow), FillPhase, color, new(uvMin.X, uvMax.Y)),
            new Vertex(Vector2.Transform(Corners.RightTop, toWindow), FillPhase, color, uvMax),
            new Vertex(Vector2.Transform(Corners.RightBottom, toWindow), FillPhase, color, new(uvMax.X, uvMin.Y)),
            scope,
            ShownFillColor);
    }
}
