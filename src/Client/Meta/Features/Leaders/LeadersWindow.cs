/*
 * Shows a season's leaderboard with rewards, the player's own row and a countdown to the next
 * season. The context selects one of two lists. OnOpen subscribes to that list and then requests
 * it; AddUsers receives the reply and ShowOwn the player's entry, and both fill rows through
 * FillUserView. A null reply leads to another request after a pause. When the season runs out,
 * UpdateTimer reopens the window, and OnOpen makes both lists forget their replies.
 */
using Kesh.Client.Meta.Features.Profile;
using Kesh.Client.Meta.Rewards.Chests;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content.Economy;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Features.Leaders;

/// <summary>The leaderboard of the current or the previous season.</summary>
[UiScreen(ScreenType.Leaders)]
public sealed class LeadersWindow(
    CurrentLeaders currentLeaders, PreviousLeaders previousLeaders, ProfileShower profiles, UserInfo userInfo, ServerTime serverTime) : Window
{
    /// <summary>
    /// Number of other players' rows that stay visible above the player's own row when the list jumps to it.
    /// </summary>
    private const int RowsAbove = 2;

    /// <summary>
    /// A PreviousSeason object selects the previous season; anything else, including null, selects
    /// the current one.
    /// </summary>
    private object? _context;
    private bool _isLoading;
    private DateTime _nextSeasonStart;

    private bool IsPreviousSeason => _context is PreviousSeason;

    private LeadersList Shown => IsPreviousSeason ? previousLeaders : currentLeaders;

    protected override void OnOpen(object? context)
    {
        _context = context;
        var (seasons, now) = (Storage.SeasonSettings, serverTime.UtcNow);
        // The field starts at the earliest date, so the first opening normally resets both lists
        // as well. Later openings in the same season keep the cached replies.
        if (seasons.GetNextSeasonStart(now) is var next && next > _nextSeasonStart)
        {
            _nextSeasonStart = next;
            currentLeaders.Reset();
            previousLeaders.Reset();
        }

        var current = seasons.GetCurrentSeason(now);
        var previous = seasons.GetPreviousSeason(now);
        var season = IsPreviousSeason ? previous : current;
        _ = SetState(StateRole.LoadingComplete);
        _ = SetState(StateRole.HideCurrentUserPlace);
        OnClick(ButtonRole.Exit, Exit);
        OnClick(ButtonRole.RewardsListButton, () => ScreenType.LeadersRewardsList.Open());
        OnClick(ButtonRole.Info, () => ScreenType.Leaders.Open(new PreviousSeason()));
        OnClick(ButtonRole.GoToCurrentUserButton, JumpToUser);
        GetScroller(ScrollerRole.Items)!.Clear();
        _ = SetState(IsPreviousSeason ? StateRole.PreviousSeason : StateRole.Normal);
        // Subscribe before the request, because a cached reply is raised inside Request and would
        // otherwise be missed.
        WhileOpened.Add(Shown.OnUsersReceived.Subscribe(users => AddUsers(users, season)));
        WhileOpened.Add(Shown.User.Subscribe(user => ShowOwn(user, current)));
        _isLoading = false;
        Shown.Request(userInfo.Id.Value);
        // False after a cached reply, which has already filled the list, so the loading state must
        // not cover it.
        if (Shown.InProgress)
        {
            _isLoading = true;
            _ = SetState(StateRole.Loading);
        }

        if (season != null)
        {
            SetText(TextRole.Name, season.TitleValue);
            SetImage(ImageRole.Header, season.HeaderPicture);
        }

        // The button leads to the previous season, so it is hidden when that season is already
        // shown or doesn't exist.
        _ = SetState(IsPreviousSeason || previous == null ? StateRole.HiddenInfoButton : StateRole.VisibleInfoButton);
        EverySecond(UpdateTimer);
    }

    private void UpdateTimer()
    {
        var left = _nextSeasonStart - serverTime.UtcNow;
        if (left >= TimeSpan.Zero)
        {
            SetTimeLeft(TextRole.Timer, left);
            return;
        }

        // A new season has begun, so open the window again.
        var context = _context;
        // OnOpen runs again with the same context and so keeps the choice between the current and
        // the previous season.
        UIController.GoBackToScreen(ScreenType.Home);
        ScreenType.Leaders.Open(context);
    }

    private void AddUsers(List<UserData>? users, SeasonSettings.StructSchedule? season)
    {
        // Null means that the leaderboard isn't ready or the request failed. The loading state
        // stays on while the window waits to ask again.
        if (users == null)
        {
            RequestAfterTimeout().Forget("#leaders# The next request");
            return;
        }

        if (_isLoading)
        {
            _isLoading = false;
            _ = SetState(StateRole.LoadingComplete);
        }

        if (users.Count == 0)
        {
            _ = SetState(StateRole.Empty);
        }

        var list = GetScroller(ScrollerRole.Items)!;
        list.Clear();
        users.ForEach(user => list.AddItem(ScrollerItemRole.Item, user, row =>
        {
            FillUserView(row.View!, row.Data, row.WhileVisible, season);
            row.View!.OnClick(ButtonRole.Select, () => profiles.OpenProfile(row.Data, this));
        }));
        list.ReloadData();
        // The separate row for the player belongs to the current season's list and makes no sense
        // beside an empty one.
        if (!IsPreviousSeason && users.Count > 0)
        {
            _ = SetState(StateRole.ShowCurrentUserPlace);
        }
    }

    private async Task RequestAfterTimeout()
    {
        // The wait gets the window's cancellation token, so closing the window can end it before
        // the next request.
        await Waits.WaitSeconds(Storage.SeasonSettings.RequestTimeout, Closed);
        Shown.Request(userInfo.Id.Value);
    }

    private void ShowOwn(UserData? user, SeasonSettings.StructSchedule? season)
    {
        // The entry is null until a reply has been read and after a reset; the row is then not
        // filled.
        var view = GetInnerRef(InnerRefRole.CurrentUser)!;
        view.EndShown();
        if (user != null)
        {
            FillUserView(view, user, view.WhileShown, season);
        }
    }

    private void Exit()
    {
        if (IsPreviousSeason)
        {
            // Opening without a context switches from the previous season back to the current one.
            ScreenType.Leaders.Open();
        }
        else
        {
            ScreenType.Leaders.Close();
        }
    }

    private void JumpToUser()
    {
        // The index is -1 while the player's place in the list is unknown, and the list then
        // doesn't move.
        if (currentLeaders.UserIndex >= 0)
        {
            // Places start at 1 and rows at 0, hence the extra 1. Place 10 jumps to row 7, which
            // holds place 8, so places 8 and 9 stay above the player. Place 2 would give -1, which
            // becomes 0.
            GetScroller(ScrollerRole.Items)!.Scroller.JumpToDataIndex(Math.Max(0, currentLeaders.UserIndex - RowsAbove - 1));
        }
    }

    private void FillUserView(ReferenceView view, UserData data, CompositeDisposable whileShown, SeasonSettings.StructSchedule? season)
    {
        view.SetAmount(TextRole.Rating, data.Rating);
        _ = view.SetState(data.Id == userInfo.Id.Value ? StateRole.Current : StateRole.Normal);
        whileShown.Add(data.Nick.Subscribe(nick => view.SetText(TextRole.Name, nick)));
        // Place 0 means that the player isn't on the leaderboard, so no number is shown.
        view.SetText(TextRole.CurrentPlace, data.Place == 0 ? "" : $"{data.Place}");
        if (PlaceToStateRoleConverter.Convert(data.Place) is var medal and not StateRole.Normal)
        {
            _ = view.SetState(medal);
        }

        // Both ends of the range count: a reward for places 4 to 10 goes to place 4 as well as
        // place 10.
        var reward = season?.Rewards?.RatingRewards.Find(places => places.PlaceMin <= data.Place && data.Place <= places.PlaceMax);
        if (reward != null)
        {
            reward.FillView(view.GetInnerRef(InnerRefRole.ChestItem)!);
            view.OnClick(ButtonRole.Chest, () => OpenChest(reward));
        }

        _ = view.SetState(reward != null ? StateRole.ShowChestItem : StateRole.HideChestItem);
        // Players can open their profile from their row and change their picture there. The row must then show the new
        // one.
        whileShown.Add(data.Avatar.CombineLatest(data.AvatarFrame, static (avatar, frame) => (avatar, frame)).Subscribe(looks =>
        {
            // Wait until both the picture and the frame are known, since the view is filled with
            // the two together.
            if (looks is { avatar: { } avatar, frame: { } frame })
            {
                view.FillUserAvatarView(avatar.Path, frame.Path);
            }
        }));
    }

    private static void OpenChest(SeasonRewards.RatingTable places) => ScreenType.Lootbox.Open(new LootboxWindowContext
    {
        ForceOkButton = true, RatingTable = places, IsShort = true, HiddenInfoButton = true, TitlePhrase = "LeadersRewardsTitle",
    });
}
