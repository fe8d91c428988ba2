/*
 * Fills the deck tab of DeckTabView with cards: it supplies the lists, draws the tiles through
 * CardView and adds its own reactions to clicks. A click on an owned card goes through
 * OnGridItemClick, which moves the selection frame there and shows the details. OnReplaceItem
 * later raises the change of the deck and flies the frame to the chosen place. OnSelectDeckCard
 * enters the same path from an event instead of a click. These steps share SelectedCell, the
 * Selection frame and the state of the window.
 */
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Meta.Features.Tutorial;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Changes;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Engine.Tweens;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Home.Deck;

/// <summary>
/// The deck's tab with cards: those in the active deck, those that the player owns, and those that they can still get.
/// </summary>
public sealed class DeckCardsTabView(
    UserInfo userInfo, TutorialManager tutorialManager, BaseTutorialController tutorial) : DeckTabView(userInfo, tutorialManager)
{
    /// <summary>Scale of the selection frame around a card in the deck.</summary>
    private const float PlateScale = 0.68f;

    public override void Init(Window window, DeckTabConfig config)
    {
        base.Init(window, config);
        window.OnClick(ButtonRole.MoreInfo, OnUpgradeClick);
        window.OnClick(ButtonRole.Upgrade, OnUpgradeClick);
        // RatingMax emits its current value on subscription. Skip(1) drops that one, so the
        // missing cards are refreshed only when the rating really changes, which can alter their
        // league hints.
        Streams.AddRange(
            window.WhileOpened,
            Streams.Subscribe<CardInfo>(UiEvent.SelectDeckCard, card => OnSelectDeckCard(card).Forget("#ui# Selecting a card")),
            Streams.Subscribe<CardUpgradeData>(UiEvent.UpgradeCard, _ => UpdateView()),
            Streams.Subscribe(SyncEvent.CardsUpdated, OnDataUpdated),
            UserInfo.RatingMax.Skip(1).Subscribe(_ => OnMissingItemsChanged()));
        window.GetInnerRef(InnerRefRole.Deck)!.SetState(StateRole.Inactive);
    }

    protected override IEnumerable<IGridCell> GetDeckItems() => UserInfo.Deck.Cards;

    protected override IEnumerable<IGridCell> GetAvailableItems() => UserInfo.GetOwnedCards();

    protected override List<IGridCell> GetUnavailableItems() => [.. UserInfo.GetMissingCards()];

    protected override void UpdateDeckItem(ReferenceView view, IGridCell cell)
    {
        view.SetState(StateRole.Small);
        view.SetState(StateRole.Deselected);
        ShowCard(view, cell);
        // The id names the place, not the card: the third tile is plate_card_2 whichever card it
        // shows. Tiles in the grid are named by card instead.
        view.Id.Value = $"plate_card_{Deck.Instances.IndexOf(view.Node)}";
    }

    protected override void UpdateAvailableGridItem(ReferenceView view, IGridCell cell)
    {
        var card = ShowCard(view, cell);
        view.SetState(StateRole.Medium);
        view.Id.Value = $"grid_card_{card.CardId}";
        // An earlier call may have left the tag, and the card may no longer qualify, so the tags
        // are cleared before the check.
        view.Tags.Clear();
        // Having exactly the cost is enough: if the upgrade needs 20 cards and 100 gold, a player
        // with 20 and 100 gets the tag. Without a rarity, or without an upgrade for this level,
        // the tag stays off.
        if (card.Card?.Rarity?.GetUpgrade(card.LevelIndex) is { } upgrade && card.Count >= upgrade.CardCost && UserInfo.Gold.Value >= upgrade.Money)
        {
            view.Tags.Add(CardRecords.Upgradable);
        }

        view.SetState(StateRole.Active);
        // New is set after Active, and ShowDetails sets Active again once the card has been
        // viewed.
        if (!UserInfo.IsMarkedAsViewed(card.CardId))
        {
            view.SetState(StateRole.New);
        }
    }

    protected override void UpdateUnavailableGridItem(ReferenceView view, IGridCell cell)
    {
        var card = ShowCard(view, cell);
        view.SetState(StateRole.Medium);
        view.Id.Value = $"grid_card_{card.CardId}";
        view.Tags.Clear();
        view.SetState(StateRole.HideLevel);

        // The tile would show the level again whenever the player's gold changes.
        view.GetInnerRef(InnerRefRole.Card)!.Node.Get<CardView>()?.SetData(null);
        // A rating that belongs to no league counts as 0. If the player has reached league 2, a
        // card from league 3 gets the hint that names league 3, while a card from league 2, or one
        // without a league, gets the general hint.
        var reached = UserInfo.Storage.FindLeagueByRating(UserInfo.RatingMax.Value)?.Ord ?? 0;
        if (card.League is { } league && reached < league.Ord)
        {
            view.SetState(StateRole.HintLeague);
            view.SetTextValues(TextRole.League, league.Ord);
        }
        else
        {
            view.SetState(StateRole.Hint);
        }
    }

    /// <summary>
    /// If no card is selected, the cast gives null, and the view receives null rather than keeping
    /// the previous card.
    /// </summary>
    protected override void UpdateSelectedItemView() =>
        Window.GetInnerRef(InnerRefRole.Card)!.Node.Get<CardView>()?.SetData(SelectedCell as CardInfo);

    protected override async Task<bool> OnGridItemClick(ReferenceView view, IGridCell cell)
    {
        // At zero scale the frame is invisible at its old place while the click is handled. The
        // animation below brings it back at the new card.
        Selection.LocalScale = default;
        // Tutorial dialogs are held back during the awaited call. The finally block lifts this
        // even if the click is refused or throws; otherwise the flag would stay false.
        tutorial.CanShowDialog = false;
        try
        {
            if (!await base.OnGridItemClick(view, cell))
            {
                return false;
            }
        }
        finally
        {
            tutorial.CanShowDialog = true;
        }

        Selection.WorldPosition = view.Node.WorldPosition;
        ShowDetails(view);
        var sequence = Tween.Sequence();
        // The frame jumps to 1.1 almost at once, dips to 0.9 and settles at its normal size.
        sequence.Append(Selection.ScaleTo(1.1f, 0.01f)).Append(Selection.ScaleTo(0.9f, 0.2f)).Append(Selection.ScaleTo(1f, 0.2f));
        return true;
    }

    /// <summary>Shows the details of a card that the player doesn't have yet.</summary>
    protected override void OnUnavailableGridItemClick(ReferenceView view, IGridCell cell) => ScreenType.CardPopup.Open(
        new CardWindowContext { CardInfo = new CardInfo(((CardInfo)cell).Card!), FullMode = true, RotateOverCards = true });

    protected override void MarkPlace(ReferenceView view, bool isOffered) =>
        view.SetState(isOffered ? StateRole.Selected : StateRole.Deselected);

    protected override async Task OnReplaceItem(ReferenceView view, IGridCell target)
    {
        // Change the deck before the animation. If the player selects another deck meanwhile, the card must still go
        // into this one.
        Streams.Raise(UiEvent.UserReplaceCard, new GridCellReplaceInfo(target, SelectedCell!));
        _ = Window.SetState(StateRole.Replacement);
        // Both are read before the first await, so the frame flies to where the place is now, even
        // if the tile moves during the animation.
        var (frame, place) = (Selection, view.Node.WorldPosition);
        await Tween.To(() => frame.WorldPosition, at => frame.WorldPosition = at, place, 0.12f).SetEase(Ease.OutQuad).SetTarget(frame).Finished;
        await frame.ScaleTo(PlateScale, 0.2f).Finished;
        // The marks go only after both awaits, so the places stay highlighted until the frame has
        // landed and shrunk. The pulse that follows isn't awaited.
        MarkPlaces(false);
        Tween.Sequence().Append(view.Node.ScaleTo(0.9f, 0.1f)).Append(view.Node.ScaleTo(1f, 0.1f));
    }

    protected override bool OnDeckItemClick(ReferenceView view, IGridCell cell)
    {
        // When the base class doesn't use the click, it opens the card's window. The result is
        // still false, so the caller sees that the base refused it.
        if (!base.OnDeckItemClick(view, cell))
        {
            OpenItemPopupWithTopPanel(cell);
            return false;
        }

        return true;
    }

    /// <summary>
    /// The press effect plays only if the base returns false, because || skips the right side
    /// otherwise. The three handlers below work the same way.
    /// </summary>
    protected override bool OnDeckItemPointerDown(ReferenceView view, IGridCell cell) =>
        base.OnDeckItemPointerDown(view, cell) || view.Node.PressLikeButton();

    protected override bool OnDeckItemPointerUp(ReferenceView view, IGridCell cell) =>
        base.OnDeckItemPointerUp(view, cell) || view.Node.ReleaseLikeButton();

    protected override bool OnGridItemPointerDown(ReferenceView view, IGridCell cell) =>
        base.OnGridItemPointerDown(view, cell) || view.Node.PressLikeButton();

    protected override bool OnGridItemPointerUp(ReferenceView view, IGridCell cell) =>
        base.OnGridItemPointerUp(view, cell) || view.Node.ReleaseLikeButton();

    /// <summary>
    /// The cells of this tab must be CardInfo, since the cast throws on another type. The card is
    /// returned so that callers needn't cast again.
    /// </summary>
    private static CardInfo ShowCard(ReferenceView view, IGridCell cell)
    {
        var card = (CardInfo)cell;
        view.GetInnerRef(InnerRefRole.Card)!.Node.Get<CardView>()?.SetData(card);
        return card;
    }

    private static void OpenItemPopupWithTopPanel(IGridCell cell) => ScreenType.CardPopupWithTopPanel.Open(
        new CardWindowContext { CardInfo = (CardInfo)cell.Clone(), FullMode = true, RotateOverCards = true });

    private void OnUpgradeClick()
    {
        if (SelectedCell is { } selected)
        {
            OpenItemPopupWithTopPanel(selected);
        }
    }

    private void ShowDetails(ReferenceView view)
    {
        Window.SetState(StateRole.Info);
        if (UserInfo.CanUpgrade(SelectedCell as CardInfo))
        {
            Window.SetState(StateRole.Upgrade);
        }

        // Only the first viewing gets here: it marks the card, takes the tile out of the New state
        // and raises CardViewed. Selecting the card again raises nothing.
        if (SelectedCell is { } selected && !UserInfo.IsMarkedAsViewed(selected.Id))
        {
            UserInfo.MarkAsViewed(selected.Id, true);
            view.SetState(StateRole.Active);
            Streams.Raise(UiEvent.CardViewed);
        }
    }

    /// <summary>
    /// Lets the player choose which card in the deck this card replaces. Called when they have clicked the button for
    /// this in the card's window.
    /// </summary>
    private async Task OnSelectDeckCard(CardInfo card)
    {
        // The checks run in this order and stop at the first failure: the card must be found, it
        // must have a tile, and the click must be accepted. Otherwise nothing is offered for
        // replacement.
        if (FindAvailable(card.CardId) is { } cell && FindView(card.CardId) is { } view && await OnGridItemClick(view, cell))
        {
            OnPickClick();
        }
    }
}
