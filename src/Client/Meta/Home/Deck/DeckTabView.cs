using Kesh.Client.Foundation.Scene;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Home.Deck;

/// <summary>
/// A tab of the deck window. It shows the deck, the items that the player owns, and those that they don't have yet. To
/// put an item into the deck, the player selects it, clicks its button, and then clicks a place in the deck.
/// </summary>
/// <remarks>
/// The tab doesn't put items into the deck itself. It raises an event, and updates itself when the data has changed.
/// </remarks>
public abstract partial class DeckTabView(UserInfo userInfo, TutorialManager tutorialManager) : IDisposable
{
    private readonly Dictionary<int, ReferenceView> _cellsViews = [];
    private List<IGridCell>? _deckItems;
    private List<IGridCell>? _gridAvailableItems;
    private List<IGridCell> _gridUnavailableItems = [];
    private DeckTabConfig? _config;
    private Window? _window;
    private bool _firstOpen = true;
    private DeckSwitch _decks = null!;

    /// <summary>Whether a replacement is still being animated. The new items are shown afterwards.</summary>
    private bool _isShowingReplacement;

    protected UserInfo UserInfo => userInfo;

    protected Window Window => _window!;

    protected DeckTabConfig Config => _config!;

    protected ContainerView Deck => Window.GetContainer(Config.DeckContainerRole)!;

    protected Node Selection => Window.GetObject(Config.PanelRole)!;

    protected IGridCell? SelectedCell { get; private set; }

    /// <summary>Whether the tab is visible. Only then does it respond to swipes.</summary>
    private bool IsActive { get; set; }

    /// <summary>Whether the next click in the deck decides where the selected item goes.</summary>
    private bool IsReplacing { get; set; }

    public virtual void Init(Window window, DeckTabConfig config)
    {
        (_window, _config, _allowDeselectOnScroll, _isShowingReplacement) = (window, config, true, false);

        // Fill everything again. The window may open while it is still open, and its old items don't react any more.
        (_deckItems, _gridAvailableItems) = (null, null);
        window.OnClick(ButtonRole.Cancel, OnCancelClick);
        window.OnClick(config.DeselectRole, OnCancelClick);
        window.OnClick(config.PickRole, OnPickClick);
        config.Scroll.Scrolled += OnScrollChanged;
        window.WhileOpened.Add(Disposable.Create(() => config.Scroll.Scrolled -= OnScrollChanged));
        var stage = window.Stage;
        stage.Resized += OnResized;
        window.WhileOpened.Add(Disposable.Create(() => stage.Resized -= OnResized));
        _decks = new DeckSwitch(window, userInfo, () => IsActive);
        Streams.AddRange(
            window.WhileOpened,
            Streams.Subscribe<ScreenType>(
                UiEvent.ScreenActivated, screen => config.Scroll.IsVertical = screen != ScreenType.TutorialDialog),
            Streams.Subscribe(SyncEvent.EmojiUpdated, OnDataUpdated),
            userInfo.DeckIndex.Subscribe(_ => UpdateDecks()));
    }

    public void OnActivate()
    {
        IsActive = true;
        Window.SetState(Config.TabRole);
        UpdateDecks();
        ToggleUnavailable(_gridUnavailableItems.Count > 0);
    }

    public void OnDeactivate()
    {
        IsActive = false;
        OnCancelClick();
    }

    public virtual void Dispose()
    {
        if (_window != null)
        {
            OnCancelClick();
        }

        IsActive = false;
        GC.SuppressFinalize(this);
    }

    protected abstract IEnumerable<IGridCell> GetDeckItems();

    protected abstract IEnumerable<IGridCell> GetAvailableItems();

    /// <summary>Returns the items in the order in which they are shown.</summary>
    protected abstract List<IGridCell> GetUnavailableItems();

    protected abstract void UpdateDeckItem(ReferenceView view, IGridCell cell);

    protected abstract void UpdateAvailableGridItem(ReferenceView view, IGridCell cell);

    protected abstract void UpdateUnavailableGridItem(ReferenceView view, IGridCell cell);

    protected void OnDataUpdated()
    {
        if (!_isShowingReplacement)
        {
            UpdateView();
        }
    }

    /// <summary>Refills the grids even if the player still has the same items.</summary>
    protected void OnMissingItemsChanged()
    {
        _gridAvailableItems = null;
        OnDataUpdated();
    }

    private void UpdateDecks()
    {
        _decks.UpdateButtons();
        UpdateView();
    }

    /// <summary>
    /// Refills what has changed and hides the selection. The first time and during the tutorial, it also scrolls to the
    /// top.
    /// </summary>
    protected void UpdateView()
    {
        UpdatePlate();
        UpdateGrids();
        ShowDeselected();
        if (_firstOpen || tutorialManager.TryGetTutorialPhase(out _))
        {
            Config.Scroll.Position = Config.Scroll.Position with { Y = 1f };
        }

        _firstOpen = false;
        Config.Scroll.Content?.Node.ForceRebuildLayout();
    }

    protected ReferenceView? FindView(int id) => _cellsViews.GetValueOrDefault(id);

    protected IGridCell? FindAvailable(int id) => _gridAvailableItems?.Find(cell => cell.Id == id);

    /// <summary>Whether the player has the item. It may already be in the deck.</summary>
    protected bool IsAvailable(IGridCell cell) => !_gridUnavailableItems.Exists(missing => missing.Id == cell.Id);

    private static bool IsSame(List<IGridCell>? shown, List<IGridCell> now) =>
        shown != null && shown.SequenceEqual(now, GridCellComparer.Comparer);

    private void ToggleUnavailable(bool show)
    {
        if (!show)
        {
            Window.SetState(Config.AllItemsCollectedRole);
        }
    }

    /// <summary>Fills the deck in reverse order, starting with the last item.</summary>
    private void UpdatePlate()
    {
        var items = GetDeckItems().ToList();
        if (IsSame(_deckItems, items))
        {
            return;
        }

        _deckItems = [.. items.Select(static cell => cell.Clone())];
        Deck.FillWithItems(_deckItems.AsEnumerable().Reverse(), (view, cell) =>
        {
            UpdateDeckItem(view, cell);
            ListenTo(view, () => OnDeckItemClick(view, cell), () => OnDeckItemPointerDown(view, cell), () => OnDeckItemPointerUp(view, cell));
        });
    }

    private void UpdateGrids()
    {
        var items = GetAvailableItems().ToList();
        if (IsSame(_gridAvailableItems, items))
        {
            return;
        }

        _gridAvailableItems = [.. items.Select(static cell => cell.Clone())];
        _gridUnavailableItems = GetUnavailableItems();
        _cellsViews.Clear();
        Window.GetContainer(Config.AvailableItemsContainerRole)!.FillWithItems(_gridAvailableItems, (view, cell) =>
        {
            UpdateAvailableGridItem(view, cell);
            view.OnClick(ButtonRole.Select, () => OnGridItemClick(view, cell).Forget("#ui# Selecting"));
            _cellsViews[cell.Id] = view;
        });
        if (IsActive)
        {
            ToggleUnavailable(_gridUnavailableItems.Count > 0);
        }

        Window.GetContainer(Config.UnavailableItemsContainerRole)!.FillWithItems(_gridUnavailableItems, (view, cell) =>
        {
            UpdateUnavailableGridItem(view, cell);
            ListenTo(
                view, () => OnGridItemClick(view, cell).Forget("#ui# Selecting"),
                () => OnGridItemPointerDown(view, cell), () => OnGridItemPointerUp(view, cell));
            view.SetState(StateRole.Inactive);
            _cellsViews[cell.Id] = view;
        });
    }

    private static void ListenTo(ReferenceView view, Action click, Action down, Action up)
    {
        view.OnClick(ButtonRole.Select, click);
        if (view.GetButton(ButtonRole.Select) is { } button)
        {
            view.WhileShown.Add(button.SubscribePress(isPressed => (isPressed ? down : up)()));
        }
    }
}
