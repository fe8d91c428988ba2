using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui;

/// <summary>Hides whatever its node, and all nodes below it, would draw outside the node's rectangle.</summary>
public sealed class RectMask : Component, IDrawScope
{
    private Vector4 _insets;

    /// <summary>
    /// Left, bottom, right and top distance by which the visible part is smaller than the rectangle. Negative values
    /// make it larger.
    /// </summary>
    public Vector4 Insets
    {
        get => _insets;
        set => SetShown(ref _insets, value);
    }

    public void Apply(ref DrawScope scope)
    {
        if (Node.Rect is not { } rect)
        {
            return;
        }

        var box = rect.LocalBox;
        var min = box.Min + new Vector2(_insets.X, _insets.Y);
        var shown = new Box(min, Vector2.Max(min, box.Max - new Vector2(_insets.Z, _insets.W)))
            .Transform(rect.Node.WorldMatrix * scope.View);
        scope.ClipTo(new Vector4(shown.Min, shown.Max.X, shown.Max.Y));
    }
}
