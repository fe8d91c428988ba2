using System.Numerics;
using Kesh.Client.Battle.View;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Markup;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Battle.Screens;

/// <summary>
/// Makes a UI element fill the free space beside the field in a wide window, from top to bottom. In narrow windows, the
/// element is a column of the reference canvas's width in the middle.
/// </summary>
public sealed class FieldRoom : Component, IPreviewed
{
    /// <summary>Half the width of a castle and a small gap, as a share of the window's height.</summary>
    private const float CastleShare = 0.101f;

    private Stage? _stage;

    [Authored]
    public bool IsRight { get; set; }

    /// <summary>Whether the element fills the space between the field's edge and the castles instead.</summary>
    [Authored]
    public bool IsInner { get; set; }

    protected override void OnEnable()
    {
        _stage = Stage;
        _stage.Resized += Fit;
        Fit();
    }

    protected override void OnDisable() => _stage!.Resized -= Fit;

    private void Fit()
    {
        var (rect, window) = (Node.Rect!, Stage.Size);
        if (!WindowShape.IsWide(window))
        {
            (rect.AnchorMin, rect.AnchorMax, rect.Pivot) = (new Vector2(0.5f, 0f), new Vector2(0.5f, 1f), At.Center);
            (rect.AnchoredPosition, rect.RelativeSize) = (Vector2.Zero, new Vector2(Canvas.DefaultReference.X, 0f));
            return;
        }

        var unit = Canvas.ScaleIn(window);
        var room = FieldLayout.GetRoomBeside(window) / unit;
        var side = IsRight ? 1f : 0f;
        var inner = ((window.X / 2f) - (CastleShare * window.Y)) / unit - room;
        (rect.AnchorMin, rect.AnchorMax, rect.Pivot) = (new Vector2(side, 0f), new Vector2(side, 1f), new Vector2(side, 0.5f));
        (rect.AnchoredPosition, rect.RelativeSize) = IsInner
            ? (new Vector2(IsRight ? -room : room, 0f), new Vector2(inner, 0f))
            : (Vector2.Zero, new Vector2(room, 0f));
    }
}
