using System.Numerics;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Feedback;

/// <summary>
/// A short text above all windows that rises and fades. It stays long enough to be read. At a
/// <see cref="NoticePlace"/>, it doesn't rise.
/// </summary>
public sealed class Notice : Component, IUpdated
{
    /// <summary>
    /// Size in the middle of wide windows, in which other texts are larger, too. There is less room at a
    /// <see cref="NoticePlace"/>.
    /// </summary>
    private const float WideScale = 1.4f;

    /// <summary>Speed at which notices rise, in units per second.</summary>
    private const float Rise = 14f;

    /// <summary>
    /// Distance to the window's edges and to other notices, in units. Notices are a little too large for a moment when
    /// they appear.
    /// </summary>
    private const float Margin = 20f;

    private string? _text;
    private Node? _owner;
    private NoticePlace? _place;

    /// <summary>Position relative to the upper edge of <see cref="_place"/>, in world units.</summary>
    private Vector2 _fromPlace;
    private IDisposable? _opening;

    /// <param name="text">An earlier notice with the same text disappears.</param>
    /// <param name="owner">
    /// The UI element above which the notice appears. The notice ends early if the element disappears, another window
    /// opens, or another element gets a notice. Without an element, the notice appears at the <see cref="NoticePlace"/>
    /// or in the middle of the window.
    /// </param>
    public static void Show(UiSharedPool pool, Template template, Node canvas, string? text, UiRect? owner = null)
    {
        var earlier = canvas.Children.Where(static child => child.IsActive && child.Get<AlphaGroup>()?.Alpha != 0f)
            .Select(static child => child.Get<Notice>()).OfType<Notice>().ToList();
        var replaced = earlier.FindAll(notice => notice._text == text || (notice._owner != null && owner != null));
        if (replaced.Count > 0)
        {
            // The replaced notices fade out while the new one appears.
            canvas.Stage!.Dissolve.Begin();
            replaced.ForEach(static notice => notice.Node.SetVisible(false));
        }

        earlier.RemoveAll(replaced.Contains);
        var node = pool.GetEffect(template, canvas, overrideSorting: true);
        node.SetVisible(true);
        node.Get<ReferenceView>()?.SetText(TextRole.Title, text);
        var place = owner == null ? canvas.GetInChildren<NoticePlace>() : null;
        node.LocalScale = new Vector2(place == null && WindowShape.IsWide(canvas.Stage!.Size) ? WideScale : 1f);
        node.Rect?.RebuildLayout();
        if (owner is { WorldBox: var box })
        {
            node.WorldPosition = box.Center with { Y = box.Max.Y };
        }

        if (place != null && node.Rect is { } rect)
        {
            node.WorldPosition += TopOf(place.Node.Rect!) - TopOf(rect);
        }

        foreach (var other in earlier.OrderByDescending(static notice => notice.Node.WorldPosition.Y))
        {
            KeepBelow(node, other.Node);
        }

        KeepInside(node, canvas);
        node.GetOrAdd<Notice>().Begin(text, owner?.Node, place);
    }

    /// <summary>
    /// Ends the notices above UI elements. Call this when something covers the elements without being a window, or when
    /// the texts no longer apply.
    /// </summary>
    public static void EndOwned(Node canvas) =>
        canvas.Children.Where(static child => child.Get<Notice>() is { _owner: not null }).ToList().ForEach(static child => child.ActiveSelf = false);

    public void Update()
    {
        if (_owner is { IsActive: false })
        {
            Node.ActiveSelf = false;
            return;
        }

        if (_place is { IsRunning: true })
        {
            // The place moves if the window's size changes.
            Node.WorldPosition = TopOf(_place.Node.Rect!) + _fromPlace;
        }
        else
        {
            Node.LocalPosition += new Vector2(0f, Rise * Node.LocalScale.Y * Stage.Loop.Clock.Delta);
        }

        KeepInside(Node, Node.Parent!);
    }

    protected override void OnDisable()
    {
        _opening?.Dispose();
        (_text, _owner, _place, _opening) = (null, null, null, null);
    }

    private void Begin(string? text, Node? owner, NoticePlace? place)
    {
        (_text, _owner, _place) = (text, owner, place);
        _fromPlace = place == null ? default : Node.WorldPosition - TopOf(place.Node.Rect!);
        _opening = owner == null ? null : Streams.Subscribe<ScreenOpeningInfo>(UiEvent.ScreenOpened, _ => Node.ActiveSelf = false);
    }

    /// <summary>Returns the middle of an element's upper edge.</summary>
    private static Vector2 TopOf(UiRect rect) => rect.WorldBox.Center with { Y = rect.WorldBox.Max.Y };

    /// <summary>Moves the notice if it would leave the window.</summary>
    private static void KeepInside(Node notice, Node canvas)
    {
        if (notice.Rect?.WorldBox is { } box && canvas.Rect?.WorldBox is { } room)
        {
            var margin = new Vector2(Margin * notice.WorldScale.Y);
            notice.WorldPosition += Vector2.Clamp(Vector2.Zero, room.Min + margin - box.Min, room.Max - margin - box.Max);
        }
    }

    /// <summary>Moves the notice down if it would cover an earlier one.</summary>
    private static void KeepBelow(Node notice, Node other)
    {
        if (notice.Rect?.WorldBox is { } box && other.Rect?.WorldBox is { } taken && box.Overlaps(taken))
        {
            notice.WorldPosition -= new Vector2(0f, box.Max.Y - taken.Min.Y + (Margin * notice.WorldScale.Y));
        }
    }
}
