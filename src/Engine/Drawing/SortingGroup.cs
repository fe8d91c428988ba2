using Kesh.Engine.Tree;

namespace Kesh.Engine.Drawing;

/// <summary>Gives its node and everything below one place in the drawing order.</summary>
public sealed class SortingGroup : Component, IDrawScope
{
    private SortingLayer _layer;
    private int _order;

    public SortingLayer Layer
    {
        get => _layer;
        set => SetShown(ref _layer, value);
    }

    public int Order
    {
        get => _order;
        set => SetShown(ref _order, value);
    }

    public void Apply(ref DrawScope scope) => scope.SetOrder(_layer, _order);
}
