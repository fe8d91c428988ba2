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
    public required WorldSkeleton Skeleton { get; init; }

    public required FxCacheObserver Fx { get; init; }

    /// <summary>Size of the drawing, in world units.</summary>
    public required Vector2 Size { get; init; }

    /// <summary>Stretches the drawing over the cells around a place, whatever their shape in this window.</summary>
    public void Cover(BattlegroundView ground, LogicPoint at, GroundShow show)
    {
        var (width, depth) = (ground.Geometry.SlotWidth * show.Radius, ground.Geometry.SlotHeight * show.Radius * show.Depth);
        var (left, right) = (ground.GetViewPosition(at with { X = at.X - width }), ground.GetViewPosition(at with { X = at.X + width }));
        var (front, back) = (ground.GetViewPosition(at with { Y = at.Y - depth }), ground.GetViewPosition(at with { Y = at.Y + depth }));
        Node.LocalPosition = new Vector2(left.X + right.X, front.Y + back.Y) / 2f;
        Node.LocalScale = new Vector2(MathF.Abs(right.X - left.X), MathF.Abs(back.Y - front.Y)) / Size;
    }
}
