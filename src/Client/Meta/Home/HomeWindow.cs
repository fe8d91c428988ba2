using Kesh.Client.App;
using Kesh.Client.App.Gestures;
using Kesh.Client.App.Login;
using Kesh.Client.App.Player;
using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Meta.Home.Counters;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Content.Economy;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Home;

/// <summary>
/// Where the player is between battles, and where they begin. This file says what the window listens to; its neighbours,
/// one for each panel, what it shows.
/// </summary>
[UiScreen(ScreenType.Home)]
public sealed partial class HomeWindow(
    UserInfo userInfo, AppContext appContext, SessionManager sessionManager, ServerTime serverTime, TutorialManager tutorialManager,
    GesturesController gestures, WrappersContainer wrappers, FeatureNotice notice) : SwitchableWindow
{
    private ReferenceView DeckView => field ??= GetInnerRef(InnerRefRole.Deck)!;

    private ReferenceView QuestView => field ??= GetInnerRef(InnerRefRole.Quests)!;

    private MoneyWrapper TokenWrapper => field ??= wrappers.Get(CurrencyType.Token)!;

    private MoneyWrapper DoubleTokenWrapper => field ??= wrappers.Get(CurrencyType.DoubleToken)!;

    /// <summary>For waits that end with this opening.</summary>
    private CancellationToken Closed { get; set; }

    protected override void OnOpen(object? context)
    {
        base.OnOpen(context);
        var closing = new CancellationTokenSource();
        Closed = closing.Token;
        WhileOpened.Add(Disposable.Create(closing.Cancel));
        _tutorialDialogShown = false;
        _countdown = null;
        DeckView.SetState(StateRole.Active);
        HideUnfinishedButtons();

        FollowPlayer();
        FollowPass();
        FollowEvents();
        BindButtons();

        OnMenuClose();
        UpdateHint();
        UpdateWinRate();
        UpdatePlate();
        UpdateBattlePassPanel();
        UpdateTokensPanel();
        UpdateQuests();
        UpdateTechWorks();
        ExplainMoney(Refs, MoneyId.Token);
        ExplainMoney(GetInnerRef(InnerRefRole.DoubleToken)!, MoneyId.DoubleToken);
        UpdateLeaguesPanelNextFrame().Forget("#ui# The panel of the league");
    }

    protected override void OnClose()
    {
        base.OnClose();
        _videoAdWidgetsSubscription.Clear();
    }

    protected override void OnTabSwitched(MainMenuTabSwitchData data)
    {
        base.OnTabSwitched(data);
        DeckView.SetState(StateRole.Reset);
    }

    // What a reactive value calls runs at once, too.
    private void FollowPlayer() => Streams.AddRange(
        WhileOpened,
        userInfo.Nick.Subscribe(nick => SetText(TextRole.Name, PlayerText.Literal(nick))),
        userInfo.Avatar.Subscribe(_ => UpdateAvatarView()),
        userInfo.AvatarFrame.Subscribe(_ => UpdateAvatarView()),
        userInfo.RatingMax.Subscribe(_ => UpdateLeaguesPanel()),
        userInfo.RatingMax.Subscribe(_ => UpdatePvePanel()),
        wrappers.Get(CurrencyType.Rating)!.Value.Subscribe(rating => SetAmount(TextRole.Rating, rating)),
        userInfo.FightsCount.Subscribe(_ =>
        {
            UpdateWinRate();
            UpdateVideoAdWidgets();
        }),
        userInfo.DeckIndex.Subscribe(_ => UpdateDecks()),
        userInfo.DuelVideoBonus.Counter.Subscribe(_ => UpdateVideoAdWidgets()),
        userInfo.AdventureVideoBonus.Counter.Subscribe(_ => UpdateVideoAdWidgets()),
        appContext.TopScreen.Subscribe(OnTopScreenChanged),
        appContext.IsAdAvail.Subscribe(_ =>
        {
            UpdateVideoAdWidgets();
            UpdateQuestNotifications();
        }));

    private void FollowPass() => Streams.AddRange(
        WhileOpened,
        userInfo.CollectedBattlePassRewards.Changes.Subscribe(_ => UpdateBattlePassPanel()),
        userInfo.CollectedBattlePassPremiumRewards.Changes.Subscribe(_ => UpdateBattlePassPanel()),
        userInfo.TutorialPhaseIndex.Subscribe(_ => UpdateBattlePassPanel()),
        userInfo.HasPremium.Subscribe(_ => UpdateBattlePassPanel()),
        TokenWrapper.Value.Subscribe(_ => UpdateBattlePassPanel()),
        DoubleTokenWrapper.Value.Subscribe(_ => UpdateBattlePassPanel()),
        userInfo.BattlePassScoresCap.Subscribe(_ => UpdateTokensPanel()),
        userInfo.Tokens.Subscribe(_ => UpdateTokensPanel()),
        TokenWrapper.OutcomeValue.Subscribe(_ => UpdateTokensPanel()),
        userInfo.MoneyRegeneration[(int)MoneyId.Token].NextAppendValue.Subscribe(_ => UpdateTokensPanel()),
        DoubleTokenWrapper.OutcomeValue.Subscribe(OnDoubleTokenChanged),
        wrappers.Get(CurrencyType.Keys)!.Value.Subscribe(UpdateKeysPanel));

    private void FollowEvents() => Streams.AddRange(
        WhileOpened,
        Streams.Subscribe(SyncEvent.CardsUpdated, () =>
        {
            UpdatePvePanel();
            UpdatePlate();
        }),
        Streams.Subscribe(SyncEvent.QuestsUpdated, UpdateQuests),
        Streams.Subscribe(UiEvent.QuestsNotificationUpdated, UpdateQuestNotifications),
        Streams.Subscribe(SyncEvent.ChallengeUpdated, UpdateQuestNotifications),
        Streams.Subscribe<SwipeData>(UiEvent.Swipe, OnDeckSwipe),
        Streams.Subscribe(UiEvent.ShowMatchingWarning, ShowMatchingWarning),
        Streams.Subscribe<bool>(UiEvent.AppPausedChanged, isPaused =>
        {
            if (!isPaused)
            {
                UpdateBattlePassPanel();
            }
        }),
        Streams.Subscribe<ScreenOpeningInfo>(UiEvent.ScreenOpened, opened =>
        {
            if (opened.Screen == ScreenType.PopupAlert)
            {
                OnMenuClose();
            }
        }),
        Streams.Subscribe<CardUpgradeData>(UiEvent.UpgradeCard, _ => UpdatePlate()),
        Streams.Subscribe(SyncEvent.CollectedRatingRewardsUpdated, UpdateLeaguesPanel),
        Streams.Subscribe<DateTime>(SyncEvent.BattlePassChanged, _ => UpdateBattlePassPanel()),
        Streams.Subscribe(UiEvent.BaseScreenTouch, OnBaseScreenTouch));

    private void BindButtons()
    {
        OnClick(ButtonRole.Fight, StartDuel);
        OnClick(ButtonRole.Coop, TryOpenPve);
        OnClick(ButtonRole.Menu, OnMenuClick);
        OnClick(ButtonRole.Cancel, OnMenuClose);
        OnClick(ButtonRole.Deck, () => MainMenuTabs.Deck.Activate());
        OnClick(ButtonRole.League, OnLeagueClick);
        OnClick(ButtonRole.TechWorks, () => ScreenType.TechWorks.Open());
        OnClick(ButtonRole.Info, OpenInfoBubble);
        Leads(ButtonRole.Open, ScreenType.UserProfile);
        Leads(ButtonRole.BattlePass, ScreenType.BattlePass);
        QuestView.OnClick(ButtonRole.Quests, () => notice.OpenOrTell(ScreenType.Quests, QuestView.Rect));
        foreach (var (role, screen) in MenuButtons)
        {
            OnClick(role, () =>
            {
                OnMenuClose();
                screen.Open();
            });
        }

        void Leads(ButtonRole role, ScreenType screen) =>
            OnClick(role, () => notice.OpenOrTell(screen, GetButton(role)!.Button.Node.Rect!));
    }
}
