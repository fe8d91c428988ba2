using System.Globalization;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Records;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Sounds;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Text;
using Kesh.Core.Time;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using R3;

namespace Kesh.Client.Meta.Features.LeagueLadder;

/// <summary>
/// The league ladder: all leagues with the rewards between them. It opens at the lowest reward that the player can
/// take, if there is one.
/// </summary>
[UiScreen(ScreenType.Leagues)]
public sealed partial class LeaguesWindow(UserInfo userInfo, ServerTime serverTime) : Window, IUpdated, ILateUpdated
{
    private const float GlideSeconds = 0.6f;

    /// <summary>The rows, starting with the highest.</summary>
    private List<Data> _data = [];

    private ScrollerReference _scroller = null!;
    private int _seasonLeaguesSeparatorIndex;

    /// <summary>Whether the list runs from left to right, starting with the lowest league.</summary>
    private bool _isSideways;

    /// <summary>Index of the row that was in the middle when the window changed its shape.</summary>
    private int _keptIndex;

    private Node? _lastVisibleBubble;

    /// <summary>Sound for taking a reward.</summary>
    [Authored]
    public AssetLink<SoundActionChainConfig>? BuySound { get; set; }

    /// <summary>
    /// Whether the player has scrolled past the season's row to the higher leagues. A panel at the window's edge can
    /// then replace the row.
    /// </summary>
    private bool IsSeasonPassed
    {
        get
        {
            var (list, row) = (_scroller.Scroller, PlaceOf(_seasonLeaguesSeparatorIndex));
            return _seasonLeaguesSeparatorIndex >= 0 && (_isSideways
                ? list.ScrollPosition + SeasonPanelLength > list.StartOf(row + 1)
                : list.ScrollPosition + list.ViewLength < list.StartOf(row) + SeasonPanelLength);
        }
    }

    private float SeasonPanelLength => GetInnerRef(InnerRefRole.SmallRawSeparator)!.Rect.Size[_isSideways ? 0 : 1];

    private Leagues? SeasonStart => Storage.SortedLeagues.FirstOrDefault(static league => league.IsSeasonLeague());

    /// <summary>
    /// Fills the list again when the window changes between wide and tall, because this changes the list's direction
    /// and order.
    /// </summary>
    public void Update()
    {
        if (IsOpened && WindowShape.IsWide(Stage.Size) != _isSideways)
        {
            ShowLadder(_ => _keptIndex);
        }
    }

    /// <summary>
    /// Hides the sign with the player's highest rating while the row to which it belongs isn't visible.
    /// </summary>
    public void LateUpdate()
    {
        if (_lastVisibleBubble is not { IsActive: true })
        {
            GetObject(ObjectRole.Bubble)!.ActiveSelf = false;
        }
    }

    protected override void OnOpen(object? context)
    {
        (_pickingInprogress, _lastVisibleBubble) = (false, null);
        _scroller = GetScroller(ScrollerRole.Items)!;
        _scroller.Scroller.Area.Enabled = userInfo.IsHardTutorialComplete;
        CloseOn(ButtonRole.Exit);
        ListenToCells();

        InitSeasonPanel(GetInnerRef(InnerRefRole.SmallRawSeparator)!);
        var stage = Stage;
        stage.Resized += KeepMiddle;
        WhileOpened.Add(Disposable.Create(() => stage.Resized -= KeepMiddle));
        _scroller.Scroller.Scrolled += SetSeparatorState;
        WhileOpened.Add(Disposable.Create(this, static window => window._scroller.Scroller.Scrolled -= window.SetSeparatorState));

        // This calls the handler at once, which fills the ladder.
        WhileOpened.Add(userInfo.RatingMax.Subscribe(rating =>
        {
            SetAmount(TextRole.Rating, rating);
            UpdateDataAndScroller();
        }));
        WhileOpened.Add(Streams.Subscribe(SyncEvent.CollectedRatingRewardsUpdated, OnCollectedRatingRewardsUpdated));
        WhileOpened.Add(Streams.Subscribe<Node>(UiEvent.UpdateLeagueBubblePosition, OnUpdateLeagueBubblePosition));
    }

    private static ScrollerItemRole GetRole(Data data) => data switch
    {
        CardData => ScrollerItemRole.Card,
        MoneyData => ScrollerItemRole.Money,
        LeagueData => ScrollerItemRole.League,
        LootboxData => ScrollerItemRole.Lootbox,
        EmojiData => ScrollerItemRole.Emoji,
        AvatarData => ScrollerItemRole.ProfileAvatar,
        AvatarFrameData => ScrollerItemRole.ProfileFrame,
        _ => ScrollerItemRole.Season,
    };

    private void UpdateDataAndScroller() => ShowLadder(Ladder.GetActualDataIndex);

    /// <param name="findMiddle">Returns the index of the row to show in the middle.</param>
    private void ShowLadder(Func<List<Data>, int> findMiddle)
    {
        _scroller.Clear();
        LoadData();
        _scroller.Scroller.ReloadAt(PlaceOf(findMiddle(_data)), 0.5f, 0.5f);
        SetSeparatorState();
    }

    private void KeepMiddle()
    {
        var list = _scroller.Scroller;
        if (WindowShape.IsWide(Stage.Size) != _isSideways)
        {
            _keptIndex = PlaceOf(list.IndexAt(list.ScrollPosition + (list.ViewLength / 2f)));
        }
    }

    /// <summary>Converts the index of a row into its position in the list, and vice versa.</summary>
    private int PlaceOf(int index) => _isSideways ? _data.Count - 1 - index : index;

    /// <summary>
    /// Refreshes the rows and keeps the scroll position. If the player can still take rewards but none of them is
    /// visible, scrolls to the lowest one.
    /// </summary>
    private void UpdateInPlace()
    {
        _scroller.RefreshData(LoadData);
        SetSeparatorState();
        var next = Ladder.GetActualDataIndex(_data);
        if (_data[next].Collectable && !_data.Where((row, index) => row.Collectable && IsInSight(index)).Any())
        {
            _scroller.Scroller.JumpToDataIndex(PlaceOf(next), 0.5f, 0.5f, seconds: GlideSeconds, ease: Ease.InOutSine);
        }
    }

    /// <summary>Whether the middle of the row, with its button, is visible.</summary>
    /// <remarks>
    /// The season's panel at the edge can cover the row only in tall windows. In wide windows, the panel is hidden if
    /// it would cover a reward that the player can take.
    /// </remarks>
    private bool IsInSight(int index)
    {
        var (list, row) = (_scroller.Scroller, PlaceOf(index));
        var middle = ((list.StartOf(row) + list.StartOf(row + 1)) / 2f) - list.ScrollPosition;
        return middle > 0f && middle < list.ViewLength - (IsSeasonPassed && !_isSideways ? SeasonPanelLength : 0f);
    }

    private void LoadData()
    {
        _data = Ladder.Build(Storage, userInfo.RatingMax.Value, userInfo.CollectedRatingRewards.Contains);
        _seasonLeaguesSeparatorIndex = _data.FindIndex(static row => row is SeasonLeaguesSeparatorData);
        _isSideways = WindowShape.IsWide(Stage.Size);
        foreach (var row in _isSideways ? Enumerable.Reverse(_data) : _data)
        {
            _scroller.AddItem(GetRole(row), row, OnUpdateRow);
        }
    }

    /// <summary>
    /// Refreshes the list if the taken rewards have changed. The event is also raised without a change, for example
    /// when the server confirms a reward.
    /// </summary>
    private void OnCollectedRatingRewardsUpdated()
    {
        var taken = userInfo.CollectedRatingRewards;
        if ((_pickedRow != null && taken.Contains(_pickedRow.Rating)) || _data.Exists(row =>
                row != _pickedRow && row is not (LeagueData or SeasonLeaguesSeparatorData) && row.Collected != taken.Contains(row.Rating)))
        {
            _pickedRow = null;
            UpdateInPlace();
        }
    }

    private void OnUpdateRow(ScrollerRow<Data> row)
    {
        var (data, view) = (row.Data, row.View!);
        var index = _data.IndexOf(data);
        view.Id.Value = string.Create(CultureInfo.InvariantCulture, $"league_row_{index}");
        view.Node.Name = string.Create(CultureInfo.InvariantCulture, $"{ScrollerItemRole.Card} [{index}]");
        view.Tags.Clear();
        if (index == _data.Count - 2)
        {
            view.Tags.Add("first_reward");
        }

        if (data is SeasonLeaguesSeparatorData)
        {
            InitSeasonPanel(view);
            return;
        }

        view.Node.GetInChildren<LeagueCellView>()!.SetData(data);
        _ = view.SetState(index % 2 == 0 ? StateRole.Odd : StateRole.Even);
        view.SetAmount(TextRole.Counter, data.Rating);
        if (data is LeagueData { League: var league })
        {
            ShowLeague(view, data, league, isTop: index == 0);
        }

        if (data.Locked)
        {
            _ = view.SetState(StateRole.Locked);
        }

        if (data is CardData { CardBonus: { Count: > 0 } bonus })
        {
            var card = view.GetInnerRef(InnerRefRole.Card)!;
            _ = card.SetState(StateRole.Reset);
            _ = card.SetState(StateRole.Count);
            card.SetText(TextRole.Progress, $"x{bonus.Count}");
        }

        if (data is EmojiData or AvatarData or AvatarFrameData || (data is CardData { CardBonus.CardId: { } owned } && userInfo.HasCard(owned.Id)))
        {
            _ = view.SetState(StateRole.Reset);
        }

        _ = view.SetState(data.IsReached ? StateRole.Reached : StateRole.Unreached);
        _ = view.SetState(Ladder.IsFarthest(_data, index) ? StateRole.BubbleActive : StateRole.BubbleInactive);
    }

    private static void ShowLeague(ReferenceView view, Data data, Leagues league, bool isTop)
    {
        _ = view.SetState(StateRole.Reset);
        _ = view.SetState(league.IsSeasonLeague() ? StateRole.SeasonLeague : StateRole.CommonLeague);
        if (isTop)
        {
            _ = view.SetState(StateRole.SeasonLastItem);
            if (!data.Locked)
            {
                _ = view.SetState(StateRole.SeasonLastItemFinished);
                view.SetAmount(TextRole.CurrentLeagueFinished, data.UserRating);
            }
        }
    }

    /// <summary>
    /// Fills a panel with the time left in the season and the season's chest. There are two such panels: a row of the
    /// ladder, and one at the window's edge that can replace this row.
    /// </summary>
    private void InitSeasonPanel(ReferenceView panel)
    {
        if (SeasonStart is not { } start)
        {
            return;
        }

        var rating = start.GetRatingToAchieve();
        var tip = Storage.GetPhrase("SeasonLeagueWindowTip").F(rating, rating - 1);
        panel.OnClick(ButtonRole.Info, () =>
        {
            var anchor = panel.GetObject(ObjectRole.Bubble)!.Rect!;
            new SimpleInfoBubbleContext { Text = tip, Anchor = anchor, States = MoneyInfoHelper.GetArrowStates(anchor) }.Open();
        });
        panel.OnClick(ButtonRole.Chest, static () => ScreenType.SeasonLeagueChest.Open());
        var timer = new SeasonTimer(panel, Storage);
        panel.EverySecond(() => timer.Show(Storage.SeasonSettings.GetNextSeasonStart(serverTime.UtcNow) - serverTime.UtcNow));
        start.EndSeasonLootbox?.FillView(panel.GetInnerRef(InnerRefRole.ChestItem)!, isOpened: false);
    }

    private void SetSeparatorState() =>
        SetState(IsSeasonPassed && !MustGiveWay() ? StateRole.SmallRowSeparator : StateRole.HiddenSmallRowSeparator);

    /// <summary>
    /// Whether the season's panel must be hidden because it would cover a reward that the player can take, or the
    /// highest league. This happens only in wide windows.
    /// </summary>
    private bool MustGiveWay()
    {
        var list = _scroller.Scroller;
        var highest = _data.FindIndex(static row => row is LeagueData);
        for (var i = 0; _isSideways && i < list.ShownCells.Count; i++)
        {
            var cell = list.ShownCells[i];
            var index = PlaceOf(cell.DataIndex);
            if (list.StartOf(cell.DataIndex) < list.ScrollPosition + SeasonPanelLength && (index == highest || _data[index].Collectable))
            {
                return true;
            }
        }

        return false;
    }

    private void OnUpdateLeagueBubblePosition(Node bubble)
    {
        _lastVisibleBubble = bubble;
        var sign = GetObject(ObjectRole.Bubble)!;
        sign.WorldPosition = bubble.WorldPosition;
        sign.ActiveSelf = true;
    }
}
