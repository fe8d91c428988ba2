namespace Kesh.Engine.Drawing;

/// <summary>
/// A component that changes how its node and everything below is drawn: a canvas, an alpha group, a mask, a sorting
/// group. Runs before the node's own pictures.
/// </summary>
public interface IDrawScope
{
    void Apply(ref DrawScope scope);
}

/// <summary>A component that draws. Called only when something on the stage changed.</summary>
public interface IDrawn
{
    void Draw(DrawList list, in DrawScope scope);
}
