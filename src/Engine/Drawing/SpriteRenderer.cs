/*
 * Adds its sprite, if any, to the draw list at the node's world matrix.
 */
namespace Kesh.Engine.Drawing;

/// <summary>Shows one sprite.</summary>
public sealed class SpriteRenderer : Renderer
{
    private Sprite? _sprite;

    public Sprite? Sprite
    {
        get => _sprite;
        set => SetShown(ref _sprite, value);
    }

    protected override void Draw(DrawList list, in DrawScope scope)
    {
        if (_sprite != null)
        {
            // The base class has already put this renderer's layer and order into the scope, if it
            // has its own.
            list.Add(_sprite, Node.WorldMatrix, scope, ShownColor, FillPhase, ShownFillColor);
        }
    }
}
