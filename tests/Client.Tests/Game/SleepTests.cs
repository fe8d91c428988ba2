using Kesh.Client.Foundation;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Core.Time;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Tests a game that stays open while its computer sleeps. The date moves on during a sleep, but the monotonic clock
/// stands still.
/// </summary>
public sealed class SleepTests : GameFixture
{
    [Fact]
    public void After_a_night_the_games_time_is_right_although_the_player_touches_nothing()
    {
        StartAtHome();
        Sleep();
        CheckTime();
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_clock_that_was_set_back_by_hand_reloads_the_game_with_the_right_time()
    {
        StartAtHome();
        HearAll();
        Clock.Ahead -= TimeSpan.FromDays(2);
        Until(static () => !ScreenType.Home.IsOpened(), "the reload");
        WaitFor(ScreenType.Home);
        CheckTime();
        Assert.Empty(Errors);
    }

    [Fact]
    public void If_the_server_is_gone_after_a_sleep_the_time_is_right_as_soon_as_it_is_back()
    {
        StartAtHome();
        HearAll();
        KillServer();
        Sleep();
        WaitFor(ScreenType.PopupNetworkError);
        StartServer();
        TryAgain();
        WaitFor(ScreenType.Home);
        CheckTime();
    }

    /// <summary>A duel against a bot doesn't need the server, so no error may cover it after the sleep.</summary>
    [Fact]
    public void A_sleep_during_a_duel_leaves_the_duel_alone_and_the_time_is_right_at_home()
    {
        StartAtHome();
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        WaitFor(ScreenType.HudNew);
        HearAll();
        KillServer();
        Sleep();
        StepSeconds(5f);
        Assert.Equal(ScreenType.HudNew, Project.AppContext.TopScreen.Value);
        StartServer();
        Streams.Raise(UiEvent.FightModeReturnToBase);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Base, "the way home");
        WaitFor(ScreenType.Home);
        CheckTime();
    }

    /// <summary>
    /// The notice about the bonus appears while the game is open in the background. The player comes back to the same
    /// home screen.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_day_that_begins_at_home_offers_its_bonus(bool isAsleep)
    {
        StartGame();
        Take();
        Until(() => User.DailyRewardsIndex.Value == 1, "the first day");
        LookAtRewardsIfAny();
        WaitFor(ScreenType.Home);
        if (isAsleep)
        {
            Sleep();
        }
        else
        {
            Pass(TimeSpan.FromHours(13));
        }

        Take();
        Until(() => User.DailyRewardsIndex.Value == 2, "the second day");
        LookAtRewardsIfAny();
        WaitFor(ScreenType.Home);
        StepSeconds(1f);
        Assert.False(ScreenType.DailyBonus.IsOpened());
        Assert.Empty(Errors);

        void Take()
        {
            var day = WaitFor(ScreenType.DailyBonus).GetContainer(ContainerRole.Common)!.Instances[User.DailyRewardsIndex.Value];
            StepSeconds(0.6f);
            Click(day.Get<ReferenceView>()!.GetButton(ButtonRole.Select)!, ButtonRole.Select);
        }
    }

    /// <summary>The computer sleeps from the simulated noon until an hour after midnight.</summary>
    private void Sleep()
    {
        HearAll();
        Clock.Ahead += TimeSpan.FromHours(13);
        StepSeconds(1f);
    }

    private void CheckTime() =>
        Until(() => (Get<ServerTime>().UtcNow - Clock.GetUtcNow().UtcDateTime).Duration() < TimeSpan.FromSeconds(2), "the right time");
}
