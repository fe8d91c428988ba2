/*
 * Starts, ends, cuts off and reloads the game, and expects it to find its way back to the home
 * screen.
 */
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;

namespace Kesh.Client.Tests.Game;

public sealed class StartTests : GameFixture
{
    [Fact]
    public void The_game_starts_and_finds_its_player_again()
    {
        StartAtHome();
        var (id, nick) = (User.Id.Value, User.Nick.Value);
        Assert.True(id >= 1000);
        EndGame();
        StartAtHome();
        Assert.Equal((id, nick), (User.Id.Value, User.Nick.Value));
        Assert.Empty(Errors);
    }

    [Fact]
    public void Without_a_server_the_player_is_told_so_and_can_try_again()
    {
        KillServer();
        StartGame();
        WaitFor(ScreenType.PopupNetworkError);
        // The server is still down, so the same notice must return and offer another try.
        TryAgain();
        WaitFor(ScreenType.PopupNetworkError);
        StartServer();
        TryAgain();

        // The reward of the day may open above the home screen, so it is enough if the home screen is open below.
        Until(static () => ScreenType.Home.IsOpened(), "home");
    }

    [Fact]
    public void A_reload_leads_back_home()
    {
        StartAtHome();
        Streams.Raise(SyncEvent.ReloadApp);
        Step(2);
        // Without this check, `WaitFor` could be content with the home screen from before the
        // reload.
        Assert.False(ScreenType.Home.IsOpened());
        WaitFor(ScreenType.Home);
        Assert.Empty(Errors);
    }
}
