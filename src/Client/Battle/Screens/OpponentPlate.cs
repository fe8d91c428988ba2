using System.Numerics;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Markup;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Battle.Screens;

/// <summary>
/// Places the opponent's name, life bar or hearts in the upper part of a wide window. If there is little room, the
/// hearts are below the bar instead of beside it, and the name is higher, so that it can have three lines. In narrow
/// windows, the element fills its parent.
/// </summary>
public sealed class OpponentPlate : Component, IPreviewed
{
    /// <summary>Minimum width for the bar and the hearts side by side, in units. With less, both are tiny.</summary>
    private const float LeastWidth = 230f;

    private const float Gap = 4f;

    private UiRect? _parent;

    public enum Part
    {
        Name,
        Bar,
        Hearts,
    }

    [Authored]
    public Part Content { get; set; }

    protected override void OnEnable()
    {
        _parent = Node.Parent!.Rect!;
        _parent.SizeChanged += Fit;
        Fit();
    }

    protected override void OnDisable() => _parent!.SizeChanged -= Fit;

    private void Fit()
    {
        var (rect, width) = (Node.Rect!, _parent!.Size.X);
        if (!WindowShape.IsWide(Stage.Size))
        {
            rect.Pivot = At.Center;
            rect.Stretch();
            return;
        }

        // The share of the width, the distance from the window's upper edge, and the height.
        var (share, top, height) = (Content, width < LeastWidth) switch
        {
            (Part.Name, false) => (1f, 4f, 48f),
            (Part.Bar, false) => (0.62f, 56f, 34f),
            (Part.Hearts, false) => (0.38f, 52f, 42f),
            (Part.Name, true) => (1f, 4f, 66f),
            (Part.Bar, true) => (1f, 73f, 30f),
            _ => (1f, 104f, 34f),
        };
        var gap = share < 1f ? Gap : 0f;
        rect.Place(Content == Part.Hearts ? At.TopRight : At.TopLeft, new Vector2((width * share) - gap, height), new Vector2(0f, -top));
    }
}
