namespace Kesh.Engine.Drawing;

/// <summary>
/// Base class of components that draw something without needing a rectangle, such as sprites in the world. Each can
/// have its own place in the drawing order.
/// </summary>
public abstract class Renderer : Visual, IDrawn
{
    private SortingLayer? _layer;
    private int _order;

    /// <summary>
    /// If null, the renderer uses the layer and order that apply to its node, and ignores <see cref="Order"/>.
    /// </summary>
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
