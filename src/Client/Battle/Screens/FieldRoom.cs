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

    /// <summary>Height for which the hud's elements leave room when they are enlarged, in their own units.</summary>
    private const float LeastHeight = 780f;

    /// <summary>Space between the field's far end and the element, in units of the hud's elements.</summary>
    private const float FarGap = 6f;

    /// <summary>Width of the buttons in the window's upper right corner, in units of the hud's elements.</summary>
    private const float Corner = 84f;

    private Stage? _stage;

    [Authored]
    public bool IsRight { get; set; }

    /// <summary>Whether the element fills the space between the field's edge and the castles instead.</summary>
    [Authored]
    public bool IsInner { get; set; }

    /// <summary>
    /// Whether the element begins at the field's far end instead. It ends before the buttons in the window's corner. It
    /// is at most as wide as an element with <see cref="IsInner"/>, so that the plates of both sides look alike.
    /// </summary>
    [Authored]
    public bool IsFar { get; set; }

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

        var side = IsRight ? 1f : 0f;
        var (start, width) = FindPlace(window);
        (rect.AnchorMin, rect.AnchorMax, rect.Pivot) = (new Vector2(side, 0f), new Vector2(side, 1f), new Vector2(side, 0.5f));
        (rect.AnchoredPosition, rect.RelativeSize) = (new Vector2(IsRight ? -start : start, 0f), new Vector2(width, 0f));
    }

    /// <summary>
    /// Returns the element's distance from the edge of a wide window and its width, in canvas units.
    /// </summary>
    private (float Start, float Width) FindPlace(Vector2 window)
    {
        var unit = Canvas.ScaleIn(window);
        var room = FieldLayout.GetRoomBeside(window) / unit;
        if (!IsInner && !IsFar)
        {
            return (0f, room);
        }

        var inner = (((window.X / 2f) - (CastleShare * window.Y)) / unit) - room;
        if (IsInner)
        {
            return (room, inner);
        }

        var scale = MathF.Min(Canvas.ReadableIn(Stage), window.Y / LeastHeight) / unit;
        var end = (FieldLayout.GetRoomBeside(window, isFar: true) / unit) - (FarGap * scale);
        var width = MathF.Min(inner, end - (Corner * scale));
        return (end - width, width);
    }
}
