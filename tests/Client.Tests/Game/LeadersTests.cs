using System.Globalization;
using Kesh.Client.App.Scenes;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Meta.Features.Leaders;
using Kesh.Client.Meta.Features.Profile;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Net.Http;
using Kesh.Server;
using R3;

namespace Kesh.Client.Tests.Game;

/// <summary>Uses the leaderboard with its buttons, during a season and after its end.</summary>
public sealed class LeadersTests : GameFixture
{
    [Fact]
    public void The_leaderboard_shows_rivals_with_profiles_and_places_are_rewarded_at_the_seasons_end()
    {
        RewardAllPlaces();
        LetRivalsKeepTheirPlaces();
        RemoveSeasonChests();
        StartAtHome();
        var rating = User.Storage.SortedLeagues[^1].GetRatingToAchieve() / 12;
        RunCommands($"set_rating {rating}");
        Until(() => User.Rating.Value == rating, "the rating");
        OpenList();
        var place = Own().GetText(TextRole.CurrentPlace)!.Value;
        Assert.InRange(int.Parse(place, null), 11, 49);
        Assert.Equal($"{rating:N0}", Own().GetText(TextRole.Rating)!.Value);

        // The player opens another player's profile. When they close it, the list must still be in the same place.
        Press(ScreenType.Leaders, ButtonRole.GoToCurrentUserButton);
        var list = Window.GetWindow(ScreenType.Leaders)!.GetScroller(ScrollerRole.Items)!.Scroller;
        var position = list.ScrollPosition;
        Assert.True(position > 0);
        StepSeconds(0.5f);

        // A player's name is plain text, whatever it contains.
        Assert.False(list.ShownCells[1].Node.Get<ReferenceView>()!.GetText(TextRole.Name)!.IsRichText);
        Click(list.ShownCells[1].Node.Get<ReferenceView>()!.GetButton(ButtonRole.Select)!, ButtonRole.Select);
        var profile = WaitFor(ScreenType.UserProfile);
        Assert.NotEqual("0", profile.GetText(TextRole.WinCount)!.Value);
        Press(ScreenType.UserProfile, ButtonRole.Exit);
        WaitFor(ScreenType.Leaders);
        Assert.Equal(position, list.ScrollPosition);

        // A new portrait appears in the player's row at once.
        var portrait = Own().GetInnerRef(InnerRefRole.UserAvatar)!.GetImage(ImageRole.Avatar)!;
        var before = portrait.Sprite;
        User.Avatar.Value = User.Storage.Avatars.Values.First(avatar => avatar.Path != User.Avatar.Value!.Path);
        Assert.NotEqual(before, portrait.Sprite);
        Press(ScreenType.Leaders, ButtonRole.Exit);

        var rest = GetTimeToNextSeason();
        EndGame();
        Clock.Advance((float)rest.TotalSeconds);
        StartAtHome();
        var letter = Assert.Single(User.MailBox, static letter => letter.Place > 0);
        Assert.NotEmpty(letter.BonusList);
        OpenList();
        Press(ScreenType.Leaders, ButtonRole.Info);
        Until(() => Own().GetText(TextRole.CurrentPlace)!.Value == $"{letter.Place}", "the last season's place");
        CheckProfileOfLastSeason();
        Press(ScreenType.Leaders, ButtonRole.Exit);
        Press(ScreenType.Leaders, ButtonRole.Exit);
        WaitFor(ScreenType.Home);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The device's clock was 400 days ahead and is then corrected. Both the game and its embedded server must use the
    /// new time.
    /// </summary>
    [Fact]
    public void Countdowns_are_right_again_after_the_devices_clock_was_corrected()
    {
        Clock.Ahead = TimeSpan.FromDays(400);
        StartAtHome();
        OpenList();
        Press(ScreenType.Leaders, ButtonRole.Exit);
        WaitFor(ScreenType.Home);
        Clock.Ahead = TimeSpan.Zero;

        // The player returns from the system's settings, where they have corrected the clock.
        Stage.IsMinimized = true;
        Step();
        Stage.IsMinimized = false;
        HearAll();
        StepSeconds(1f);
        OpenList();
        StepSeconds(1.5f);
        var left = User.Storage.SeasonSettings.GetNextSeasonStart(Clock.GetUtcNow().UtcDateTime) - Clock.GetUtcNow().UtcDateTime;
        Assert.Equal(new TimeLeft(User.Storage, left).ToString(), Window.GetWindow(ScreenType.Leaders)!.GetText(TextRole.Timer)!.Value);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_message_that_arrives_late_neither_changes_the_server_time_nor_resets_the_game()
    {
        StartAtHome();
        StepSeconds(1f);
        HearAll();
        var resets = 0;
        using var watch = Streams.Subscribe<Amf>(SyncEvent.AppReset, _ => resets++);
        Streams.Raise(SyncEvent.ProcessAmfData, new Amf { ["tms"] = (double)Clock.GetUtcNow().AddMinutes(-5).ToUnixTimeSeconds() });
        StepSeconds(1f);
        HearAll();
        StepSeconds(1f);
        Assert.Equal(0, resets);
        Assert.InRange(Get<ServerTime>().UtcNow, Clock.GetUtcNow().UtcDateTime.AddSeconds(-2), DateTime.MaxValue);
    }

    [Fact]
    public void A_player_who_opens_the_profile_of_a_deleted_player_is_told_so_and_can_continue()
    {
        StartAtHome();
        OpenList();
        var window = Window.GetWindow(ScreenType.Leaders)!;
        Scene.Get<ProfileShower>().OpenProfile(new UserData { Id = 999_999 }, window);
        Until(static () => ScreenType.Hint.IsOpened(), "the word that nobody is there");
        Assert.Equal((StateRole.LoadingComplete, false), (window.LastState, ScreenType.UserProfile.IsOpened()));
    }

    [Fact]
    public void Only_the_answer_to_the_last_of_two_requests_counts()
    {
        StartAtHome();
        using var slow = new SlowAnswers();
        using var http = new HttpClient(slow);
        using var leaders = new CurrentLeaders(User, Get<SessionManager>(), new Request(http), Get<ServerTime>());
        var heard = new List<int>();
        using var watch = leaders.OnUsersReceived.Subscribe(users => heard.Add(users?.Count ?? -1));
        leaders.Request(User.Id.Value);
        leaders.Request(User.Id.Value);
        Until(() => slow.Asked.Count == 2, "the requests");
        foreach (var (at, names) in ((int, string)[])[(1, """{"uid":5,"name":"new"}"""), (0, "")])
        {
            slow.Asked[at].SetResult(new HttpResponseMessage { Content = new StringContent($$$"""{"rs":1,"data":{"list":[{{{names}}}],"place":0}}""") });
            Until(() => heard.Count > 0, "the answer");
            StepSeconds(0.5f);
        }

        Assert.Equal([1], heard);
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    private Level Scene => Stage.Root.GetInChildren<SceneLevel>()!.Level!;

    /// <summary>
    /// Opens a profile from the list of last season's leaders. The profile must show the player's rating from the list,
    /// but their highest rating from the new season, which has just begun.
    /// </summary>
    private void CheckProfileOfLastSeason()
    {
        const int Place = 8;
        var profile = Open(Place);
        var rating = FindRow(Place).GetText(TextRole.Rating)!.Value;
        var league = User.Storage.FindLeagueByRating(int.Parse(rating, NumberStyles.AllowThousands, CultureInfo.InvariantCulture));
        Assert.Equal((rating, rating), (profile.GetText(TextRole.Rating)!.Value, profile.GetText(TextRole.LastRating)!.Value));
        Assert.Equal(league!.Title, profile.GetText(TextRole.CurrentLeague)!.Value);
        Assert.NotEqual(rating, profile.GetText(TextRole.MaxRating)!.Value);
        Press(ScreenType.UserProfile, ButtonRole.Exit);

        Window Open(int row)
        {
            WaitFor(ScreenType.Leaders);
            StepSeconds(0.5f);
            Click(FindRow(row).GetButton(ButtonRole.Select)!, ButtonRole.Select);
            return WaitFor(ScreenType.UserProfile);
        }

        static ReferenceView FindRow(int row) =>
            Window.GetWindow(ScreenType.Leaders)!.GetScroller(ScrollerRole.Items)!.Scroller.ShownCells[row].Node.Get<ReferenceView>()!;
    }

    /// <summary>Lets each season reward all players on the leaderboard.</summary>
    private void RewardAllPlaces() => ChangeContent("all/seasonRewards.amf", static rewards =>
    {
        foreach (var season in rewards.Content.Values)
        {
            var places = season["ratingRewards"].ToList()[0];
            (places["placeMin"], places["placeMax"]) = (1, 1000);
            (season["ratingRewards"] = Amf.NewArray()).Add(places);
        }
    });

    /// <summary>
    /// Lets players of all leagues end a season without a chest. Otherwise, its contents could greet them at home.
    /// </summary>
    private void RemoveSeasonChests() => ChangeContent("en/leagues.amf", static leagues =>
    {
        foreach (var league in leagues.Content.Values)
        {
            league.Unset("endSeasonLootbox");
        }
    });

    /// <summary>
    /// Lets a season begin now, and the next one in 100 days. Each day moves the rivals by one place, and there are 50
    /// of them. After other seasons, the best rivals could be among the last ones, whose profiles show no seasons.
    /// </summary>
    private void LetRivalsKeepTheirPlaces() => ChangeContent("all/seasonSettings.amf", seasons =>
    {
        var (first, next) = (seasons["schedule"].ToList()[0], Amf.Decode(seasons["schedule"].ToList()[0].Encode()));
        (first["dateTime"], next["dateTime"]) = (Format(Clock.GetUtcNow()), Format(Clock.GetUtcNow().AddDays(100)));
        var schedule = seasons["schedule"] = Amf.NewArray();
        schedule.Add(first);
        schedule.Add(next);

        static string Format(DateTimeOffset time) => time.ToString("dd-MM HH:mm:ss", CultureInfo.InvariantCulture);
    });

    private static ReferenceView Own() => Window.GetWindow(ScreenType.Leaders)!.GetInnerRef(InnerRefRole.CurrentUser)!;

    private void OpenList()
    {
        Press(ScreenType.Home, ButtonRole.Menu);
        Press(ScreenType.Home, ButtonRole.Leaders);
        var list = WaitFor(ScreenType.Leaders).GetScroller(ScrollerRole.Items)!;
        Until(() => list.Data.Count >= 50, "the list");
    }

    /// <summary>Lets the test decide when each request is answered.</summary>
    private sealed class SlowAnswers : HttpMessageHandler
    {
        public List<TaskCompletionSource<HttpResponseMessage>> Asked { get; } = [];

        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
        {
            var answer = new TaskCompletionSource<HttpResponseMessage>();
            Asked.Add(answer);
            return answer.Task;
        }
    }
}
