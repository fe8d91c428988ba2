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
    private Canvas? _lifted;

    /// <summary>
    /// The heading of the window that the bar is in front of; null if it has none. The bar must not cover it.
    /// </summary>
    private WindowHeading? _heading;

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
            Streams.Subscribe<ScreenType>(UiEvent.ScreenClosed, _ => LeaveClosedWindow()),
            Streams.Subscribe(UiEvent.HideTopPanel, () => OnHideTopPanel().Forget("#ui# Hiding the top bar")));
        _lastUpdatedCastleLevel = _userInfo.CastleLevel.Value;
        PlaceRewardRoot();
    }

    protected override void OnDisable()
    {
        _disposable.Clear();
        _whileEnabled.Cancel();
    }

    protected override void OnOpen(object? context)
    {
        Reset();
        AfterResizing(() =>
        {
            if (_lifted != null && _heading is { IsDestroyed: false })
            {
                PlaceInFront();
            }
        });
    }

    protected override void OnSetVisible(bool isVisible)
    {
        _isVisible = isVisible;
        if (isVisible && _lifted != null && _heading == null)
        {
            // The window with the rewards has closed, but they are still flying.
            MoveToTopWindow();
        }
        else if (isVisible)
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
        if (_lifted != null && _flights > 1)
        {
            return;
        }

        // Only what the player doesn't see yet fades in.
        if (_lifted == null && !_isVisible)
        {
            SetState(StateRole.Invisible);
        }
        else if (_lifted == null && IsDarkened())
        {
            SetState(StateRole.Shadow);
        }

        Node.SetVisible(true);

        _heading = FindHeading();
        PlaceInFront();

        // The bar may cover buttons of the other window, such as the one for its next reward.
        Node.GetOrAdd<AlphaGroup>().BlocksTouches = _heading == null;
        _lifted ??= Node.GetOrAdd<Canvas>();
        (_lifted.HasOrder, _lifted.Order) = (true, PRIORITY_ORDER);
    }

    /// <summary>Places the bar beside the title of the window below it, or at the bottom if there is no room.</summary>
    private void PlaceInFront()
    {
        SetState(_heading == null ? StateRole.Show : StateRole.TopSmall);
        if (_heading != null && GetButton(ButtonRole.CastleExp)!.Button.Node.Rect!.WorldBox.Min.X < _heading.Title.WorldBox.Max.X)
        {
            SetState(StateRole.BottomSmall);
        }
    }

    /// <summary>Returns the heading of the top window, which the bar may cover; null if it has none.</summary>
    private static WindowHeading? FindHeading()
    {
        // Ignore the waiting window, because it closes while the rewards are flying.
        var top = UIController.GetOpenedScreens()?.LastOrDefault(static screen => screen != ScreenType.Waiting);
        return top is { } screen ? GetWindow(screen)?.Node.GetInChildren<WindowHeading>() : null;
    }

    /// <summary>
    /// Puts the bar back below a window that opens while rewards are flying. Otherwise, the bar would cover the new
    /// window's title.
    /// </summary>
    private void GiveWayTo(ScreenType opened)
    {
        if (_lifted != null && UIController.GetScreenInfo(opened) is { SortingOrder: < PRIORITY_ORDER })
        {
            Reset();
        }
    }

    private void LeaveClosedWindow()
    {
        if (_lifted != null && _heading is { Node.IsActive: false })
        {
            MoveToTopWindow();
        }
    }

    /// <summary>
    /// Places the bar again because another window is on top now. Rewards that are still flying follow it.
    /// </summary>
    private void MoveToTopWindow()
    {
        _heading = FindHeading();
        if (_heading == null)
        {
            Reset();
            return;
        }

        PlaceInFront();
        Node.GetOrAdd<AlphaGroup>().BlocksTouches = false;
    }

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
        _lifted?.Destroy();
        _lifted = null;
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
