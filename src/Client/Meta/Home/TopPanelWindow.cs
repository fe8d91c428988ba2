using Kesh.Client.Foundation.Scene;
using Kesh.Client.Meta.Home.Counters;
using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Rewards;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Home;

/// <summary>
/// The top bar with gold, gems, rating and the level of the castle. It stays active during the whole scene. While
/// rewards fly to it, it can be drawn above other windows.
/// </summary>
public sealed class TopPanelWindow : Window, IUpdated
{
    private const int PRIORITY_ORDER = 5;

    /// <summary>Drawing order of flying icons, which must be above the amounts to which they fly.</summary>
    private const int IconsOrder = 11;

    private readonly CompositeDisposable _disposable = [];
    private readonly UserInfo _userInfo;
    private readonly RewardAnchors _rewardAnchors;
    private readonly WrappersContainer _wrappers;
    private readonly TopPanelClicks _clicks;
    private CancellationTokenSource _whileEnabled = new();

    /// <summary>Number of rewards for which the bar is shown above other windows while they fly.</summary>
    private int _flights;

    private int _lastUpdatedCastleLevel;

    /// <summary>Experience that the shown level of the castle needs; 0 at the highest level.</summary>
    private int _shownCap;
    private bool _isHiding;
    private bool _isTouchOver;
    private bool _hintShown;
    private bool _isVisible = true;

    public TopPanelWindow(UserInfo userInfo, RewardAnchors rewardAnchors, WrappersContainer wrappers, TopPanelClicks clicks)
    {
        (_userInfo, _rewardAnchors, _wrappers, _clicks) = (userInfo, rewardAnchors, wrappers, clicks);
        SkipDeactivating = true;
        clicks.IsTopPanelClicksAvail.Value = true;
    }

    /// <summary>Whether the bar is in front of other windows, so that the player sees where rewards land.</summary>
    private bool IsLifted => Node.Get<Canvas>() != null;

    /// <summary>
    /// Hides the hint about the castle's experience when the player touches the screen, and makes sure that the same
    /// click doesn't show it again.
    /// </summary>
    public void Update()
    {
        if (_isTouchOver)
        {
            _isHiding = _isTouchOver = false;
        }

        switch (Stage.Pointers.Touch?.Phase)
        {
            case TouchPhase.Began:
                HideHint();
                break;
            case TouchPhase.Ended:
                _isTouchOver = true;
                break;
        }
    }

    protected override void OnEnable()
    {
        _whileEnabled = new CancellationTokenSource();
        Streams.AddRange(
            _disposable,
            OnPanelClick(ButtonRole.Gold, () => OnResourceClick(BankSection.Gold)),
            OnPanelClick(ButtonRole.Gems, () => OnResourceClick(BankSection.Gems)),
            OnPanelClick(ButtonRole.CastleExp, ShowHint),
            Follow(CurrencyType.Gold, gold => SetAmount(TextRole.Gold, gold)),
            Follow(CurrencyType.Gems, gems => SetAmount(TextRole.Gems, gems)),
            Follow(CurrencyType.Rating, rating => SetAmount(TextRole.Rating, rating)),
            Follow(CurrencyType.CastleExperience, OnCastleExpUpdated),
            _userInfo.CastleLevel.Subscribe(OnCastleLevelUpdated),
            Streams.Subscribe<bool>(UiEvent.AppPausedChanged, _ => HideHint()),
            Streams.Subscribe<bool>(UiEvent.AppFocusChanged, _ => HideHint()),
            Streams.Subscribe(UiEvent.ShowTopPanel, OnShowTopPanel),
            Streams.Subscribe<ScreenOpeningInfo>(UiEvent.ScreenOpened, opened => GiveWayTo(opened.Screen)),
            Streams.Subscribe<ScreenType>(UiEvent.ScreenClosed, _ => Place()),
            Streams.Subscribe(UiEvent.HideTopPanel, () => OnHideTopPanel().Forget("#ui# Hiding the top bar")),
            Observable.FromEvent(h => Stage.Resized += h, h => Stage.Resized -= h)
                .Subscribe(_ => PlaceAfterResizing().Forget("#ui# Following the window's size")));
        _lastUpdatedCastleLevel = _userInfo.CastleLevel.Value;
        PlaceRewardRoot();
    }

    protected override void OnDisable()
    {
        _disposable.Clear();
        _whileEnabled.Cancel();
    }

    protected override void OnOpen(object? context) => Reset();

    protected override void OnSetVisible(bool isVisible)
    {
        _isVisible = isVisible;
        if (isVisible)
        {
            Place();
        }
        else
        {
            Reset();
        }
    }

    private IDisposable OnPanelClick(ButtonRole role, Action action) => GetButton(role)!.Subscribe(() =>
    {
        if (_clicks.IsTopPanelClicksAvail.Value)
        {
            action();
        }
    });

    private IDisposable Follow(CurrencyType currency, Action<int> show) => _wrappers.Get(currency)!.Value.Subscribe(show);

    /// <summary>
    /// Takes the layer with the flying icons out of the top bar, so that the icons can be drawn above other windows.
    /// </summary>
    private void PlaceRewardRoot()
    {
        var root = GetObject(ObjectRole.RewardRoot)!;
        root.SetParent(Node.Parent, keepWorldPlace: false);
        root.Rect!.Stretch();
        var canvas = root.GetOrAdd<Canvas>();
        (canvas.HasOrder, canvas.Order) = (true, IconsOrder);
        _rewardAnchors.Root = root.Rect;
    }

    private void OnShowTopPanel()
    {
        _flights++;

        // Only what the player doesn't see yet fades in.
        if (!IsLifted && (!_isVisible || IsDarkened()))
        {
            SetState(_isVisible ? StateRole.Shadow : StateRole.Invisible);
        }

        var canvas = Node.GetOrAdd<Canvas>();
        (canvas.HasOrder, canvas.Order) = (true, PRIORITY_ORDER);
        PlaceInFront();
    }

    /// <summary>
    /// Puts the bar back below a window that opens while rewards are flying. Otherwise, the bar would cover the new
    /// window's title.
    /// </summary>
    private void GiveWayTo(ScreenType opened)
    {
        if (CanCover(opened))
        {
            Reset();
        }
    }

    /// <summary>
    /// Places the bar when all elements have their new places. <see cref="Window.AfterResizing"/> would end when a
    /// card's window closes, because that window contains the bar, too.
    /// </summary>
    private async Task PlaceAfterResizing()
    {
        await Waits.WaitForEndOfFrame(_whileEnabled.Token);
        Place();
    }

    /// <summary>
    /// Places the bar again because another window is on top now or because the game's window has a new size. Rewards
    /// that are still flying follow it.
    /// </summary>
    private void Place()
    {
        // Nothing covers the bar at home, and home's menu must be in front of it.
        if (_flights == 0 || !IsLifted || FindTop() is SwitchableWindow)
        {
            Reset();
        }
        else
        {
            PlaceInFront();
        }
    }

    /// <summary>
    /// Shows the bar in front of the top window: beside the title, or at the bottom if there is no room. If the window
    /// has no title, the bar is in its usual place.
    /// </summary>
    private void PlaceInFront()
    {
        var heading = FindTop()?.Node.GetInChildren<WindowHeading>();
        SetState(heading == null ? StateRole.Show : StateRole.TopSmall);
        if (heading != null && GetButton(ButtonRole.CastleExp)!.Button.Node.Rect!.WorldBox.Min.X < heading.Title.WorldBox.Max.X)
        {
            SetState(StateRole.BottomSmall);
        }

        Node.SetVisible(true);

        // In its other places, the bar may cover buttons of the window, such as the one for its next reward.
        Node.Get<AlphaGroup>()!.BlocksTouches = heading == null;
    }

    /// <summary>Returns the top window among those that the bar can cover.</summary>
    private static Window? FindTop() => UIController.GetOpenedScreens()?.FindLast(CanCover) is { } top ? GetWindow(top) : null;

    /// <summary>
    /// Whether the bar may cover the screen and gives way to it when it opens. Screens with a high order, such as hints
    /// and the waiting window, come and go while rewards are flying. They don't change the bar's place.
    /// </summary>
    private static bool CanCover(ScreenType screen) => UIController.GetScreenInfo(screen) is { SortingOrder: < PRIORITY_ORDER };

    /// <summary>Whether a popup's shade is in front of the bar.</summary>
    private bool IsDarkened()
    {
        var gold = GetButton(ButtonRole.Gold)!.Button.Node;
        var at = Canvas.Of(gold)!.WorldToScreen(gold.Rect!.WorldBox.Center);
        return Stage.Pointers.Top(at)?.IsUnder(Node) != true;
    }

    private async Task OnHideTopPanel()
    {
        _flights = Math.Max(0, _flights - 1);
        if (_flights == 0 && !_isVisible)
        {
            await SetState(StateRole.Hide);
        }

        // Other rewards may still be flying, or may have taken off while the bar was fading out.
        if (_flights == 0 && !IsDestroyed)
        {
            Reset();
            ShowCastle();
        }
    }

    private void Reset()
    {
        SetState(StateRole.Reset);
        Node.SetVisible(_isVisible);
        Node.Get<Canvas>()?.Destroy();
    }

    private void ShowHint()
    {
        if (!_isHiding)
        {
            SetState(StateRole.Hint);
            _hintShown = true;
        }
    }

    private void HideHint()
    {
        if (_hintShown)
        {
            SetState(StateRole.HideHint);
            _isHiding = true;
            _hintShown = false;
        }
    }

    private void OnResourceClick(BankSection section)
    {
        if (!Storage.MobileBank.BankDisabledForAll)
        {
            MainMenuTabs.Bank.Activate(new MainMenuTabsEx.BankMenuTabContext { Section = section });
        }
    }

    private void OnCastleExpUpdated(int value)
    {
        // While icons fly, keep the old level, to which they still belong.
        if (!_wrappers.Get(CurrencyType.CastleExperience)!.IsWaiting)
        {
            _shownCap = _userInfo.GetCastleLevelCapExperience();
            SetText(TextRole.Level, _userInfo.CastleLevel.Value);
        }

        SetText(TextRole.Progress, _shownCap == 0 ? Storage.GetPhrase("CardView_tmp_06") : Amount.OfGoal(value, _shownCap));
        SetProgress(SliderRole.Progress, value, _shownCap);
    }

    private void OnCastleLevelUpdated(int level)
    {
        if (level == _lastUpdatedCastleLevel)
        {
            return;
        }

        if (!_userInfo.MaxCastleLevelReached() && _lastUpdatedCastleLevel != 0)
        {
            ShowNewLevel(level, _whileEnabled.Token).Forget("#ui# A new level of the castle");
        }

        ShowCastle();
        _lastUpdatedCastleLevel = level;
    }

    private void ShowCastle()
    {
        var experience = _wrappers.Get(CurrencyType.CastleExperience)!;
        OnCastleExpUpdated(experience.IsWaiting ? experience.Value.CurrentValue : _userInfo.CastleExperience.Value);
    }

    private static async Task ShowNewLevel(int level, CancellationToken stop)
    {
        await Waits.WaitSeconds(1f, stop);
        ScreenType.NewCastleLevel.Open(new NewCastleLevelWindow.Context { NewLevel = level });
    }
}
