namespace Kesh.Engine.Drawing;

/// <summary>Shows something around its node's origin, with a place of its own in the drawing order.</summary>
public abstract class Renderer : Visual, IDrawn
{
    private SortingLayer? _layer;
    private int _order;

    /// <summary>None takes layer and order from above.</summary>
    public SortingLayer? Layer
    {
        get => _layer;
        set => SetShown(ref _layer, value);
    }

    public int Order
    {
        get => _order;
        set => SetShown(ref _order, value);
    }

    void IDrawn.Draw(DrawList list, in DrawScope scope)
    {
        if (_layer is not { } layer)
        {
            Draw(list, scope);
            return;
        }

        var own = scope;
        own.SetOrder(layer, _order);
        Draw(list, own);
    }

    protected abstract void Draw(DrawList list, in DrawScope scope);
}
