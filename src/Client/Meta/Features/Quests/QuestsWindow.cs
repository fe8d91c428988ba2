/*
 * Shows quests and challenges in three tabs, with a timer and a notification badge for each tab.
 * Events, tab switches and changes of premium or ad state only set flags; Refresh, which Update
 * calls, then does the work, and leaves a flag set while a row of that list is still disappearing.
 * Rows are filled by QuestWidget objects that FillRows creates on demand and keeps for reuse. When
 * the window closes or is destroyed, EndRows completes the rewards still being shown, because
 * QuestController holds back updates until they are reported.
 */
using Kesh.Client.Records;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Tools;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Tree;
using R3;
using static Kesh.Client.User.Quests.QuestInfo;

namespace Kesh.Client.Meta.Features.Quests;

/// <summary>The daily quests, the season's quests and the challenge.</summary>
// The states below belong to the info bubble that this window opens, not to the window itself.
[UiScreen(ScreenType.Quests), MayLack(StateRole.ArrowTop, StateRole.ArrowLeft)]
public sealed partial class QuestsWindow(
    UserInfo userInfo, AppContext appContext, ServerTime serverTime, Func<QuestWidget> createWidget) : Window, IUpdated
{
    /// <summary>
    /// Widget i fills row i. The list only grows, so after a refresh from five quests to three, the
    /// last two widgets are idle.
    /// </summary>
    private readonly List<QuestWidget> _widgets = [];

    /// <summary>The selected tab, and the one that the player has just left.</summary>
    private State _state, _prevState;

    /// <summary>
    /// Kept here so that the timer needn't ask for them each second. They are read again with every
    /// update of the quest list.
    /// </summary>
    private DateTime _dailyUpdateTime, _seasonUpdateTime;

    // Whether to update the quests, the challenge and the notifications in the next refresh. Several changes then need
    // only one update.
    private bool _needUpdateQuests, _needUpdateChallenges, _needUpdateNotifications;

    private enum State { None, Daily, Season, Challenge }

    /// <summary>
    /// Also gives Season on the challenge tab, but the quest list isn't updated while that tab is
    /// selected.
    /// </summary>
    private QuestTypeE QuestType => _state == State.Daily ? QuestTypeE.Daily : QuestTypeE.Season;

    public void Update() => Refresh();

    protected override void OnOpen(object? context)
    {
        (_needUpdateQuests, _needUpdateChallenges, _state) = (false, false, State.None);
        OpenChallenge();
        // Works only because _state was reset to None above; a switch to the tab that is already
        // selected does nothing.
        SwitchToTab(State.Daily);
        CloseOn(ButtonRole.Exit, ButtonRole.Overlay);
        OnClick(ButtonRole.Info, OnInfo);
        OnClick(ButtonRole.Daily, () => SwitchToTab(State.Daily));
        OnClick(ButtonRole.Seasonal, () => SwitchToTab(State.Season));
        OnClick(ButtonRole.Challenge, () => SwitchToTab(State.Challenge));
        OnClick(ButtonRole.PrevStage, OnGoToCurrentChallengeStageClicked);
        Streams.AddRange(
            WhileOpened,
            userInfo.HasPremium.Subscribe(_ => _needUpdateQuests = true),
            appContext.IsAdAvail.Subscribe(_ => OnQuestsUpdated()),
            Streams.Subscribe(SyncEvent.QuestsUpdated, OnQuestsUpdated),
            Streams.Subscribe(SyncEvent.ChallengeUpdated, OnChallengeUpdated));
        // The times must be known before the timer first uses them.
        UpdateResetTime();
        EverySecond(OnUpdateTime);
        // Fills the window right away, so that it doesn't show the rows of its last opening until
        // the next Update.
        Refresh();
    }

    protected override void OnClose()
    {
        // Closing counts as leaving the selected tab, so this must come before _state is cleared.
        MarkAsViewed(_state);
        _state = State.None;
        // Runs the actions of rows that are still disappearing. Without this, QuestController
        // would go on waiting for their rewards to be shown.
        EndRows();
        ScreenType.InfoBubble.Close();
    }

    /// <summary>
    /// Covers a window that is destroyed without being closed. After a normal close it does nothing
    /// more, because each widget's action has already been cleared.
    /// </summary>
    protected override void OnInternalDestroy() => EndRows();

    private void OnQuestsUpdated() => _needUpdateQuests = _needUpdateNotifications = true;

    /// <summary>
    /// Records the tab that was left, so that the next Refresh can mark its quests as viewed, and
    /// leaves the filling of the list to Refresh as well.
    /// </summary>
    private void SwitchToTab(State state)
    {
        if (state == _state)
        {
            return;
        }

        (_prevState, _state) = (_state, state);
        _needUpdateNotifications = true;
        foreach (var (tab, role) in (ReadOnlySpan<(State, InnerRefRole)>)
                 [(State.Daily, InnerRefRole.Daily), (State.Season, InnerRefRole.Seasonal), (State.Challenge, InnerRefRole.Challenge)])
        {
            GetInnerRef(role)!.SetState(tab == state ? StateRole.Active : StateRole.Inactive);
        }

        // The challenge tab jumps to the current stage when it is selected; only later changes
        // scroll there smoothly.
        if (state == State.Challenge)
        {
            (_needUpdateChallenges, _doChallengeStageTween) = (true, false);
        }
        else
        {
            _needUpdateQuests = true;
        }

        GetObject(ObjectRole.Buttons)!.Rect!.RebuildLayout();
    }

    /// <summary>
    /// Updates the parts of the window whose data has changed. A list isn't updated while one of its rows is still
    /// disappearing.
    /// </summary>
    private void Refresh()
    {
        if (!IsOpened)
        {
            return;
        }

        if (_needUpdateNotifications)
        {
            _needUpdateNotifications = false;
            // Must come before the badges are updated, so that quests the player has just seen no
            // longer count as new. _prevState is then cleared, so this happens once for each
            // switch.
            MarkAsViewed(_prevState);
            _prevState = State.None;
            UpdateNotifications();
        }

        // If a row is still disappearing, the flag stays set and a later call tries again. The
        // same holds for the challenge below.
        if (_needUpdateQuests && _state is State.Daily or State.Season && !IsLeaving(_widgets))
        {
            _needUpdateQuests = false;
            UpdateQuestsList();
            UpdateResetTime();
            // Shows the time for the selected tab at once, and not only at the next tick of the
            // timer.
            OnUpdateTime();
        }

        if (_needUpdateChallenges && _state == State.Challenge && !IsLeaving(_widgetsChallenge))
        {
            _needUpdateChallenges = false;
            GoToCurrentChallengeStage();
        }
    }

    private static bool IsLeaving(List<QuestWidget> widgets)
    {
        foreach (var widget in widgets)
        {
            if (widget.IsLeaving)
            {
                return true;
            }
        }

        return false;
    }

    private void EndRows()
    {
        // Both lists are ended whatever tab is selected, since a row may have been disappearing
        // when the player switched.
        _widgets.ForEach(static widget => widget.Dispose());
        _widgetsChallenge.ForEach(static widget => widget.Dispose());
    }

    /// <summary>Marks the quests of a tab as seen after the player has left it.</summary>
    private void MarkAsViewed(State left)
    {
        if (left == State.Challenge)
        {
            userInfo.ChallengeCollectionData.MarkCurrentTaskAsViewed();
        }

        if (left is not (State.Daily or State.Season))
        {
            return;
        }

        // Only quests not yet viewed are collected, so leaving a tab without news raises no event.
        var news = userInfo.GetQuests(left == State.Daily ? QuestTypeE.Daily : QuestTypeE.Season).FindAll(static quest => !quest.IsViewed);
        if (news.Count > 0)
        {
            news.ForEach(static quest => quest.IsViewed = true);
            userInfo.RemarkQuestsAsViewed();
            Streams.Raise(UiEvent.QuestsNotificationUpdated);
        }
    }

    private void UpdateQuestsList()
    {
        var quests = userInfo.GetQuests(QuestType);
        // An empty list has its own state for each tab.
        SetState(quests.Count > 0 ? StateRole.Normal : _state == State.Daily ? StateRole.DailyCompleted : StateRole.SeasonalCompleted);
        FillRows(ContainerRole.Items, _widgets, quests, (widget, quest, view) => widget.Init(quest, view, Storage));
    }

    private void FillRows<T>(ContainerRole role, List<QuestWidget> widgets, List<T> items, Action<QuestWidget, T, ReferenceView> init)
    {
        // Ends all widgets, including those beyond the new number of items, which Init wouldn't
        // reach.
        widgets.ForEach(static widget => widget.Dispose());
        while (widgets.Count < items.Count)
        {
            widgets.Add(createWidget());
        }

        var list = GetContainer(role)!;
        // Pairs each item with its index, so that a row and its widget stay at the same position.
        Glide.Rearrange(list.Rect!, () => list.FillWithItems(items.Index(), (view, item) => init(widgets[item.Index], item.Item, view)));
        RegisterElements();
    }

    private void UpdateResetTime() => (_dailyUpdateTime, _seasonUpdateTime) =
        (userInfo.GetQuestsUpdateTime(QuestTypeE.Daily), userInfo.GetQuestsUpdateTime(QuestTypeE.Season));

    private void OnUpdateTime()
    {
        // The challenge tab uses the season's time here. Once the time has passed, the difference
        // is negative, and the timer stays at zero until new times are read.
        var left = (_state == State.Daily ? _dailyUpdateTime : _seasonUpdateTime) - serverTime.UtcNow;
        SetText(TextRole.Timer, new NextQuests(Storage.GetPhrase("Quests_tmp_02"), new TimeLeft(Storage, left > TimeSpan.Zero ? left : TimeSpan.Zero)));
    }

    private void UpdateNotifications()
    {
        ConfigureQuests(InnerRefRole.Daily, QuestTypeE.Daily);
        ConfigureQuests(InnerRefRole.Seasonal, QuestTypeE.Season);
        var challenges = userInfo.ChallengeCollectionData;
        // Challenges have no video tasks to announce, so their badge depends on the two counts
        // alone.
        ConfigureNotification(InnerRefRole.Challenge, hasAd: false, challenges.GetNewTasksNum(), challenges.GetCompletedTasksNum());

        void ConfigureQuests(InnerRefRole tab, QuestTypeE type) => ConfigureNotification(
            tab, userInfo.HasAdQuestAvailable(type), userInfo.NewQuestsNumber(type), userInfo.CompleteQuestsNumber(type));
    }

    private void ConfigureNotification(InnerRefRole tab, bool hasAd, int newCount, int completeCount)
    {
        // Each tab has its own badge, which is hidden when there is neither a video quest nor
        // anything new or complete.
        var view = GetInnerRef(tab)!.GetInnerRef(InnerRefRole.Notification)!;
        if (!hasAd && completeCount + newCount == 0)
        {
            view.SetState(StateRole.HideNotificationBadge);
            return;
        }

        view.SetState(StateRole.ShowNotificationBadge);
        // A video quest comes first, then complete quests, then new ones. Two complete and three
        // new give a green badge with 2; none complete and three new give an orange one with 3.
        // With a video quest, the badge is pink and has a mark in place of the number.
        view.SetState(hasAd ? StateRole.NotificationPink : completeCount > 0 ? StateRole.NotificationGreen : StateRole.NotificationOrange);
        view.SetState(hasAd ? StateRole.NotificationMark : StateRole.NotificationText);
        view.SetText(TextRole.Notification, completeCount > 0 ? completeCount : newCount);
    }

    /// <summary>
    /// The text depends on the tab that is selected at the click.
    /// </summary>
    private void OnInfo() => new SimpleInfoBubbleContext
    {
        Text = Storage.GetPhrase(_state == State.Daily ? "Quests_tmp_08" : _state == State.Season ? "Quests_tmp_09" : "Quests_challenge_info"),
        Anchor = GetObject(ObjectRole.BubbleAnchor)!.Rect,
        States = [StateRole.ArrowTop, StateRole.ArrowLeft],
    }.Open();

    /// <summary>
    /// The phrase with the time until new quests arrive. It is formatted every second without allocating memory.
    /// </summary>
    private readonly record struct NextQuests(string Phrase, TimeLeft Left) : ISpanFormattable
    {
        private const string Place = "{0}";

        public override string ToString() => Phrase.Replace(Place, Left.ToString(), StringComparison.Ordinal);

        string IFormattable.ToString(string? format, IFormatProvider? provider) => ToString();

        /// <summary>
        /// Writes the phrase up to the placeholder, then the time, then the rest. With "New in
        /// {0}!" and a time of 5 characters, place is 7 and the length is 11 - 3 + 5 = 13.
        /// </summary>
        public bool TryFormat(Span<char> text, out int length, ReadOnlySpan<char> format, IFormatProvider? provider)
        {
            // Stays 0 if the buffer is too small, in which case false tells the caller to try
            // again with a larger one.
            length = 0;
            var place = Math.Max(Phrase.IndexOf(Place, StringComparison.Ordinal), 0);
            // The order matters: each slice of the buffer is taken only after the part before it
            // has fitted, so it can't start beyond the end.
            if (!Phrase.AsSpan(0, place).TryCopyTo(text) || !Left.TryFormat(text[place..], out var written, default, null)
                || !Phrase.AsSpan(place + Place.Length).TryCopyTo(text[(place + written)..]))
            {
                return false;
            }

            length = Phrase.Length - Place.Length + written;
            return true;
        }
    }
}
