namespace Kesh.Engine.Drawing;

/// <summary>
/// A component that changes how its node and everything below is drawn, such as a canvas, an alpha group, a mask or a
/// sorting group. It is applied before the node's own pictures are drawn.
/// </summary>
public interface IDrawScope
{
    void Apply(ref DrawScope scope);
}

/// <summary>A component that draws. The stage calls it only if something on the stage has changed.</summary>
public interface IDrawn
{
    void Draw(DrawList list, in DrawScope scope);
}
