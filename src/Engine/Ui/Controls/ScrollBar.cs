/*
 * Keeps the thumb's anchors in step with the area's position in LateUpdate, and writes that
 * position when the player presses or drags on the track. Input never moves the thumb directly:
 * MoveTo changes the area, and a later LateUpdate reads it back. Places along the track are shares
 * from 0 to 1. PointerDown has to come before Drag, since it sets the grab offset that dragging
 * keeps.
 */
using System.Numerics;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui.Controls;

/// <summary>
/// Shows which part of a scroll area's content is visible, and scrolls when the player drags it. It is hidden while
/// there is nothing to scroll. Its node is the track.
/// </summary>
public sealed class ScrollBar(ScrollArea area, UiRect thumb) : Component, IPressed, IDragged, ILateUpdated
{
    private const float ShortestThumb = 44f;

    private readonly AlphaGroup _group = new() { Alpha = 0f, BlocksTouches = false };
    /// <summary>
    /// Starts outside 0 to 1, so the first LateUpdate sets the anchors.
    /// </summary>
    private (float From, float To) _shown = (-1f, -1f);
    private float _grabbedAt;

    private int Axis => area.IsVertical ? 1 : 0;

    private UiRect Track => Node.Rect!;

    /// <summary>
    /// With an area of 200, content of 1000 and a track of 200, the share is 0.2, but the minimum
    /// of 44 / 200 raises it to 0.22.
    /// </summary>
    private float ThumbShare => area.Content is not { } content ? 1f : Math.Clamp(
        Math.Max(area.Node.Rect!.Size[Axis] / Math.Max(content.Size[Axis], 1f), ShortestThumb / Math.Max(Track.Size[Axis], 1f)), 0f, 1f);

    public void LateUpdate()
    {
        var length = ThumbShare;
        var isNeeded = area.Content is { } content && content.Size[Axis] > area.Node.Rect!.Size[Axis] + 1f;
        (_group.Alpha, _group.BlocksTouches) = (isNeeded ? 1f : 0f, isNeeded);
        // The position spreads over what the thumb leaves free: at 0.5 with a length of 0.22, the
        // thumb covers 0.39 to 0.61.
        var from = Math.Clamp(area.Position[Axis], 0f, 1f) * (1f - length);
        if (_shown != (from, from + length))
        {
            _shown = (from, from + length);
            var (min, max) = (Vector2.Zero, Vector2.One);
            (min[Axis], max[Axis]) = _shown;
            (thumb.AnchorMin, thumb.AnchorMax) = (min, max);
        }
    }

    /// <summary>Jumps to the pressed position, unless that is on the thumb.</summary>
    public void PointerDown(in PointerEvent pointer)
    {
        var share = ShareAt(pointer.Position);
        // Off the thumb, half its length centres it on the pointer, as far as the track's ends
        // allow.
        _grabbedAt = share >= _shown.From && share <= _shown.To ? share - _shown.From : ThumbShare / 2f;
        MoveTo(pointer.Position);
    }

    public bool AcceptsDrag(Vector2 movement) => true;

    public void BeginDrag(in PointerEvent pointer)
    {
    }

    public void Drag(in PointerEvent pointer)
    {
        if (IsRunning)
        {
            MoveTo(pointer.Position);
        }
    }

    public void EndDrag(in PointerEvent pointer)
    {
    }

    protected override void Awake() => Node.Add(_group);

    private float ShareAt(Vector2 screen) =>
        (Canvas.ToLocal(Node, screen)[Axis] - Track.LocalBox.Min[Axis]) / Math.Max(Track.Size[Axis], 1f);

    private void MoveTo(Vector2 screen)
    {
        var position = area.Position;
        // Inverts the calculation in LateUpdate; the lower limit avoids dividing by zero when the
        // thumb fills the track.
        position[Axis] = Math.Clamp((ShareAt(screen) - _grabbedAt) / Math.Max(1f - ThumbShare, 1e-3f), 0f, 1f);
        area.Position = position;
    }
}
