using Kesh.Client.Foundation.Scene;
using Kesh.Client.Meta.Home;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Meta.Offers;
using Kesh.Client.Meta.Payments;
using Kesh.Client.Platform.Ads;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Tools;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using R3;

namespace Kesh.Client.Meta.Bank;

/// <summary>
/// The tab in which players buy things: one long page with sections. It opens at the requested section. Without a
/// request, it prefers a section where the player can take something, for example a free offer.
/// </summary>
// The window itself doesn't have the states below. Its code uses them for the info bubbles that it opens.
[UiScreen(ScreenType.Bank), MayLack(StateRole.ArrowTop, StateRole.ArrowRight)]
public sealed partial class BankWindow(
    UserInfo userInfo, VideoChestWidget videoChestWidget, AppContext appContext, TolvBankManager tolvBankManager, ServerTime serverTime,
    BankOfferBanner offerBanner) : SwitchableWindow, ILateUpdated
{
    private readonly CompositeDisposable _bankItemsSubscriptions = [];
    private readonly CompositeDisposable _gemsSubscriptions = [];
    private readonly CompositeDisposable _moneySubscription = [];

    // Whether to update the layout at the end of the frame. Several changes in one frame then need only one update.
    private bool _isRelayoutNeeded;
    private bool _scrollUpdateNeeded;

    /// <summary>
    /// Whether the bank is being opened for the first time since home was loaded. The gold section must then be filled.
    /// </summary>
    private bool _firstTimeRun = true;
    private BankSection _scrollToSection;

    /// <summary>
    /// Whether the player has enough keys for a chest. If this becomes true while the bank is open, the page scrolls to
    /// the chests.
    /// </summary>
    private bool _hasKeysForChest;

    /// <summary>
    /// The number of different items bought, and whether prices were known, when the gems section was last filled. If
    /// either has changed while the bank was closed, the section is filled again.
    /// </summary>
    private (int Purchases, bool HasPrices) _shownGems;

    [Authored]
    public ScrollArea? Scroll { get; set; }

    [Authored]
    public UiRect? SpecialOffers { get; set; }

    [Authored]
    public UiRect? Adventures { get; set; }

    [Authored]
    public UiRect? DailyOffers { get; set; }

    [Authored]
    public UiRect? Chests { get; set; }

    [Authored]
    public UiRect? Gems { get; set; }

    [Authored]
    public UiRect? Gold { get; set; }

    public void LateUpdate()
    {
        UpdateDailyOffersTimer();
        if (serverTime.UtcNow >= _nextSeason)
        {
            UpdateOfferBanners();
        }

        FollowShape();
        if (!_isRelayoutNeeded)
        {
            return;
        }

        _isRelayoutNeeded = false;
        Node.ForceRebuildLayout();
        if (_firstTimeRun)
        {
            (_firstTimeRun, _isRelayoutNeeded) = (false, true);
        }
        else if (_scrollUpdateNeeded)
        {
            _scrollUpdateNeeded = false;
            ScrollTo(GetTargetSection());
        }
    }

    protected override void OnOpen(object? context)
    {
        base.OnOpen(context);
        _specialOffersSection = GetInnerRef(InnerRefRole.SpecialOffers)!;
        _adventureSection = GetInnerRef(InnerRefRole.Adventures)!;
        _dailyOffersSection = GetInnerRef(InnerRefRole.DailyOffers)!;
        _dailyOffersAdEnableTime = DateTime.MinValue;
        (_scrollToSection, _sectionEnabledFlags) = (BankSection.None, BankSection.None);
        _hasKeysForChest = userInfo.HasPurchasableKeysLootbox();
        _isWide = WindowShape.IsWide(Stage.Size);
        OpenDailyOffers();
        OpenAdventures();
        Streams.AddRange(
            WhileOpened,
            Streams.Subscribe(UiEvent.OffersUpdated, UpdateOfferBanners),
            userInfo.HasPremium.Subscribe(_ => UpdateOfferBanners()),
            userInfo.Keys.Subscribe(_ => OnKeysChanged()),
            userInfo.RatingMax.Skip(1).Subscribe(_ => FillChests()),
            Streams.Subscribe(SyncEvent.PurchasedBankItemsUpdated, FillGems),
            Streams.Subscribe(SyncEvent.TolvBankProductLoaded, OnPricesLoaded));
        if (_firstTimeRun)
        {
            tolvBankManager.IsBankAvailable(_ =>
            {
                // The game may have been reloaded in the meantime, which destroys the window.
                if (!IsDestroyed)
                {
                    FillGems();
                }
            });
            Fill(ContainerRole.Gold, StateRole.Gold, GetMoneyItems(MoneyId.Gold), _moneySubscription);
        }
        else if (_shownGems != GetGemsState())
        {
            FillGems();
        }

        UpdateDailyOffers(needUpdate: false);
        SetState(StateRole.Active);
        videoChestWidget.Init(GetInnerRef(InnerRefRole.VideoChest)!);
        AdUtils.SendVideoStatIfNeeded(appContext.IsAdAvail.Value, DailyOffersPlacement, userInfo);
        _isRelayoutNeeded = _scrollUpdateNeeded = true;
        if (context is MainMenuTabsEx.BankMenuTabContext wish)
        {
            _scrollToSection = wish.Section;
            wish.OnOpen?.Invoke();
        }

        if (userInfo.NeedUpdateFortuneLootbox()
            && GetChestItems().Find(static item => item.Behaviour == MobileBankItems.BehaviourE.fortune) is { } wheel)
        {
            userInfo.UpdateLuckLootbox(wheel.Id);
        }
    }

    protected override void OnClose()
    {
        base.OnClose();
        videoChestWidget.Dispose();
    }

    protected override void OnInternalDestroy()
    {
        base.OnInternalDestroy();
        foreach (var subscriptions in new[]
                 {
                     _dailyOfferSubscriptions, _bankItemsSubscriptions, _gemsSubscriptions, _moneySubscription,
                 })
        {
            subscriptions.Dispose();
        }
    }

    private static int CountOf(Bonus bonus) => bonus.Data is Bonus.BonusMoney money ? money.Money : 0;

    private List<MobileBankItems> GetChestItems() => MobileBankItems.GetChestItemsAllowed(Storage, userInfo);

    private IEnumerable<(MobileBankItems Item, Bonus Reward)> GetMoneyItems(MoneyId money)
    {
        foreach (var (_, item) in Storage.MobileBankItems)
        {
            if (item.BonusBuy?.Elements.Find(element => element.Data.Data is Bonus.BonusMoney { MoneyType.Code: var code } && code == (int)money)
                is { } reward)
            {
                yield return (item, reward.Data);
            }
        }
    }

    private void Fill(
        ContainerRole container, StateRole kind, IEnumerable<(MobileBankItems Item, Bonus Reward)> items, CompositeDisposable subscriptions)
    {
        subscriptions.Clear();
        GetContainer(container)!.FillWithItems(items, (view, entry) => UpdateView(view, kind, entry.Item, entry.Reward, subscriptions, -1));
        _isRelayoutNeeded = true;
    }

    private (int Purchases, bool HasPrices) GetGemsState() => (userInfo.PurchasedBankItems.Count, tolvBankManager.ProductsLoaded);

    private void FillGems()
    {
        _shownGems = GetGemsState();
        var items = GetMoneyItems(MoneyId.Gems).ToList();
        var isFirstPurchaseOver = items.TrueForAll(entry => userInfo.PurchasedBankItems.Contains(entry.Item.Id));
        SetState(isFirstPurchaseOver ? StateRole.FirstPurchaseInactive : StateRole.FirstPurchaseActive);
        Fill(ContainerRole.Gems, StateRole.Gems, items, _gemsSubscriptions);
    }

    private void OnPricesLoaded()
    {
        FillGems();
        UpdateOfferBanners();
    }

    private void FillChests() => Fill(
        ContainerRole.Chests, StateRole.Lootbox,
        GetChestItems().Select(static item => (item, item.BonusBuy!.Elements.Find(static element => element.Data.DataIsLootbox)!.Data)),
        _bankItemsSubscriptions);

    private void OnKeysChanged()
    {
        FillChests();
        var hadKeys = _hasKeysForChest;
        _hasKeysForChest = userInfo.HasPurchasableKeysLootbox();
        if (_hasKeysForChest && !hadKeys)
        {
            _scrollToSection = BankSection.Chests;
            _scrollUpdateNeeded = true;
        }
    }
}
