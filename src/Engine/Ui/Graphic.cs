using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui;

/// <summary>
/// A UI element that shows something in its rectangle or catches touches there. Derived classes add their quads in
/// <see cref="Draw(DrawList, in DrawScope, UiRect)"/>.
/// </summary>
public abstract class Graphic : Visual, IDrawn
{
    private Rgba _tint = Rgba.White;

    /// <summary>Colour by which the graphic's own colour is multiplied. Controls use it to show their state.</summary>
    public Rgba Tint
    {
        get => _tint;
        set => SetShown(ref _tint, value);
    }

    /// <summary>Whether the graphic catches touches, so that they don't reach what is behind it.</summary>
    public bool IsTouchable { get; set; } = true;

    protected override Rgba ShownColor
    {
        get
        {
            var color = base.ShownColor;
            return _tint == Rgba.White ? color : new Rgba(
                (byte)(color.R * _tint.R / 255), (byte)(color.G * _tint.G / 255), (byte)(color.B * _tint.B / 255),
                (byte)(color.A * _tint.A / 255));
        }
    }

    public void Draw(DrawList list, in DrawScope scope)
    {
        if (Node.Rect is { } rect)
        {
            Draw(list, scope, rect);
        }
    }

    protected abstract void Draw(DrawList list, in DrawScope scope, UiRect rect);

    /// <summary>Adds a rectangle in the node's own units, with the graphic's colours.</summary>
    protected void Add(DrawList list, in DrawScope scope, TexturePage? page, in Box place, in Box uv) => list.Add(
        page, place.Min, place.Max, uv.Min, uv.Max, Node.WorldMatrix, scope, ShownColor, FillPhase, ShownFillColor);
}

/// <summary>Catches touches without showing anything.</summary>
public sealed class TouchArea : Graphic
{
    protected override void Draw(DrawList list, in DrawScope scope, UiRect rect)
    {
    }
}
