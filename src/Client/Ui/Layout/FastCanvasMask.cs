using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Layout;

/// <summary>
/// Hides a UI element that is outside the visible part of the window. This is cheaper than clipping it.
/// </summary>
public sealed class FastCanvasMask : Component, ILateUpdated
{
    private AlphaGroup? _group;
    private Canvas? _canvas;

    /// <summary>
    /// Height of the strip at the top of the safe area that counts as invisible, in canvas units. This is exact only if
    /// the safe area reaches the window's lower edge.
    /// </summary>
    public float TopBorder { get; set; }

    public float BottomBorder { get; set; }

    public void LateUpdate()
    {
        if (_group == null || _canvas == null)
        {
            return;
        }

        var rect = Node.Rect!;
        var scale = _canvas.ScaleFactor;
        var place = Node.WorldPosition.Y / scale;
        var visible = BottomBorder < place + (rect.Size.Y * (1f - rect.Pivot.Y))
            && place - (rect.Size.Y * rect.Pivot.Y) < (Stage.SafeArea.Size.Y / scale) - TopBorder;
        _group.Alpha = visible ? 1f : 0f;
        _group.Interactable = _group.BlocksTouches = visible;
    }

    protected override void Awake()
    {
        _group = Node.GetOrAdd<AlphaGroup>();
        _canvas = Canvas.Of(Node);
    }
}
