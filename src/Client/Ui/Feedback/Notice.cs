using System.Numerics;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Feedback;

/// <summary>A short text above all windows that rises and fades. It stays long enough to be read.</summary>
public sealed class Notice : Component, IUpdated
{
    private string? _text;
    private Node? _owner;
    private IDisposable? _opening;

    /// <param name="text">An earlier notice with the same text disappears.</param>
    /// <param name="owner">
    /// The UI element in whose middle the notice appears. The notice ends early if the element disappears or another
    /// window opens. Without an element, the notice appears in the middle of the window.
    /// </param>
    public static void Show(UiSharedPool pool, Template template, Node canvas, string? text, UiRect? owner = null)
    {
        var earlier = canvas.Children.Where(static child => child.IsActive).Select(static child => child.Get<Notice>()).OfType<Notice>().ToList();
        earlier.FindAll(notice => notice._text == text).ForEach(static notice => notice.Node.SetVisible(false));
        earlier.RemoveAll(notice => notice._text == text);
        var node = pool.GetEffect(template, canvas, overrideSorting: true);
        node.SetVisible(true);
        node.Get<ReferenceView>()?.SetText(TextRole.Title, text);
        if (owner != null)
        {
            node.WorldPosition = owner.WorldBox.Center;
            KeepInside(node, canvas);
        }

        foreach (var other in earlier.OrderByDescending(static notice => notice.Node.WorldPosition.Y))
        {
            KeepBelow(node, other.Node);
        }

        node.GetOrAdd<Notice>().Begin(text, owner?.Node);
    }

    public void Update()
    {
        if (_owner is { IsActive: false })
        {
            Node.ActiveSelf = false;
        }
    }

    protected override void OnDisable()
    {
        _opening?.Dispose();
        (_text, _owner, _opening) = (null, null, null);
    }

    private void Begin(string? text, Node? owner)
    {
        (_text, _owner) = (text, owner);
        _opening = owner == null ? null : Streams.Subscribe<ScreenOpeningInfo>(UiEvent.ScreenOpened, _ => Node.ActiveSelf = false);
    }

    /// <summary>Moves the notice sideways if it reaches beyond the window's left or right edge.</summary>
    private static void KeepInside(Node notice, Node canvas)
    {
        if (notice.Rect?.WorldBox is not { } box || canvas.Rect?.WorldBox is not { } room)
        {
            return;
        }

        var (left, right) = (room.Min.X - box.Min.X, room.Max.X - box.Max.X);
        if (left < right)
        {
            notice.WorldPosition += new Vector2(Math.Clamp(0f, left, right), 0f);
        }
    }

    /// <summary>Moves the notice down if it would cover an earlier one.</summary>
    private static void KeepBelow(Node notice, Node other)
    {
        if (notice.Rect?.WorldBox is { } box && other.Rect?.WorldBox is { } taken
            && box.Min.X < taken.Max.X && taken.Min.X < box.Max.X && box.Min.Y < taken.Max.Y && taken.Min.Y < box.Max.Y)
        {
            notice.WorldPosition -= new Vector2(0f, box.Max.Y - taken.Min.Y);
        }
    }
}
