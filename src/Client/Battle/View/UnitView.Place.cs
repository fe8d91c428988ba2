using System.Numerics;
using Kesh.Simulation.Numbers;

namespace Kesh.Client.Battle.View;

/// <content>The unit's position.</content>
public sealed partial class UnitView
{
    /// <summary>Number of steps in the drawing order for each world unit.</summary>
    private const float OrdersPerUnit = 600f;

    private LogicPoint _from;
    private LogicPoint _to;

    /// <summary>The unit's own place in the world, without the offset <see cref="Aside"/>.</summary>
    public Vector2 Home { get; private set; }

    /// <summary>How far the unit is drawn from its place, in world units. See <see cref="CrowdSpread"/>.</summary>
    public Vector2 Aside { get; set; }

    /// <summary>Position in the fight at which the running unit has last left something on the ground.</summary>
    public LogicPoint TrailEnd { get; set; }

    /// <summary>Size of the unit in a crowd; 1 is normal.</summary>
    public float CrowdSize { get; set; } = 1f;

    /// <summary>
    /// Side of the lane to which the unit has stepped, from -1 for the left one to 1 for the right one. See
    /// <see cref="LaneSides"/>.
    /// </summary>
    public float Side { get; set; }

    public void Jump() => StandAt(Unit!.LogicPosition);

    /// <summary>Puts the unit at a position of the fight immediately, instead of moving it there.</summary>
    public void StandAt(LogicPoint logic) => _from = _to = logic;

    /// <summary>Shows the unit between its positions in the previous and the current frame of the fight.</summary>
    /// <param name="share">0 is the previous frame, 1 is the current one.</param>
    public void Place(float share)
    {
        var ground = _services.Battleground;
        var logic = _from + ((_to - _from) * share);
        Home = ground.GetViewPosition(logic);
        if (_flight is { HasBegun: false } flight)
        {
            _flight = flight with { HasBegun = true };
            _motion.Fly(Node.LocalPosition - Home - Aside);
        }

        var at = Node.LocalPosition = Home + Aside + _motion.Flown;
        _depthScale = ground.GetDepthScale(Home.Y + _motion.Flown.Y) * CrowdSize;
        if (_change is not (Change.FadeIn or Change.FadeOut) && _fxFadeTo > 0f)
        {
            Node.LocalScale = MaxScale * (_depthScale * _size * AppearedSize);
        }

        SetSortingOrder(OrderAt(at));
    }

    /// <summary>
    /// Whether a point in the world is on the unit's figure. Always false while the unit is appearing, leaving or being
    /// dragged. A growing unit counts with its full size, so that the player can touch it at once.
    /// </summary>
    public bool Covers(Vector2 point) =>
        State == Presence.Standing && !IsHeld && _sizeTo == 1f && _size > 0f && _appeared >= AppearCurve.Length
        && Renderer?.Covers(Vector2.Lerp(Node.LocalPosition, point, _size)) == true;

    /// <summary>
    /// Returns the drawing order of a place in the world, from -5000 to 5000. Nearer places have a higher order.
    /// </summary>
    public static int OrderAt(Vector2 at) => int.Clamp((int)((3.5f - at.Y) * OrdersPerUnit), -5000, 5000);
}
