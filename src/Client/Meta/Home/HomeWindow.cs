/*
 * Connects the home window to the player's data, to events and to its buttons. OnOpen clears what
 * an earlier opening left behind, subscribes, fills the panels once, rebuilds the layout and then
 * emits rewards. From then on, the subscriptions made by the Follow methods run the same update
 * methods again. They are collected in WhileOpened, whereas the clicks on video widgets have their
 * own collection, which OnClose empties.
 */
using Kesh.Client.Foundation.Login;
using Kesh.Client.Meta.Features.Mail;
using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Meta.Home.Counters;
using Kesh.Client.Meta.Home.Deck;
using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Platform.Support;
using Kesh.Client.Ui.Gestures;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Home;

/// <summary>
/// The main window between battles. This file contains the values, events and buttons that it responds to; the other
/// files fill its panels.
/// </summary>
[UiScreen(ScreenType.Home)]
public sealed partial class HomeWindow(
    UserInfo userInfo, AppContext appContext, SessionManager sessionManager, ServerTime serverTime, TutorialManager tutorialManager,
    GesturesController gestures, WrappersContainer wrappers, FightRewardStorage fightRewards, MailController mail, FeatureNotice notice,
    SupportManager support, ScreenQueueController popups, EmitterToAnchor flyOuts) : SwitchableWindow
{
    /// <summary>
    /// Looked up on first use and then kept in the property's backing field, as in the three
    /// properties below. The null-forgiving operator only silences the compiler, so a missing
    /// reference fails where it is first used.
    /// </summary>
    private ReferenceView DeckView => field ??= GetInnerRef(InnerRefRole.Deck)!;

    private ReferenceView QuestView => field ??= GetInnerRef(InnerRefRole.Quests)!;

    private MoneyWrapper TokenWrapper => field ??= wrappers.Get(CurrencyType.Token)!;

    private MoneyWrapper DoubleTokenWrapper => field ??= wrappers.Get(CurrencyType.DoubleToken)!;

    protected override void OnOpen(object? context)
    {
        base.OnOpen(context);
        _tutorialDialogShown = false;
        // UpdateTokensPanel starts a countdown only if this is null, so a value kept from an
        // earlier opening would leave the timer text standing still.
        _countdown = null;
        DeckView.SetState(StateRole.Active);
        _decks = new DeckSwitch(this, userInfo, static () => true);

        // These calls don't fill every panel: OnChange skips the present value, so a panel that is
        // followed only through it needs its own update call below.
        FollowPlayer();
        FollowPass();
        FollowEvents();
        BindButtons();

        // Puts the menu into its closed state, turns swipes on and drops a sibling subscription
        // left from an earlier opening. Mail badges, the keys counter and the double tokens have
        // no call in this list, because their plain subscriptions have already delivered the
        // present value.
        OnMenuClose();
        UpdateHint();
        UpdateAvatarView();
        UpdateWinRate();
        UpdateDecks();
        UpdatePvePanel();
        UpdateLeaguesPanel();
        // Also fills the quest button, since it ends with UpdateQuests.
        UpdateBattlePassPanel();
        UpdateTokensPanel();
        UpdateTechWorks();
        support.CheckNewTickets();
        UpdateCommunityView();
        UpdateOffers();
        EverySecond(PulseOffer);
        ExplainMoney(Refs, MoneyId.Token);
        ExplainMoney(GetInnerRef(InnerRefRole.DoubleToken)!, MoneyId.DoubleToken);

        // Rewards need their final positions before they can fly.
        Rect.RebuildLayout();
        EmitRewards();
    }

    protected override void OnClose()
    {
        base.OnClose();
        // These subscriptions aren't in WhileOpened, so they have to be ended here. The collection
        // stays usable for the next opening.
        _videoAdWidgetsSubscription.Clear();
    }

    protected override void OnTabSwitched(MainMenuTabSwitchData data)
    {
        base.OnTabSwitched(data);
        // Takes back the Active state that OnOpen gave the deck view.
        DeckView.SetState(StateRole.Reset);
    }

    // OnChange ignores the present value. Otherwise, panels that depend on several values would be filled several times
    // while the window opens.
    private void FollowPlayer() => Streams.AddRange(
        WhileOpened,
        userInfo.Nick.Subscribe(nick => SetText(TextRole.Name, PlayerText.Literal(nick))),
        OnChange(userInfo.Avatar, UpdateAvatarView),
        OnChange(userInfo.AvatarFrame, UpdateAvatarView),
        OnChange(userInfo.RatingMax, UpdateLeaguesPanel),
        OnChange(userInfo.RatingMax, UpdatePvePanel),
        userInfo.Gold.Subscribe(gold => SetAmount(TextRole.Gold, gold)),
        userInfo.Gems.Subscribe(gems => SetAmount(TextRole.Gems, gems)),
        wrappers.Get(CurrencyType.Rating)!.Value.Subscribe(rating => SetAmount(TextRole.Rating, rating)),
        OnChange(userInfo.FightsCount, UpdateWinRate),
        OnChange(userInfo.FightsCount, UpdateVideoAdWidgets),
        OnChange(userInfo.DeckIndex, UpdateDecks),
        OnChange(userInfo.DuelVideoBonus.Counter, UpdateVideoAdWidgets),
        OnChange(userInfo.AdventureVideoBonus.Counter, UpdateVideoAdWidgets),
        appContext.TopScreen.Subscribe(OnTopScreenChanged),
        mail.HasNewMail.Subscribe(_ => UpdateNotification()),
        OnChange(support.HasNewAnsweredSupportTicket, UpdateNotification),
        OnChange(appContext.IsAdAvail, UpdateVideoAdWidgets),
        OnChange(appContext.IsAdAvail, UpdateQuestNotifications));

    /// <summary>
    /// Each panel follows the values that its update method reads: the battle pass uses Value of
    /// the token wrappers, while the token storage uses OutcomeValue. If an update method starts to
    /// read another value, follow that here too, or the panel stays outdated until something else
    /// refreshes it. Double tokens and keys subscribe directly, because their handlers take the new
    /// value as an argument and need the first one as well.
    /// </summary>
    private void FollowPass() => Streams.AddRange(
        WhileOpened,
        userInfo.CollectedBattlePassRewards.Changes.Subscribe(_ => UpdateBattlePassPanel()),
        userInfo.CollectedBattlePassPremiumRewards.Changes.Subscribe(_ => UpdateBattlePassPanel()),
        OnChange(userInfo.TutorialPhaseIndex, UpdateBattlePassPanel),
        OnChange(userInfo.HasPremium, UpdateBattlePassPanel),
        OnChange(TokenWrapper.Value, UpdateBattlePassPanel),
        OnChange(DoubleTokenWrapper.Value, UpdateBattlePassPanel),
        OnChange(userInfo.BattlePassScoresCap, UpdateTokensPanel),
        OnChange(userInfo.Tokens, UpdateTokensPanel),
        OnChange(TokenWrapper.OutcomeValue, UpdateTokensPanel),
        OnChange(userInfo.MoneyRegeneration[(int)MoneyId.Token].NextAppendValue, UpdateTokensPanel),
        DoubleTokenWrapper.OutcomeValue.Subscribe(OnDoubleTokenChanged),
        wrappers.Get(CurrencyType.Keys)!.Value.Subscribe(UpdateKeysPanel));

    /// <summary>
    /// A reactive property sends its present value to a new subscriber at once, and Skip(1) drops
    /// exactly that one. The new value isn't passed on, so update has to read what it needs itself.
    /// </summary>
    private static IDisposable OnChange<T>(ReadOnlyReactiveProperty<T> value, Action update) =>
        value.Skip(1).Subscribe(_ => update());

    /// <summary>
    /// Covers changes that arrive as events instead of values. Several events may lead to the same
    /// update method, which is harmless because each run fills its panel afresh from the current
    /// data. EventPoints is the exception here: it is a value, so its present state is skipped, as
    /// OnOpen calls UpdateOffers itself.
    /// </summary>
    private void FollowEvents() => Streams.AddRange(
        WhileOpened,
        Streams.Subscribe(SyncEvent.CardsUpdated, () =>
        {
            UpdatePvePanel();
            UpdatePlate();
        }),
        Streams.Subscribe(SyncEvent.QuestsUpdated, UpdateQuests),
        Streams.Subscribe(SyncEvent.AdventureUpdated, UpdateOffers),
        Streams.Subscribe(UiEvent.OffersUpdated, UpdateOffers),
        userInfo.EventPoints.Skip(1).Subscribe(_ => UpdateOffers()),
        Streams.Subscribe(UiEvent.QuestsNotificationUpdated, UpdateQuestNotifications),
        Streams.Subscribe(SyncEvent.ChallengeUpdated, UpdateQuestNotifications),
        Streams.Subscribe(UiEvent.ShowMatchingWarning, ShowMatchingWarning),
        Streams.Subscribe(UiEvent.ScreenQueueFinished, UpdateHint),
        Streams.Subscribe<bool>(UiEvent.AppPausedChanged, isPaused =>
        {
            if (!isPaused)
            {
                // The season is found by the server time, which may have passed the end of a
                // season while the app was paused.
                UpdateBattlePassPanel();
            }
        }),
        Streams.Subscribe<ScreenOpeningInfo>(UiEvent.ScreenOpened, _ =>
        {
            // Close the menu. Otherwise, the home window would cover the new window.
            if (_watchSibling != null)
            {
                // Only for an open menu: OnMenuClose also turns swipes on and raises
                // RestoreSiblings, which shouldn't happen each time a screen opens.
                OnMenuClose();
            }
        }),
        Streams.Subscribe<CardUpgradeData>(UiEvent.UpgradeCard, _ => UpdatePlate()),
        Streams.Subscribe(SyncEvent.CollectedRatingRewardsUpdated, UpdateLeaguesPanel),
        Streams.Subscribe<DateTime>(SyncEvent.BattlePassChanged, _ => UpdateBattlePassPanel()),
        Streams.Subscribe(SyncEvent.CommunityStatusesUpdated, UpdateCommunityView),
        Streams.Subscribe(UiEvent.BaseScreenTouch, OnBaseScreenTouch));

    /// <summary>
    /// Most buttons open a screen or a tab directly. Cancel and the entries in MenuButtons go
    /// through OnMenuClose, so that swipes and the window order are restored whichever way the
    /// player leaves the menu.
    /// </summary>
    private void BindButtons()
    {
        OnClick(ButtonRole.Fight, () => StartFight(FightMode.Duel));
        OnClick(ButtonRole.TeamGo, () => StartFight(FightMode.Coop));
        OnClick(ButtonRole.Coop, TryOpenPve);
        OnClick(ButtonRole.Menu, OnMenuClick);
        OnClick(ButtonRole.Cancel, OnMenuClose);
        OnClick(ButtonRole.Deck, () => MainMenuTabs.Deck.Activate());
        OnClick(ButtonRole.Cards, () => MainMenuTabs.Deck.Activate());
        OnClick(ButtonRole.League, OnLeagueClick);
        OnClick(ButtonRole.TechWorks, () => ScreenType.TechWorks.Open());
        OnClick(ButtonRole.Info, OpenInfoBubble);
        OnClick(ButtonRole.Open, () => ScreenType.UserProfile.Open());
        OnClick(ButtonRole.BattlePass, () => ScreenType.BattlePass.Open());
        QuestView.OnClick(ButtonRole.Quests, () => ScreenType.Quests.Open());
        foreach (var (role, screen) in MenuButtons)
        {
            OnClick(role, () =>
            {
                // Close first, so that the home window has given up its place in front before the
                // new screen appears. The ScreenOpened handler then finds _watchSibling null and
                // doesn't close the menu a second time.
                OnMenuClose();
                screen.Open();
            });
        }
    }
}
