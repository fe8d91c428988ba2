/*
 * Compares the player's gold, card levels and second deck, written as one text, at three moments:
 * right after the actions, after the connection is back, and after a restart of the game. Act
 * performs the actions and calls the test back between the two upgrades, so that the test can
 * interrupt the connection there. CheckAfter makes the two later comparisons. The tests differ in
 * how the connection is interrupted and restored.
 */
using Kesh.Client.Foundation.Login;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Changes;
using Kesh.Core.App;
using Kesh.Core.Events;
using Kesh.Net.Connection;
using Kesh.Server;
using R3;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Upgrades and changes of a deck take effect at once, even without a connection. The server receives them when the
/// game has connected again.
/// </summary>
public sealed class AheadOfTheServerTests : GameFixture
{
    public AheadOfTheServerTests() => BuildConfig.FlavourType = FlavourType.Dev;

    private IEnumerable<int> Deck => User.Decks[1].Cards.Select(static card => card.CardId);

    private string Player =>
        $"gold {User.Gold}, levels {string.Join(' ', User.AvailCards.Select(static card => card.LevelIndex))}, deck {string.Join(' ', Deck)}";

    [Fact]
    public void A_players_actions_without_a_connection_are_never_undone()
    {
        PrepareAtHome();
        var seen = new List<int>();
        // A subscription to a reactive property reports the current value at once, so the list
        // begins with the gold before the first upgrade.
        using var watch = User.Gold.Subscribe(seen.Add);
        var done = Act(static () => { });
        Get<EsrvManager>().Reconnect(Get<SessionManager>().Session!);
        WaitForConnection();
        CheckAfter(done);
        // Upgrades only cost gold. If one was undone and repeated, the gold would go 100, 80, 100,
        // 80, which differs from its sorted order even though the last value is right.
        Assert.Equal(seen.OrderDescending(), seen);
        Assert.Equal(1, User.DeckIndex.Value);
    }

    [Fact]
    public void A_players_actions_without_a_connection_survive_a_restart_of_the_server()
    {
        PrepareAtHome();
        // The server is gone before the first action, so it can learn of the actions only after
        // its restart.
        KillServer();
        var done = Act(static () => { });
        StartServer();
        Get<EsrvManager>().Disconnect();
        Streams.Raise(SyncEvent.Reconnect);
        WaitForConnection();
        CheckAfter(done);
        Assert.Equal(1, User.DeckIndex.Value);
    }

    [Fact]
    public void A_reload_loses_no_action_that_is_still_on_its_way()
    {
        PrepareAtHome();
        var done = Act(() =>
        {
            // The command is sent, but the connection closes before the answer arrives.
            Loop.Step(0);
            // Without an outstanding answer, the disconnection would interrupt nothing and the
            // test would prove nothing.
            Assert.True(Get<EsrvManager>().IsAnswerDue);
            Get<EsrvManager>().Disconnect();
        });
        Streams.Raise(SyncEvent.ReloadApp);
        // The home screen is still open when the reload is requested. Without this step, the next
        // wait would end at once, on the old screen.
        Until(static () => !ScreenType.Home.IsOpened(), "the reload");
        WaitFor(ScreenType.Home);
        CheckAfter(done);
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    private void PrepareAtHome()
    {
        StartAtHome();
        RunCommands("user_import 2");
        WaitFor(ScreenType.Home);
        StepSeconds(1);
    }

    private void WaitForConnection() => Until(() => Log.Contains("#esrv# OnReconnectAuthSuccess"), "the connection");

    /// <summary>Upgrades two cards and changes the second deck. Returns what the player has afterwards.</summary>
    private string Act(Action afterFirst)
    {
        User.DeckIndex.Value = 1;
        Upgrade(0);
        afterFirst();
        Upgrade(1);
        // The new card must not be in the deck yet. First throws if the deck already contains all
        // of the player's cards.
        var spare = User.AvailCards.First(card => !Deck.Contains(card.CardId));
        Streams.Raise(UiEvent.UserReplaceCard, new GridCellReplaceInfo(User.Decks[1].Cards[0], spare));
        return Player;
    }

    private void Upgrade(int place) => Streams.Raise(UiEvent.UpgradeCard, new CardUpgradeData(User.AvailCards[place]));

    private void CheckAfter(string done)
    {
        Pass(TimeSpan.Zero);
        Assert.Equal(done, Player);
        // The running game could still show changes that were never stored. Only a new start shows
        // what has outlasted it.
        EndGame();
        StartAtHome();
        Assert.Equal(done, Player);
    }
}
