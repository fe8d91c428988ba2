using Kesh.Engine.Tree;

namespace Kesh.Engine.Drawing;

/// <summary>Shows one sprite in the world, with an order and material values of its own.</summary>
public sealed class SpriteRenderer : Component, IDrawn
{
    private Sprite? _sprite;
    private Rgba _color = Rgba.White;
    private SortingLayer? _layer;
    private int _order;
    private float _fillPhase;
    private Rgba _fillColor = Rgba.White;

    public Sprite? Sprite
    {
        get => _sprite;
        set => SetShown(ref _sprite, value);
    }

    public Rgba Color
    {
        get => _color;
        set => SetShown(ref _color, value);
    }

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

    /// <summary>0 shows the picture, 1 only its shape in the fill colour.</summary>
    public float FillPhase
    {
        get => _fillPhase;
        set => SetShown(ref _fillPhase, value);
    }

    public Rgba FillColor
    {
        get => _fillColor;
        set => SetShown(ref _fillColor, value);
    }

    public void Draw(DrawList list, in DrawScope scope)
    {
        if (_sprite == null)
        {
            return;
        }

        var own = scope;
        if (_layer is { } layer)
        {
            own.SetOrder(layer, _order);
        }

        list.Add(_sprite, Node.WorldMatrix, own, _color, _fillPhase, _fillPhase > 0f ? _fillColor : default);
    }
}
