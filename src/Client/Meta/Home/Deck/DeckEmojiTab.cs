/*
 * Fills the deck tab of DeckTabView with emoji: it supplies sorted lists, draws the tiles and adds
 * its own reactions to clicks. A selected emoji has two views, its tile and an enlarged one in the
 * selection frame. ToggleSelectedItemVisibility hides the tile while the enlarged view stands in
 * for it and shows it again when the selection moves or ends. A replacement is only raised as an
 * event, without an animation.
 */
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Changes;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Content.Facts;
using Kesh.Core.Events;

namespace Kesh.Client.Meta.Home.Deck;

/// <summary>The deck's tab with emoji for battles. Emoji in the deck aren't shown again in the list below it.</summary>
public sealed class DeckEmojiTab(UserInfo userInfo, TutorialManager tutorialManager) : DeckTabView(userInfo, tutorialManager)
{
    private ReferenceView SelectedEmoji => Window.GetInnerRef(InnerRefRole.SelectedEmoji)!;

    public override void Init(Window window, DeckTabConfig config)
    {
        base.Init(window, config);
        window.SetTextValues(TextRole.Count, UserInfo.AvailableEmoji.Count, UserInfo.Storage.Emojis.Count);
        window.OnClick(ButtonRole.Info, OnInfoClick);
        window.OnClick(ButtonRole.Select, OnSelectedEmojiClick);
    }

    protected override IEnumerable<IGridCell> GetDeckItems() => UserInfo.EmojiDeck;

    protected override IEnumerable<IGridCell> GetAvailableItems()
    {
        // Sorts the list in UserInfo itself, not a copy. The filter below runs only when the
        // result is enumerated, so it goes by the emoji deck at that time.
        UserInfo.AvailableEmoji.Sort(CompareEmoji);
        return UserInfo.AvailableEmoji.Where(emoji => !UserInfo.EmojiDeck.Contains(emoji));
    }

    protected override List<IGridCell> GetUnavailableItems()
    {
        UserInfo.UnavailableEmoji.Sort(CompareEmoji);
        return [.. UserInfo.UnavailableEmoji];
    }

    protected override void UpdateDeckItem(ReferenceView view, IGridCell cell)
    {
        ShowEmoji(view, cell);
        view.Id.Value = $"plate_emoji_{Deck.Instances.IndexOf(view.Node)}";
        view.SetState(StateRole.Inactive);
        view.SetState(StateRole.Unlocked);
    }

    protected override void UpdateAvailableGridItem(ReferenceView view, IGridCell cell)
    {
        ShowEmoji(view, cell);
        view.Id.Value = $"grid_emoji_{cell.Id}";
        view.SetState(StateRole.Inactive);
        view.SetState(StateRole.Unlocked);
    }

    protected override void UpdateUnavailableGridItem(ReferenceView view, IGridCell cell)
    {
        ShowEmoji(view, cell);
        view.Id.Value = $"grid_emoji_{cell.Id}";
        view.SetState(StateRole.Locked);
    }

    /// <summary>Shows the selected emoji enlarged in the selection frame, and hides the item itself.</summary>
    protected override void UpdateSelectedItemView()
    {
        // A cell must be selected here, because ShowEmoji uses it without a check for null. The
        // frame is filled before the tile is hidden.
        ShowEmoji(SelectedEmoji, SelectedCell!);
        ToggleSelectedItemVisibility(false);
    }

    protected override async Task<bool> OnGridItemClick(ReferenceView view, IGridCell cell)
    {
        // The old tile must reappear before the base call. It is found through SelectedCell, so
        // once another emoji is selected, it could no longer be reached and would stay hidden.
        ToggleSelectedItemVisibility(true);
        if (!await base.OnGridItemClick(view, cell))
        {
            return false;
        }

        _ = Window.SetState(StateRole.Info);
        _ = SelectedEmoji.SetState(StateRole.IdleAnimation);
        return true;
    }

    protected override void OnUnavailableGridItemClick(ReferenceView view, IGridCell cell)
    {
        view.SetState(StateRole.IdleAnimation);
        // Closes a hint that may still be open from another locked emoji before the new
        // description is shown.
        ScreenType.Hint.Close();
        ScreenType.Hint.Open(((Emoji)cell).Description);
    }

    protected override bool OnDeckItemClick(ReferenceView view, IGridCell cell)
    {
        ToggleSelectedItemVisibility(true);
        if (base.OnDeckItemClick(view, cell))
        {
            return true;
        }

        // When the base class doesn't use the click, the emoji in the deck just plays its
        // animation; cards open a window in this case.
        view.SetState(StateRole.IdleAnimation);
        return false;
    }

    /// <summary>
    /// Inactive is also the state that UpdateDeckItem sets, so a redrawn place starts without a
    /// mark.
    /// </summary>
    protected override void MarkPlace(ReferenceView view, bool isOffered) =>
        view.SetState(isOffered ? StateRole.Active : StateRole.Inactive);

    protected override void ShowDeselected()
    {
        base.ShowDeselected();
        ToggleSelectedItemVisibility(true);
    }

    protected override void OnCancelClick()
    {
        base.OnCancelClick();
        ScreenType.Hint.Close();
        // Animations can be started by clicks in the deck and on locked emoji as well as on owned
        // ones, so all three containers are reset.
        ForEach(Deck, EmojiRecords.ResetAnimation);
        ForEach(Window.GetContainer(Config.AvailableItemsContainerRole)!, EmojiRecords.ResetAnimation);
        ForEach(Window.GetContainer(Config.UnavailableItemsContainerRole)!, EmojiRecords.ResetAnimation);
    }

    protected override Task OnReplaceItem(ReferenceView view, IGridCell target)
    {
        Streams.Raise(UiEvent.UserReplaceEmoji, new GridCellReplaceInfo(target, SelectedCell!));
        return Task.CompletedTask;
    }

    private static int CompareEmoji(Emoji a, Emoji b) => a.Ord.CompareTo(b.Ord);

    private static void ShowEmoji(ReferenceView view, IGridCell cell)
    {
        // The view may have been hidden while its emoji was selected, so its root is switched on
        // before it shows an emoji again.
        view.GetObject(ObjectRole.AnimationRoot)!.ActiveSelf = true;
        ((Emoji)cell).InitView(view, isAlternative: false);
    }

    private static void ForEach(ContainerView container, Action<ReferenceView> action)
    {
        foreach (var item in container.Instances)
        {
            // Skips inactive instances, and those that have no ReferenceView.
            if (item.ActiveSelf && item.Get<ReferenceView>() is { } view)
            {
                action(view);
            }
        }
    }

    private void ToggleSelectedItemVisibility(bool show)
    {
        // Does nothing if no cell is selected, its tile isn't found or the tile has no animation
        // root, so it can be called whether or not there is a selection.
        if (SelectedCell is { } selected && FindView(selected.Id)?.GetObject(ObjectRole.AnimationRoot) is { } root)
        {
            root.ActiveSelf = show;
        }
    }

    private void OnInfoClick() => new SimpleInfoBubbleContext
    {
        Text = UserInfo.Storage.GetPhrase("DeckInfoBubble"),
        States = [StateRole.ArrowBottom, StateRole.ArrowRight],
        Anchor = Window.GetObject(ObjectRole.BubbleAnchor)?.Rect,
    }.Open();

    private void OnSelectedEmojiClick()
    {
        // Hides the tile again before the enlarged emoji plays, so that the same emoji isn't
        // visible twice.
        ToggleSelectedItemVisibility(false);
        SelectedEmoji.SetState(StateRole.IdleAnimation);
    }
}
