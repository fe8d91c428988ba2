using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Core.Time;
using Kesh.Engine.Tweens;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Home.Deck;

/// <content>Selecting an item and putting it into the deck.</content>
public abstract partial class DeckTabView
{
    private const float ScrollSeconds = 0.12f;

    /// <summary>Smallest scroll that removes the selection, as a share of the list's scroll range.</summary>
    private const float LeastScroll = 0.001f;

    /// <summary>Share of the list's height, from below, in which a selected item leaves room above it.</summary>
    private const float LowerShare = 0.35f;

    private bool _allowDeselectOnScroll;
    private float _lastScrollValue;
    private Tween? _scrolling;

    /// <summary>
    /// Selects an item that the player owns. For other items, it shows details. Returns whether the item is selected
    /// now.
    /// </summary>
    protected virtual async Task<bool> OnGridItemClick(ReferenceView view, IGridCell cell)
    {
        if (!IsAvailable(cell))
        {
            OnCancelClick();
            OnUnavailableGridItemClick(view, cell);
            return false;
        }

        _allowDeselectOnScroll = false;
        IsReplacing = false;
        _ = Window.SetState(Config.SelectedRole);
        SelectedCell = cell;
        UpdateSelectedItemView();
        var isInDeck = GetDeckItems().Any(item => item.Id == cell.Id);
        Window.GetButton(Config.PickRole)!.Interactable = !isInDeck;
        _ = Window.GetInnerRef(InnerRefRole.Button)!.SetState(isInDeck ? StateRole.ButtonLocked : StateRole.ButtonUnlocked);
        await ScrollTo(view);
        AllowDeselectNextFrame().Forget("#ui# Selecting");
        return SelectedCell == cell;
    }

    protected virtual void OnPickClick()
    {
        IsReplacing = SelectedCell != null;
        Window.SetState(Config.ReplacingRole);
        PlaceQuestion();
        MarkPlaces(true);
    }

    /// <summary>Places the question that appears over the list where it doesn't cover the selected item.</summary>
    private void PlaceQuestion()
    {
        var (top, bottom) = (Window.GetObject(ObjectRole.Top)!.WorldPosition.Y, Window.GetObject(ObjectRole.Bottom)!.WorldPosition.Y);
        Window.SetState(Selection.WorldPosition.Y > float.Lerp(bottom, top, LowerShare) ? StateRole.QuestionBelow : StateRole.QuestionAbove);
    }

    protected virtual void OnCancelClick()
    {
        ShowDeselected();
        SelectedCell = null;
    }

    protected abstract void UpdateSelectedItemView();

    protected abstract void OnUnavailableGridItemClick(ReferenceView view, IGridCell cell);

    /// <summary>Puts the selected item in the place of <paramref name="target"/>.</summary>
    protected abstract Task OnReplaceItem(ReferenceView view, IGridCell target);

    /// <summary>
    /// Called when an item in the deck is clicked. Returns true if the click chose the place for a new item.
    /// </summary>
    protected virtual bool OnDeckItemClick(ReferenceView view, IGridCell cell)
    {
        if (SelectedCell == null || !IsReplacing)
        {
            return false;
        }

        // Another click during the animation must not choose a second place.
        IsReplacing = false;
        Replace(view, cell).Forget("#ui# Changing the deck");
        return true;
    }

    protected virtual bool OnDeckItemPointerDown(ReferenceView view, IGridCell cell) => SelectedCell != null && IsReplacing;

    protected virtual bool OnDeckItemPointerUp(ReferenceView view, IGridCell cell) => SelectedCell != null && IsReplacing;

    protected virtual bool OnGridItemPointerDown(ReferenceView view, IGridCell cell) => IsAvailable(cell);

    protected virtual bool OnGridItemPointerUp(ReferenceView view, IGridCell cell) => IsAvailable(cell);

    /// <summary>Shows whether a click on the item in the deck puts the selected item in its place.</summary>
    protected abstract void MarkPlace(ReferenceView view, bool isOffered);

    protected void MarkPlaces(bool areOffered)
    {
        foreach (var item in Deck.Instances)
        {
            if (item.ActiveSelf && item.Get<ReferenceView>() is { } view)
            {
                MarkPlace(view, areOffered);
            }
        }
    }

    /// <summary>Shows the tab without a selection, but doesn't forget the selected item.</summary>
    protected virtual void ShowDeselected()
    {
        IsReplacing = false;
        Window.SetState(Config.DeselectedRole);
        MarkPlaces(false);
    }

    private async Task Replace(ReferenceView view, IGridCell cell)
    {
        var closed = Window.Closed;
        _isShowingReplacement = true;
        await OnReplaceItem(view, cell);
        if (!closed.IsCancellationRequested)
        {
            _isShowingReplacement = false;
            UpdateView();
        }
    }

    /// <summary>
    /// Scrolls until the item is in the visible part of the list, and moves the selection frame to it.
    /// </summary>
    private async Task ScrollTo(ReferenceView view)
    {
        _scrolling?.Kill();
        var scroll = Config.Scroll;
        var y = scroll.Node.ToLocal(view.Node.WorldPosition).Y;
        var top = scroll.Node.ToLocal(Window.GetObject(ObjectRole.Top)!.WorldPosition).Y;
        var bottom = scroll.Node.ToLocal(Window.GetObject(ObjectRole.Bottom)!.WorldPosition).Y;
        var target = MathF.Max(scroll.Offset.Y + (y > top ? top - y : y < bottom ? bottom - y : 0f), 0f);
        Follow();
        if (MathF.Abs(target - scroll.Offset.Y) > 0.5f)
        {
            _scrolling = Tween.To(() => scroll.Offset.Y, value => scroll.Offset = scroll.Offset with { Y = value }, target, ScrollSeconds)
                .SetEase(Ease.OutQuart)
                .OnUpdate(Follow);
            await _scrolling.Finished;
        }

        void Follow() => Selection.WorldPosition = view.Node.WorldPosition;
    }

    private async Task AllowDeselectNextFrame()
    {
        await Waits.WaitOneFrame();
        _allowDeselectOnScroll = true;
    }

    private void OnResized() => FollowResized().Forget("#ui# Selecting");

    /// <summary>
    /// Moves the selection frame to the item's new place after the window was resized. The item must stay selected,
    /// because the tutorial may be pointing at it.
    /// </summary>
    private async Task FollowResized()
    {
        if (SelectedCell is not { } cell)
        {
            return;
        }

        _allowDeselectOnScroll = false;
        await Waits.WaitForEndOfFrame();
        if (SelectedCell == cell && FindView(cell.Id) is { } view)
        {
            await ScrollTo(view);
            PlaceQuestion();
        }

        await AllowDeselectNextFrame();
    }

    /// <summary>Removes the selection when the player scrolls the list.</summary>
    private void OnScrollChanged()
    {
        var value = Config.Scroll.Position.Y;
        if (_allowDeselectOnScroll && SelectedCell != null && MathF.Abs(value - _lastScrollValue) > LeastScroll)
        {
            OnCancelClick();
        }

        _lastScrollValue = value;
    }
}
