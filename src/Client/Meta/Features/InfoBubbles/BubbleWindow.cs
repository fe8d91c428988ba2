using System.Numerics;
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Records;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Features.InfoBubbles;

/// <summary>Base of bubbles with a short explanation. The next click closes them.</summary>
public abstract class BubbleWindow() : PopupWindow<AbstractInfoBubbleContext>(UiEvent.CloseInfoBubble)
{
    /// <summary>Minimum distance between a bubble and the window's left or right edge, in canvas units.</summary>
    private const float EdgeMargin = 8f;

    private Vector2 _lastPosition;
    private bool _isPlaced;

    /// <summary>The part of the window that moves to <see cref="AbstractInfoBubbleContext.Anchor"/>.</summary>
    [Authored]
    public UiRect? Anchor { get; set; }

    /// <summary>Possible positions of the arrow: in the middle, left, right.</summary>
    [Authored]
    public IReadOnlyList<UiRect> TailsAlignPoints { get; set; } = [];

    /// <summary>The arrow below the bubble and the one above it.</summary>
    [Authored]
    public IReadOnlyList<UiRect> TailsObjects { get; set; } = [];

    /// <summary>The tips of the two arrows, in the same order as in <see cref="TailsObjects"/>.</summary>
    [Authored]
    public IReadOnlyList<UiRect> TailsAnchors { get; set; } = [];

    protected override void UpdateContent()
    {
        if (_isPlaced && Context is { FollowAnchor: true } context)
        {
            UpdatePosition(context);
        }
    }

    protected override void Show(AbstractInfoBubbleContext context)
    {
        Node.SetVisible(false);
        _isPlaced = false;
        ShowContent(context);
        PlaceAtEndOfFrame(context).Forget("#ui# An info bubble");
        AfterResizing(() => FollowTarget(context));
        if (context is { FollowAnchor: false, Anchor.Node: var target } && target.GetInParents<ScrollArea>() is { } area)
        {
            // Without a touch, the wheel and keys can move the target away from the bubble.
            area.WheelTurned += CloseSelf;
            WhileOpened.Add(Disposable.Create(() => area.WheelTurned -= CloseSelf));
        }
    }

    protected abstract void ShowContent(AbstractInfoBubbleContext context);

    /// <summary>Places the bubble at the end of the frame, when its content has its size.</summary>
    private async Task PlaceAtEndOfFrame(AbstractInfoBubbleContext context)
    {
        await Waits.WaitForEndOfFrame();
        if (Context == context && context.Anchor is { IsDestroyed: false })
        {
            Place(context);
        }
    }

    /// <summary>
    /// Places the bubble again after the game's window was resized. Closes it if its target isn't visible any more.
    /// </summary>
    private void FollowTarget(AbstractInfoBubbleContext context)
    {
        if (context.Anchor is { IsDestroyed: false, Node: var target } && IsInSight(target))
        {
            Place(context);
        }
        else
        {
            CloseSelf();
        }
    }

    /// <summary>Whether the node is active, and no scroll area or edge of the game's window hides it.</summary>
    private bool IsInSight(Node node)
    {
        var place = node.WorldPosition;
        var isInSight = node.IsActive && Rect.WorldBox.Contains(place);
        for (var above = node.Parent; above != null && isInSight; above = above.Parent)
        {
            isInSight = above.Get<RectMask>() == null || above.Rect!.WorldBox.Contains(place);
        }

        return isInSight;
    }

    private void Place(AbstractInfoBubbleContext context)
    {
        _lastPosition = new Vector2(float.PositiveInfinity);
        Rect.RebuildLayout();
        foreach (var state in AlignVertically(context))
        {
            _ = SetState(state, quietly: true);
        }

        UpdatePosition(context);
        _isPlaced = true;
    }

    /// <summary>
    /// Returns the context's states. If the bubble doesn't fit below its target, changes them so that it appears above,
    /// and vice versa.
    /// </summary>
    private List<StateRole> AlignVertically(AbstractInfoBubbleContext context)
    {
        var isTop = context.States.Contains(StateRole.ArrowTop);
        var canvas = Canvas.Of(Node)!;
        var safe = Stage.SafeArea;
        var y = (canvas.WorldToScreen(context.Anchor!.Node.WorldPosition).Y - safe.Min.Y) / canvas.ScaleFactor;
        var bubble = GetObject(ObjectRole.Bubble)!;

        // Convert the bubble's size, because the bubble is enlarged in wide windows.
        var growth = bubble.WorldScale.Y / Node.WorldScale.Y;
        var needed = (bubble.Rect!.Size.Y + TailsObjects[isTop ? 0 : 1].Size.Y) * growth;
        var fits = isTop ? y - needed >= 0f : y + needed < safe.Size.Y / canvas.ScaleFactor;
        return fits ? context.States : [.. context.States.Select(static state => state switch
        {
            StateRole.ArrowTop => StateRole.ArrowBottom,
            StateRole.ArrowBottom => StateRole.ArrowTop,
            _ => state,
        })];
    }

    private void UpdatePosition(AbstractInfoBubbleContext context)
    {
        var target = context.Anchor!.Node.WorldPosition;
        if (target == _lastPosition)
        {
            return;
        }

        _lastPosition = target;
        var place = Refs.StateHistory.FindLast(static state => state is StateRole.ArrowTop or StateRole.ArrowBottom) == StateRole.ArrowTop ? 1 : 0;
        var align = context.States.Contains(StateRole.ArrowLeft) ? 1 : context.States.Contains(StateRole.ArrowRight) ? 2 : 0;
        var (tail, tip, root) = (TailsObjects[place].Node, TailsAnchors[place].Node, Anchor!.Node);
        tail.WorldPosition = tail.WorldPosition with { X = TailsAlignPoints[align].Node.WorldPosition.X };
        root.WorldPosition += target - tip.WorldPosition;
        if (context.InCenter)
        {
            Anchor.AnchoredPosition = Anchor.AnchoredPosition with { X = 0f };
        }

        // Move the bubble aside just far enough if its arrow can't reach the target or the window's edge cuts it off.
        var (left, right) = (TailsAlignPoints[1].Node, TailsAlignPoints[2].Node);
        root.WorldPosition += new Vector2(target.X - Math.Clamp(target.X, left.WorldPosition.X, right.WorldPosition.X), 0f);
        root.WorldPosition += new Vector2(GetWayIntoWindow(), 0f);
        tail.WorldPosition += new Vector2(Math.Clamp(target.X, left.WorldPosition.X, right.WorldPosition.X) - tip.WorldPosition.X, 0f);
        Node.SetVisible(true);
    }

    /// <summary>
    /// Returns how far the bubble must move to the right, or to the left if negative, so that the window's left and
    /// right edges don't cut it off.
    /// </summary>
    private float GetWayIntoWindow()
    {
        var canvas = Canvas.Of(Node)!;
        var (bubble, safe, margin) = (GetObject(ObjectRole.Bubble)!.Rect!.WorldBox, Stage.SafeArea, new Vector2(EdgeMargin * canvas.ScaleFactor));
        var (start, end) = (canvas.ScreenToWorld(safe.Min + margin).X, canvas.ScreenToWorld(safe.Max - margin).X);
        return Math.Max(start - bubble.Min.X, Math.Min(0f, end - bubble.Max.X));
    }
}
