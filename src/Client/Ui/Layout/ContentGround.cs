using System.Numerics;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Lists;

namespace Kesh.Client.Ui.Layout;

/// <summary>
/// Makes a background end with its content in wide windows, so that it has no large empty area. The background begins
/// in the middle of its parent's upper edge, and shrinks only as fast as items glide to their places. In other windows
/// it fills the parent.
/// </summary>
public sealed class ContentGround : Component, ILateUpdated
{
    private bool _isFitted;
    private int _itemCount;

    /// <summary>
    /// The elements on the background. Only visible ones count. A container is as wide as its items, and a list that
    /// scrolls sideways as all of its rows.
    /// </summary>
    [Authored]
    public IReadOnlyList<UiRect> Content { get; set; } = [];

    /// <summary>Minimum size, in units.</summary>
    [Authored]
    public Vector2 Least { get; set; }

    /// <summary>Distance between the content and the edges of the background, in units.</summary>
    [Authored]
    public float Margin { get; set; }

    public void LateUpdate()
    {
        var (rect, room) = (Node.Rect!, Node.Parent!.Rect!);
        if (!WindowShape.IsWide(Stage.Size))
        {
            if (_isFitted)
            {
                _isFitted = false;
                rect.Stretch();
            }

            return;
        }

        ArrangeNewItems();
        var size = Vector2.Zero;
        for (var i = 0; i < Content.Count; i++)
        {
            if (Content[i].Node.IsActive)
            {
                size = Vector2.Max(size, Measure(Content[i], room));
            }
        }

        size = Vector2.Min(Vector2.Max(size + new Vector2(2f * Margin, Margin), Least), room.Size);
        if (!_isFitted || rect.Size != size)
        {
            _isFitted = true;
            rect.Place(At.Top, size);
        }
    }

    /// <summary>Returns the width of the content, and the distance from the room's upper edge to its end.</summary>
    private static Vector2 Measure(UiRect content, UiRect room)
    {
        if (content.Node.Get<ListView>() is { IsHorizontal: true } list)
        {
            return list.CellCount > 0 ? new Vector2(list.Area.Content!.Size.X, room.Size.Y) : Vector2.Zero;
        }

        var (all, box) = (room.WorldBox, content.WorldBox);
        var unit = all.Size.Y / Math.Max(room.Size.Y, 1f);
        if (content.Node.Get<ContainerView>() is not { } container)
        {
            return new Vector2(content.Size.X, (all.Max.Y - box.Min.Y) / unit);
        }

        // If the container is longer than its scroll area, a scrollbar is at the edge of the room.
        var view = content.Node.Parent!.Rect!;
        if (content.Size.Y > view.Size.Y + 1f)
        {
            return room.Size;
        }

        var (left, right, moving) = (float.MaxValue, float.MinValue, Vector2.Zero);
        foreach (var item in container.Instances)
        {
            if (item is not { ActiveSelf: true, Rect.WorldBox: var place })
            {
                continue;
            }

            (left, right) = (Math.Min(left, place.Min.X), Math.Max(right, place.Max.X));
            if (item.GetInChildren<Glide>() is { IsMoving: true, Node.Rect.WorldBox: var drawn })
            {
                var reach = Math.Max(all.Center.X - drawn.Min.X, drawn.Max.X - all.Center.X);
                moving = Vector2.Max(moving, new Vector2(2f * reach, all.Max.Y - drawn.Min.Y));
            }
        }

        var size = new Vector2(Math.Max(right - left, 0f) / unit, ((all.Max.Y - view.WorldBox.Max.Y) / unit) + content.Size.Y);
        return Vector2.Max(size, moving / unit);
    }

    /// <summary>
    /// Arranges the items of containers at once if their number has changed. Otherwise, the background would be too
    /// small or too large for one frame.
    /// </summary>
    private void ArrangeNewItems()
    {
        var count = 0;
        for (var i = 0; i < Content.Count; i++)
        {
            if (Content[i].Node.IsActive && Content[i].Node.Get<ContainerView>() is { } container)
            {
                foreach (var item in container.Instances)
                {
                    count += item.ActiveSelf ? 1 : 0;
                }
            }
        }

        if (_itemCount != count)
        {
            _itemCount = count;
            foreach (var content in Content)
            {
                content.RebuildLayoutAround();
            }
        }
    }
}
