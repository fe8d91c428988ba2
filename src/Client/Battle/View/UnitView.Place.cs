using System.Numerics;
using Kesh.Simulation.Numbers;

namespace Kesh.Client.Battle.View;

/// <summary>Where the unit stands.</summary>
public sealed partial class UnitView
{
    /// <summary>Orders rise by so many from a row to the next.</summary>
    private const float OrdersPerUnit = 600f;

    private LogicPoint _from;
    private LogicPoint _to;
    private bool _hasJumped;

    /// <summary>Where it would stand if nobody were in the way.</summary>
    public Vector2 Home { get; private set; }

    /// <summary>How far a crowd has pushed the picture from there. The fight knows nothing of it.</summary>
    public Vector2 Aside { get; set; }

    /// <summary>Everybody is drawn smaller while many fight.</summary>
    public float CrowdSize { get; set; } = 1f;

    public void Jump() => _hasJumped = true;

    /// <summary>Stands in the fight at this place, without a way to it.</summary>
    public void StandAt(LogicPoint logic) => _from = _to = logic;

    /// <summary>Shows the unit on its way between the last two frames of the fight.</summary>
    /// <param name="share">0 is the frame before, 1 the last one.</param>
    public void Place(float share)
    {
        var ground = _services.Battleground;
        var logic = _from + ((_to - _from) * share);
        Home = ground.GetViewPosition(logic);
        var at = Home + Aside;
        Node.LocalPosition = at;
        _depthScale = ground.GetDepthScale(Home.Y) * CrowdSize;
        if (_change is not (Change.FadeIn or Change.FadeOut) && _fxFadeTo > 0f)
        {
            Node.LocalScale = MaxScale * (_depthScale * _size * AppearedSize);
        }

        SetSortingOrder(OrderAt(at));
    }

    /// <summary>From −5000 at the far end to 5000 at the near one.</summary>
    public static int OrderAt(Vector2 at) => int.Clamp((int)((3.5f - at.Y) * OrdersPerUnit), -5000, 5000);
}
