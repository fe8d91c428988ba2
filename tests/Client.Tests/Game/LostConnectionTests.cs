using System.Net.Sockets;
using Kesh.Client.App.Login;
using Kesh.Client.Battle.Match.Launch;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Net.Commands;
using Kesh.Net.Frames;
using Kesh.Net.Http;
using Kesh.Net.Login;

namespace Kesh.Client.Tests.Game;

public sealed class LostConnectionTests : GameFixture
{
    private int Bot => User.Storage.FindBots()[0].Id;

    /// <summary>
    /// The server dies when the game's start has reached a certain step, and comes back three seconds later.
    /// </summary>
    [Theory]
    [InlineData("#loader# InitTolv")]
    [InlineData("MakeRequest")]
    [InlineData("#loader# OnAuthSuccess")]
    [InlineData("#loader# OnEsrvConnectionSuccess")]
    [InlineData("#loader# OnEsrvAuthSuccess")]
    [InlineData("#app# OnSceneLoaded Base")]
    public void The_game_starts_even_if_the_server_dies_and_comes_back_in_between(string step)
    {
        Tweaks.Instance.SkipPopupsOnStart = true;
        StartGame();
        Until(() => Log.Any(line => line.StartsWith(step, StringComparison.Ordinal)), step);
        KillServer();
        StepSeconds(3);
        StartServer();
        ComeHome();
    }

    /// <summary>
    /// The game uses a server that another window of the game has started. The player closes that window while this one
    /// is starting.
    /// </summary>
    [Fact]
    public void A_server_that_is_replaced_during_the_games_start_is_found_without_asking_the_player()
    {
        Tweaks.Instance.SkipPopupsOnStart = true;
        StartGame();
        Until(() => Log.Contains("#loader# OnAuthSuccess"), "the login");
        KillServer();
        StartServer();
        Until(static () => ScreenType.PopupNetworkError.IsOpened() || ScreenType.Home.IsOpened(), "home or the popup");
        Assert.False(ScreenType.PopupNetworkError.IsOpened());
    }

    [Fact]
    public void The_game_notices_a_lost_server_when_the_player_returns_to_the_window()
    {
        StartAtHome();
        var uid = Get<SessionManager>().Session!.Uid;
        KillServer();
        Stage.IsMinimized = true;
        Step();
        Stage.IsMinimized = false;
        WaitFor(ScreenType.PopupNetworkError);
        TryAgain();
        WaitFor(ScreenType.PopupNetworkError);
        StartServer();
        TryAgain();
        Until(() => !ScreenType.PopupNetworkError.IsOpened() && !ScreenType.Waiting.IsOpened(), "the connection");
        WaitFor(ScreenType.Home);
        Assert.Equal(uid, Get<SessionManager>().Session!.Uid);
    }

    /// <summary>
    /// While the menu is open, the home window is in front of all others, and would cover the message.
    /// </summary>
    [Fact]
    public void The_message_about_a_lost_server_closes_the_home_windows_menu()
    {
        StartAtHome();
        Press(ScreenType.Home, ButtonRole.Menu);
        KillServer();
        Stage.IsMinimized = true;
        Step();
        Stage.IsMinimized = false;
        WaitFor(ScreenType.PopupNetworkError);
        StartServer();
        TryAgain();
        Until(() => !ScreenType.PopupNetworkError.IsOpened() && !ScreenType.Waiting.IsOpened(), "the connection");
    }

    /// <summary>The restarted server has other ports, and the game must log in again.</summary>
    [Fact]
    public void A_restarted_server_is_found_without_asking_the_player()
    {
        StartAtHome();
        KillServer();
        StartServer();
        Stage.IsMinimized = true;
        Step();
        Stage.IsMinimized = false;
        Until(() => ScreenType.PopupNetworkError.IsOpened() || Log.Contains("#esrv# OnReconnectAuthSuccess"), "the connection");
        Assert.False(ScreenType.PopupNetworkError.IsOpened());
        Until(() => !ScreenType.Waiting.IsOpened(), "the end of the wait");
    }

    /// <summary>
    /// Another player is logged in too. Otherwise, the server would give the player a bot at once, and there would be
    /// no search.
    /// </summary>
    [Fact]
    public void A_search_notices_a_lost_server_and_continues_at_the_next_one()
    {
        StartAtHome();
        using var other = LogInAnother();
        StartSearch();
        StepSeconds(1f);
        KillServer();
        WaitFor(ScreenType.PopupNetworkError);
        StartServer();
        TryAgain();
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "a battle");
    }

    [Fact]
    public void A_player_who_has_cancelled_the_search_isnt_moved_into_a_battle()
    {
        StartAtHome();
        using var other = LogInAnother();
        StartSearch();
        Streams.Raise(UiEvent.CancelEsrvMatchingClick);
        Streams.Raise(SyncEvent.MatchingDuelSuccess, new Amf { ["roomId"] = "late", ["players"] = new Amf { ["0"] = new Amf { ["botId"] = Bot } } });
        Assert.False(ScreenType.LoadingSplashScreen.IsOpened());
        WaitFor(ScreenType.Home);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The match of an earlier search arrives when the player has just started a new search. The game must cancel the
    /// new search. Otherwise, the server could match it with another player, who would wait in vain.
    /// </summary>
    [Fact]
    public void A_match_from_an_earlier_search_ends_the_new_search_too()
    {
        StartAtHome();
        using var other = LogInAnother();
        Streams.Raise(UiEvent.FightButtonClick, FightMode.Duel);
        Until(() => Get<OpponentSearch>().IsRunning, "the search");
        Streams.Raise(SyncEvent.MatchingDuelSuccess, new Amf { ["roomId"] = "early", ["players"] = new Amf { ["0"] = new Amf { ["botId"] = Bot } } });
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
        HearAll();
        var stream = other.GetStream();
        stream.Write(Frame.Build(new Amf { ["rc"] = "matchingStart", ["sq"] = "matchingStart;1" }));
        Hear(stream, static message => message.GetString("sq") == "matchingStart;1");
        Pass(TimeSpan.FromSeconds(15));
        var match = Hear(stream, static message => message["ev"].ToList() is [var e, ..] && e.GetString("ec") == "matchingSuccess");
        Assert.NotEqual(0, match["ev"].ToList()[0]["data"]["players"]["1"].GetInt("botId"));
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The popup about the lost connection has the only button with which the player can reconnect. If a battle closes
    /// the popup, the game must reconnect by itself.
    /// </summary>
    [Fact]
    public void The_game_reconnects_when_a_battle_closes_the_popup_about_the_lost_connection()
    {
        StartAtHome();
        KillServer();
        Stage.IsMinimized = true;
        Step();
        Stage.IsMinimized = false;
        WaitFor(ScreenType.PopupNetworkError);
        StartServer();
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
        Until(() => Log.Contains("#esrv# OnReconnectAuthSuccess"), "the connection");
    }

    private void StartSearch()
    {
        Streams.Raise(UiEvent.FightButtonClick, FightMode.Duel);
        WaitFor(ScreenType.SearchOpponent);
    }

    private TcpClient LogInAnother()
    {
        using var http = Request.CreateClient();
        var answer = new Request(http).SendRequest(
            $"{Server!.AuthUrl}?format=json&action={LoginRequest.Login}",
            """{"auth": {"mob": {"device_id": "other"}}, "lang": "en"}""", TimeSpan.FromMinutes(1));
        Until(() => answer.IsCompleted, "the other player's login");
        var session = Session.FromJson(answer.Result);
        var connection = new TcpClient(session.Esrv!.Host!, (int)session.Esrv.Port);
        connection.GetStream().Write(Frame.Build(new AuthCommand(session, new ClientIdentity("other", "", "1.0.1", "android"), false).ToAmf()));
        Hear(connection.GetStream(), static message => message.GetBool("rs"));
        return connection;
    }

    /// <summary>Reads messages until <paramref name="isIt"/> accepts one, and returns it.</summary>
    private static Amf Hear(NetworkStream stream, Predicate<Amf> isIt)
    {
        Amf? found = null;
        var reader = new MessageReader((bytes, length) =>
        {
            var message = new Amf();
            message.Decode(bytes, length);
            found = isIt(message) ? message : found;
        });
        while (found == null)
        {
            var next = stream.ReadByte();
            Assert.NotEqual(-1, next);
            reader.ContinueRead([(byte)next]);
        }

        return found;
    }

    private void ComeHome()
    {
        for (var i = 0; i < 5; i++)
        {
            Until(() => Project.AppContext.TopScreen.Value is ScreenType.Home or ScreenType.PopupNetworkError, "home or the popup");
            if (Project.AppContext.TopScreen.Value == ScreenType.PopupNetworkError)
            {
                TryAgain();
                continue;
            }

            // The home screen may still be open although the connection is lost. After five seconds, the game has
            // noticed it.
            StepSeconds(5);
            if (Project.AppContext.TopScreen.Value == ScreenType.Home)
            {
                return;
            }
        }

        Assert.Fail("The game never came home for good.");
    }
}
