/*
 * Runs the game against a test server that is in maintenance, demands a newer client or has data
 * from a newer version, and checks which screen the player gets and how they get past it. The
 * tests steer both sides through fields: ChangeServer and ChangeGame copy them into the options,
 * so a field must be set before the side that reads it starts. Restart keeps that order for the
 * server. Time comes from the fixture's Clock, which the tests move forward to reach the start or
 * end of a maintenance.
 */
using Kesh.Client.Battle.Match;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.App;
using Kesh.Core.Events;
using Kesh.Net.Connection;
using Kesh.Server;
using Microsoft.Data.Sqlite;

namespace Kesh.Client.Tests.Game;

/// <summary>Tests what a player sees when the server doesn't let the game in, for example during maintenance.</summary>
public sealed class GateTests : GameFixture
{
    private readonly List<Uri> _pages = [];
    private (DateTimeOffset, DateTimeOffset)? _maintenance;
    private int _minVersion;
    private bool _isUnwatched;
    private bool _startsServer;

    [Fact]
    public void Players_are_kept_out_during_maintenance_and_let_in_afterwards()
    {
        // The maintenance began an hour ago and ends in 20 seconds, so the game starts in the
        // middle of it, and advancing the clock by 20 reaches its end.
        Restart(() => _maintenance = (Clock.GetUtcNow().AddHours(-1), Clock.GetUtcNow().AddSeconds(20)));
        StartGame();
        WaitFor(ScreenType.TechWorks);
        Press(ScreenType.TechWorks, ButtonRole.Overlay);
        Assert.True(ScreenType.TechWorks.IsOpened());
        Clock.Advance(20);
        WaitFor(ScreenType.Home);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Players_who_start_the_game_in_the_first_second_of_the_maintenance_are_also_let_in_afterwards()
    {
        // The start is the current time itself, which tests the boundary where nothing of the
        // maintenance has passed yet.
        Restart(() => _maintenance = (Clock.GetUtcNow(), Clock.GetUtcNow().AddSeconds(60)));
        StartGame();
        StepSeconds(10f);
        WaitFor(ScreenType.TechWorks);
        Clock.Advance(60);
        WaitFor(ScreenType.Home);
        Assert.Empty(Errors);
    }

    /// <param name="start">Start of the maintenance, in hours from now.</param>
    [Theory]
    [InlineData(-1)]
    [InlineData(1)]
    public void A_maintenance_notice_leads_to_the_community_and_to_another_game(int start)
    {
        Restart(() => _maintenance = (Clock.GetUtcNow().AddHours(start), Clock.GetUtcNow().AddHours(2)));
        StartGame();
        Press(ScreenType.TechWorks, ButtonRole.Social);
        Press(ScreenType.TechWorks, ButtonRole.External);
        Assert.Equal(["/meet/yard", "/next"], _pages.Select(static page => page.AbsolutePath));
        Assert.Empty(Errors);
    }

    [Fact]
    public void Maintenance_is_announced_once_and_begins_on_time()
    {
        Restart(() => _maintenance = (Clock.GetUtcNow().AddMinutes(30), Clock.GetUtcNow().AddMinutes(40)));
        StartGame();
        var notice = WaitFor(ScreenType.TechWorks);
        // The start was set 30 minutes ahead, and some time has passed since, so 29 whole minutes
        // remain.
        Assert.Contains(" 29m ", notice.GetText(TextRole.Description)!.Value);
        Press(ScreenType.TechWorks, ButtonRole.Continue);
        WaitFor(ScreenType.Home);
        Pass(TimeSpan.FromMinutes(30));
        WaitFor(ScreenType.TechWorks);
        Assert.False(ScreenType.Home.IsOpened());
    }

    [Fact]
    public void Maintenance_can_be_announced_moved_and_cancelled_while_the_player_is_disconnected()
    {
        StartAtHome();
        Assert.Null(FindCountdown());
        Restart(() => _maintenance = (Clock.GetUtcNow().AddMinutes(30), Clock.GetUtcNow().AddMinutes(40)));
        LogInAgain();
        StepSeconds(1f);
        Assert.StartsWith("29m", FindCountdown());
        Restart(() => _maintenance = (Clock.GetUtcNow().AddMinutes(50), Clock.GetUtcNow().AddMinutes(60)));
        LogInAgain();
        StepSeconds(1f);
        Assert.StartsWith("49m", FindCountdown());
        Restart(() => _maintenance = null);
        LogInAgain();
        StepSeconds(1f);
        Assert.Null(FindCountdown());
        // The loader's line appears once although the player has logged in three more times, so
        // the game took over each change without initializing anew.
        Assert.Single(Log, static line => line.EndsWith("#loader# Initialized", StringComparison.Ordinal));
        Restart(() => _maintenance = (Clock.GetUtcNow().AddMinutes(30), Clock.GetUtcNow().AddMinutes(40)));
        LogInAgain();
        Pass(TimeSpan.FromMinutes(31));
        WaitFor(ScreenType.TechWorks);

        // Returns the time until the maintenance that home shows; null if it shows none.
        string? FindCountdown()
        {
            var home = WaitFor(ScreenType.Home);
            return home.GetButton(ButtonRole.TechWorks)!.Button.Node.IsActive ? home.GetText(TextRole.TimerTechWorks)!.Value : null;
        }

        // Logs in again. The game does the same when the player confirms the popup about a lost connection.
        void LogInAgain()
        {
            // The earlier session is remembered before the event is raised. Without it, the wait
            // below could end at once on the old login.
            var before = Get<SessionManager>().Session;
            Streams.Raise(SyncEvent.Reconnect);
            Until(() => Get<SessionManager>().Session != before && Get<EsrvManager>().IsConnected, "the login");
        }
    }

    [Fact]
    public void Maintenance_waits_for_the_end_of_a_battle()
    {
        Restart(() => _maintenance = (Clock.GetUtcNow().AddMinutes(30), Clock.GetUtcNow().AddMinutes(40)));
        _isUnwatched = true;
        StartAtHome();
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(
            () => Project.AppContext.AppPhase.Value == AppPhase.Battle && Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation,
            "the battle");
        // The start has passed after this, and the two extra seconds give the game time to react,
        // so still being in the battle means something.
        Pass(TimeSpan.FromMinutes(30));
        StepSeconds(2f);
        Assert.Equal(AppPhase.Battle, Project.AppContext.AppPhase.Value);
        Streams.Raise(DebugEvent.WinFight);
        WaitFor(ScreenType.TechWorks);
    }

    [Fact]
    public void A_game_that_is_too_old_leads_to_the_store()
    {
        // One above the running build is the smallest minimum that shuts the game out. Further
        // down, a minimum equal to the build lets it in.
        Restart(() => _minVersion = BuildConfig.Build + 1);
        StartGame();
        WaitFor(ScreenType.NewVersion);
        Press(ScreenType.NewVersion, ButtonRole.Ok);
        Press(ScreenType.NewVersion, ButtonRole.Ok);
        Assert.Equal(2, _pages.Count);
        Assert.StartsWith("http", _pages[0].AbsoluteUri);
        Restart(() => _minVersion = BuildConfig.Build);
        EndGame();
        StartAtHome();
    }

    /// <summary>
    /// The player has gone back to an earlier version of the game, which can't read the newer data. The message must
    /// not say that the connection has failed.
    /// </summary>
    [Fact]
    public void Data_of_a_newer_version_makes_the_game_ask_for_an_update()
    {
        // The server has to be stopped before its database is changed from here. Pooling is off so
        // that disposing the connection really closes the file before the server opens it again.
        KillServer();
        using (var data = new SqliteConnection($"Data Source={Path.Combine(Folder, "server.db")};Pooling=False"))
        {
            data.Open();
            using var mark = data.CreateCommand();
            mark.CommandText = "PRAGMA user_version = 1000";
            mark.ExecuteNonQuery();
        }

        _startsServer = true;
        StartGame();
        var isOver = false;
        // The handler must be in place before OK is pressed, or the request to quit would be
        // missed.
        Stage.QuitAsked += () => isOver = true;
        Assert.Equal(GetPhrase("OutdatedGame_Title", "en"), WaitFor(ScreenType.PopupAlert).GetText(TextRole.Title)!.Value);
        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        Until(() => isOver, "the end");
    }

    protected override GameOptions ChangeGame(GameOptions options) => options with
    {
        OpenPage = _pages.Add,
        IsUnwatched = _isUnwatched,
        FindAuthUrl = _startsServer ? StartServerFirst : options.FindAuthUrl,
    };

    protected override ServerOptions ChangeServer(ServerOptions options) =>
        options with { Maintenance = _maintenance, MinClientVersion = _minVersion };

    /// <summary>
    /// Serves as the game's FindAuthUrl, so the server starts only while the game is already
    /// looking for it. If the start throws, the exception reaches the game through the task.
    /// </summary>
    private async Task<string> StartServerFirst()
    {
        await Task.Run(StartServer);
        return Server!.AuthUrl;
    }

    /// <summary>
    /// The change runs while no server is up, so the next one starts with it. Times relative to
    /// Clock are also computed only then.
    /// </summary>
    private void Restart(Action change)
    {
        KillServer();
        change();
        StartServer();
    }
}
