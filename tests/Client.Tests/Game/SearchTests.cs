/*
 * Plays the search screen from the fight button to its end by cancelling, by a reload or by an
 * error in matching for two players. The server is set to wait a day before it helps a lone
 * player, so a search ends only through what a test does. Events are raised directly on the
 * streams, and the windows are checked afterwards.
 */
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>Tests the search for an opponent while no other player is online.</summary>
public sealed class SearchTests : GameFixture
{
    [Fact]
    public void A_search_can_be_cancelled_and_a_tip_counts_as_read_after_a_second()
    {
        StartAtHome();
        Press(ScreenType.Home, ButtonRole.Fight);
        var search = WaitFor(ScreenType.SearchOpponent);
        StepSeconds(0.5f);
        Assert.Empty(User.PrefsData.ViewedTipIds);
        // Together with the half second before, the tip has been visible for 1.1 seconds, just
        // past the limit of one second.
        StepSeconds(0.6f);
        var first = Assert.Single(User.PrefsData.ViewedTipIds);

        // The player turns to the next tip twice. Each is visible for less than a second and doesn't count as read.
        search.GetButton(ButtonRole.Right)!.Button.Click();
        search.GetButton(ButtonRole.Right)!.Button.Click();
        StepSeconds(0.5f);
        Assert.Equal([first], User.PrefsData.ViewedTipIds);
        search.GetButton(ButtonRole.Cancel)!.Button.Click();
        WaitFor(ScreenType.Home);
        // Leaves time for a cancelled search to come back or to mark the last tip as read after
        // all.
        StepSeconds(2f);
        Assert.False(ScreenType.SearchOpponent.IsOpened());
        Assert.Equal([first], User.PrefsData.ViewedTipIds);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_search_ends_without_an_error_if_the_game_reloads()
    {
        StartAtHome();
        Press(ScreenType.Home, ButtonRole.Fight);
        WaitFor(ScreenType.SearchOpponent);
        Streams.Raise(SyncEvent.ReloadApp);
        // The home screen must be seen to close first. Otherwise the next wait could find the old
        // one and end before the reload.
        Until(static () => !ScreenType.Home.IsOpened(), "the reload");
        WaitFor(ScreenType.Home);
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_coop_battle_that_cant_start_is_explained_at_once_and_only_once(bool isAnotherWindowOpen)
    {
        StartAtHome();
        if (isAnotherWindowOpen)
        {
            ScreenType.Settings.Open();
            Step(2);
        }

        Streams.Raise(UiEvent.CoopMatchingError);
        StepSeconds(0.5f);
        // With another window open, the explanation has to wait until that window closes. Without
        // one, it appears directly.
        if (isAnotherWindowOpen)
        {
            Assert.False(ScreenType.PopupAlert.IsOpened());
            ScreenType.Settings.Close();
        }

        Assert.Equal(User.Storage.GetPhrase("Coop_matching_error"), WaitFor(ScreenType.PopupAlert).GetText(TextRole.Description)!.Value);
        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        WaitFor(ScreenType.Home);
        // Loads the home screen again to show that the explanation was used up and isn't repeated.
        Streams.Raise(UiEvent.LoadBase);
        Until(static () => !ScreenType.Home.IsOpened(), "the reload");
        WaitFor(ScreenType.Home);
        StepSeconds(0.5f);
        Assert.False(ScreenType.PopupAlert.IsOpened());
        Assert.Empty(Errors);
    }

    /// <summary>Prevents the server from ending the search with a bot.</summary>
    protected override ServerOptions ChangeServer(ServerOptions options) => options with { LoneSearchTime = TimeSpan.FromDays(1) };
}
