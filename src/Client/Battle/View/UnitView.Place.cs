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

    public void Jump() => _hasJumped = true;

    /// <summary>Stands in the fight at this place, without a way to it.</summary>
    public void StandAt(LogicPoint logic) => _from = _to = logic;

    /// <summary>Shows the unit on its way between the last two frames of the fight.</summary>
    /// <param name="share">0 is the frame before, 1 the last one.</param>
    public void Place(float share)
    {
        var ground = _services.Battleground;
        var logic = _from + ((_to - _from) * share);
        var at = ground.GetViewPosition(logic);
        Node.LocalPosition = at;
        _depthScale = ground.GetDepthScale(at.Y);
        if (_change is not (Change.FadeIn or Change.FadeOut) && _fxFadeTo > 0f)
        {
            Node.LocalScale = MaxScale * _depthScale;
        }

        SetSortingOrder(OrderAt(at));
    }

    /// <summary>From −5000 at the far end to 5000 at the near one.</summary>
    public static int OrderAt(Vector2 at) => int.Clamp((int)((3.5f - at.Y) * OrdersPerUnit), -5000, 5000);
}
