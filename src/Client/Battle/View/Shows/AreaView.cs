using System.Numerics;
using Kesh.Client.Foundation.Pools;
using Kesh.Content.Facts;
using Kesh.Engine.Skeletons;
using Kesh.Engine.Tree;
using Kesh.Simulation.Numbers;

namespace Kesh.Client.Battle.View.Shows;

/// <summary>The view of an area on the ground, which is drawn from the same angle as the field.</summary>
public sealed class AreaView : Component
{
    /// <summary>Distance from the middle of the outer columns to the edge of the cloth, in cells.</summary>
    private const float ClothEdge = 0.6f;

    public required WorldSkeleton Skeleton { get; init; }

    public required FxCacheObserver Fx { get; init; }

    /// <summary>Size of the drawing, in world units.</summary>
    public required Vector2 Size { get; init; }

    /// <summary>
    /// Stretches the drawing over the cells around a place, whatever their shape in this window. At the sides, it ends
    /// with the cloth.
    /// </summary>
    /// <param name="isMark">
    /// Whether the middle of the drawing marks the place. Then the drawing can reach beyond the cloth.
    /// </param>
    public void Cover(BattlegroundView ground, LogicPoint at, GroundShow show, bool isMark)
    {
        var field = ground.Geometry;
        var (width, depth) = (field.SlotWidth * show.Radius, field.SlotHeight * show.Radius * show.Depth);
        var (from, to) = (at.X - width, at.X + width);
        if (!isMark)
        {
            from = MathF.Max(from, field.SlotWidth * -ClothEdge);
            to = MathF.Min(to, field.SlotWidth * (field.Cols - 1 + ClothEdge));
        }

        var (left, right) = (ground.GetViewPosition(at with { X = from }), ground.GetViewPosition(at with { X = to }));
        var (front, back) = (ground.GetViewPosition(at with { Y = at.Y - depth }), ground.GetViewPosition(at with { Y = at.Y + depth }));
        Node.LocalPosition = new Vector2(left.X + right.X, front.Y + back.Y) / 2f;
        Node.LocalScale = new Vector2(MathF.Abs(right.X - left.X), MathF.Abs(back.Y - front.Y)) / Size;
    }
}
