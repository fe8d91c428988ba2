/*
 * Turns clicks and swipes on the tab bar into changes of tab, and keeps the badges of the deck and
 * the bank up to date. A click or swipe ends in OnClickTab, which calls Activate; this opens the
 * tab's window and raises MainMenuTabActivated. OnMainMenuTabChanged answers that event, also when
 * other code activated the tab: it updates the buttons, raises MainMenuTabSwitched so that both
 * windows slide, and then stores the new tab. The badges take a separate path, in which many
 * events lead to UpdateNotification.
 */
using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Ui.Gestures;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Home.Tabs;

/// <summary>The bar with the tabs. It stays open during the whole scene and tells tabs when to slide.</summary>
public sealed class MainMenuWindow(UserInfo userInfo, AppContext appContext, ServerTime time, FeatureNotice notice) : Window
{
    /// <summary>
    /// Buttons are looked up by role, so the order here has no effect on the bar. The length does:
    /// MoveGround derives the ground's width from it, and UpdateNotification waits until there is a
    /// button for each role.
    /// </summary>
    private static readonly ButtonRole[] Roles =
        [ButtonRole.Deck, ButtonRole.Home, ButtonRole.Bank, ButtonRole.Line2, ButtonRole.Line3];

    /// <summary>Time in which the ground of the selected tab glides to another one, in seconds.</summary>
    private const float GroundSeconds = 0.2f;

    private readonly List<(ButtonRole Role, MainMenuButton Button)> _menuButtons = [];
    private readonly CompositeDisposable _disposable = [];
    private CancellationTokenSource _clickBlocker = new();
    /// <summary>
    /// Changes only in OnMainMenuTabChanged, so it follows tabs that other windows activate as
    /// well.
    /// </summary>
    private MainMenuTabs _currentTab = MainMenuTabs.Home;

    /// <summary>
    /// Element that shows how high the notice appears that a tab isn't available yet. It moves to the clicked tab.
    /// </summary>
    [Authored]
    public UiRect? MountPoint { get; set; }

    /// <summary>Time after a change of tabs during which the bar ignores clicks, in seconds.</summary>
    [Authored]
    public float TabSwitchDuration { get; set; } = 0.3f;

    protected override void OnEnable()
    {
        _menuButtons.Clear();
        foreach (var role in Roles)
        {
            var button = GetButton(role)!;
            _menuButtons.Add((role, button.Button.Node.GetInParents<MainMenuButton>()!));
            _disposable.Add(button.Subscribe(() => OnClickMenuButton(role)));
        }

        // The buttons are collected before this, because subscribing to a reactive property can
        // call UpdateNotification at once.
        Streams.AddRange(
            _disposable,
            userInfo.Gold.Subscribe(_ => UpdateNotification()),
            userInfo.EventPoints.Subscribe(_ => UpdateNotification()),
            userInfo.Keys.Subscribe(_ => UpdateNotification()),
            appContext.IsAdAvail.Subscribe(_ => UpdateNotification()),
            Streams.Subscribe<MainMenuTabs>(UiEvent.MainMenuTabActivated, OnMainMenuTabChanged),
            Streams.Subscribe(UiEvent.CardViewed, UpdateNotification),
            Streams.Subscribe<CardUpgradeData>(UiEvent.UpgradeCard, _ => UpdateNotification()),
            Streams.Subscribe<SwipeData>(UiEvent.Swipe, OnSwipe),
            Streams.Subscribe(SyncEvent.CardsUpdated, UpdateNotification),
            Streams.Subscribe(SyncEvent.DailyOffersUpdated, UpdateNotification),
            Streams.Subscribe(SyncEvent.AdventureUpdated, UpdateNotification));
        InitTab(ButtonRole.Home);
    }

    protected override void OnDisable()
    {
        _disposable.Clear();
        _clickBlocker.Cancel();
    }

    protected override void OnOpen(object? context)
    {
        SkipDeactivating = true;
        UpdateNotification();
    }

    private static ButtonRole GetButtonRole(MainMenuTabs tab) => tab switch
    {
        MainMenuTabs.Bank => ButtonRole.Bank,
        MainMenuTabs.Deck => ButtonRole.Deck,
        MainMenuTabs.Home => ButtonRole.Home,
        _ => default,
    };

    private void InitTab(ButtonRole current)
    {
        foreach (var (role, button) in _menuButtons)
        {
            if (role == current)
            {
                button.ExpandInstant();
            }
            else
            {
                button.CollapseInstant();
            }

            // The last two buttons are disabled in all cases, the bank's only if the settings
            // switch the bank off. This is decided when the bar is enabled.
            button.IsDisabled = role is ButtonRole.Line2 or ButtonRole.Line3 ||
                (role == ButtonRole.Bank && Storage.MobileBank.BankDisabledForAll);
        }
    }

    /// <summary>
    /// The role must be in Roles and OnEnable must have run. Otherwise, Find returns an empty
    /// tuple, whose button is null.
    /// </summary>
    private MainMenuButton GetMenuButton(ButtonRole role) => _menuButtons.Find(entry => entry.Role == role).Button;

    private void OnMainMenuTabChanged(MainMenuTabs tab)
    {
        // Activate raises the event even for the tab that is already open. Without this check,
        // that window would find itself as the old tab in the switch data and slide out.
        if (tab == _currentTab)
        {
            return;
        }

        var opened = GetButtonRole(tab);
        foreach (var (role, button) in _menuButtons)
        {
            if (role == opened)
            {
                button.Expand();
            }
            else
            {
                button.Collapse();
            }
        }

        MoveGround(tab);
        var old = _currentTab;
        // The enum's order gives the direction: from Bank (1) to Home (3) is a move to the right,
        // from Home to Deck (2) one to the left.
        Streams.Raise(UiEvent.MainMenuTabSwitched, new MainMenuTabSwitchData(old.GetScreenType(), tab.GetScreenType(), old < tab));
        _currentTab = tab;
        BlockClicks().Forget("#ui# Blocking the tabs");
    }

    /// <summary>Lets the ground of the selected tab's button glide to another button.</summary>
    private void MoveGround(MainMenuTabs tab)
    {
        var ground = GetObject(ObjectRole.Panel)!.Rect!;
        // With five roles, each button takes 0.2 of the bar, so the ground's left edge is at 0 for
        // Bank, 0.2 for Deck and 0.4 for Home.
        var width = 1f / Roles.Length;
        // Two tweens would pull the ground to different places. The new one starts from wherever
        // the old one left it.
        TweenRunner.Current.Kill(ground);
        Tween.To(() => ground.AnchorMin.X, Place, (tab - MainMenuTabs.Bank) * width, GroundSeconds).SetEase(Ease.OutQuad).SetTarget(ground);

        // Moves both anchors together, so that the ground keeps its width while it glides.
        void Place(float left) =>
            (ground.AnchorMin, ground.AnchorMax) = (ground.AnchorMin with { X = left }, ground.AnchorMax with { X = left + width });
    }

    private async Task BlockClicks()
    {
        // Stops the wait of an earlier change, which would otherwise lift the new block too soon.
        // With 0.3 seconds, a second change after 0.2 seconds keeps the bar blocked until 0.5.
        _clickBlocker.Cancel();
        _clickBlocker = new CancellationTokenSource();
        var stop = _clickBlocker.Token;
        var blocker = GetObject(ObjectRole.Top)!;
        blocker.ActiveSelf = true;
        await Waits.WaitSeconds(TabSwitchDuration, stop);
        blocker.ActiveSelf = false;
    }

    private void OnClickMenuButton(ButtonRole role)
    {
        if (GetMenuButton(role) is { IsDisabled: true } button)
        {
            // Only the horizontal position is taken from the button; the height stays that of the
            // mount point. Without a mount point, nothing moves and the notice uses the bar's own
            // area.
            MountPoint?.Node.WorldPosition = MountPoint.Node.WorldPosition with { X = button.Node.WorldPosition.X };
            notice.Show(MountPoint ?? Rect);
            return;
        }

        // Line2 and Line3 don't get this far, because InitTab disables them, so the default case
        // stands for the home button.
        OnClickTab(role switch
        {
            ButtonRole.Bank => MainMenuTabs.Bank,
            ButtonRole.Deck => MainMenuTabs.Deck,
            _ => MainMenuTabs.Home,
        });
    }

    private void OnClickTab(MainMenuTabs tab)
    {
        if (tab != _currentTab)
        {
            tab.Activate();
            // Raised only for clicks and swipes on the bar, unlike MainMenuTabActivated, which
            // follows each successful Activate.
            Streams.Raise(UiEvent.TabClicked, tab);
        }
    }

    private void OnSwipe(SwipeData swipe)
    {
        if (swipe.Context != SwipeContext.Global)
        {
            return;
        }

        // Moving the finger to the left brings in the tab on the right. From Home (3), that gives
        // 4, which is out of range and ignored.
        var next = (int)_currentTab + (swipe.Direction == SwipeDirection.FromRightToLeft ? 1 : -1);
        // A swipe doesn't pass the check for disabled buttons in OnClickMenuButton, so the bank is
        // tested again here.
        if (next is >= (int)MainMenuTabs.Bank and <= (int)MainMenuTabs.Home &&
            !(next == (int)MainMenuTabs.Bank && Storage.MobileBank.BankDisabledForAll))
        {
            OnClickTab((MainMenuTabs)next);
        }
    }

    private void UpdateNotification()
    {
        if (_menuButtons.Count < Roles.Length)
        {
            return;
        }

        var cards = 0;
        foreach (var card in userInfo.AvailCards)
        {
            // A card that is both new and ready for an upgrade counts once.
            if (!userInfo.IsMarkedAsViewed(card.CardId) || userInfo.CanUpgrade(card))
            {
                cards++;
            }
        }

        GetMenuButton(ButtonRole.Deck).ShowNotification(cards > 0 ? $"{cards}" : null);
        GetMenuButton(ButtonRole.Bank).ShowNotificationMark(!Storage.MobileBank.BankDisabledForAll && HasBankNews());
    }

    /// <summary>
    /// The available ad matters only for the video chest. A free offer or a purchasable lootbox is
    /// enough by itself.
    /// </summary>
    private bool HasBankNews() =>
        (appContext.IsAdAvail.Value && userInfo.GetVideoChestState(time) is StateRole.Watchable or StateRole.Reward)
        || userInfo.HasFreeOffer() || userInfo.HasPurchasableKeysLootbox();
}
