using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Tests.Game;

public sealed class LostConnectionTests : GameFixture
{
    /// <summary>The server dies when the game has got that far, and comes back while the player reads about it.</summary>
    [Theory]
    [InlineData("#loader# InitTolv")]
    [InlineData("MakeRequest")]
    [InlineData("#loader# OnAuthSuccess")]
    [InlineData("#loader# OnEsrvConnectionSuccess")]
    [InlineData("#loader# OnEsrvAuthSuccess")]
    [InlineData("#app# OnSceneLoaded Base")]
    public void A_server_may_die_and_come_back_at_any_step(string step)
    {
        Tweaks.Instance.SkipPopupsOnStart = true;
        StartGame();
        Until(() => Log.Any(line => line.StartsWith(step, StringComparison.Ordinal)), step);
        KillServer();
        StepSeconds(3);
        StartServer();
        ComeHome();
    }

    [Fact]
    public void At_home_the_game_notices_when_the_player_comes_back()
    {
        StartAtHome();
        var uid = Get<SessionManager>().Session!.Uid;
        KillServer();
        Stage.IsMinimized = true;
        Step();
        Stage.IsMinimized = false;
        WaitFor(ScreenType.PopupNetworkError);
        Press(ScreenType.PopupNetworkError, ButtonRole.Ok);
        WaitFor(ScreenType.PopupNetworkError);
        StartServer();
        Press(ScreenType.PopupNetworkError, ButtonRole.Ok);
        Until(() => !ScreenType.PopupNetworkError.IsOpened() && !ScreenType.Waiting.IsOpened(), "the connection");
        WaitFor(ScreenType.Home);
        Assert.Equal(uid, Get<SessionManager>().Session!.Uid);
    }

    private void ComeHome()
    {
        for (var i = 0; i < 5; i++)
        {
            Until(() => Project.AppContext.TopScreen.Value is ScreenType.Home or ScreenType.PopupNetworkError, "home or the popup");
            if (Project.AppContext.TopScreen.Value == ScreenType.PopupNetworkError)
            {
                Press(ScreenType.PopupNetworkError, ButtonRole.Ok);
                continue;
            }

            // A connection that is gone shows a little later.
            StepSeconds(5);
            if (Project.AppContext.TopScreen.Value == ScreenType.Home)
            {
                return;
            }
        }

        Assert.Fail("The game never came home for good.");
    }
}
