using System.Numerics;
using Kesh.Client.Foundation.Pools;
using Kesh.Engine.Tree;
using Kesh.Simulation.Numbers;

namespace Kesh.Client.Battle.View.Shows;

/// <summary>The view of an area on the ground, which is drawn from the same angle as the field.</summary>
public sealed class AreaView : Component
{
    public required FxCacheObserver Fx { get; init; }

    /// <summary>Size of the drawing, in world units.</summary>
    public required Vector2 Size { get; init; }

    /// <summary>Stretches the drawing over the cells around a place, whatever their shape in this window.</summary>
    /// <param name="radius">Half of the area's width and height, in cells.</param>
    public void Cover(BattlegroundView ground, LogicPoint at, float radius)
    {
        var reach = ground.Geometry.SlotWidth * radius;
        var (left, right) = (ground.GetViewPosition(at with { X = at.X - reach }), ground.GetViewPosition(at with { X = at.X + reach }));
        var (front, back) = (ground.GetViewPosition(at with { Y = at.Y - reach }), ground.GetViewPosition(at with { Y = at.Y + reach }));
        Node.LocalPosition = new Vector2(left.X + right.X, front.Y + back.Y) / 2f;
        Node.LocalScale = new Vector2(MathF.Abs(right.X - left.X), MathF.Abs(back.Y - front.Y)) / Size;
    }
}
