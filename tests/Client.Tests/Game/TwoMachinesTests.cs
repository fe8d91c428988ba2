using Kesh.Client.Battle.Match;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Runtime;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>Tests a player who uses the same account on two machines in turn, or two servers on one machine.</summary>
public sealed class TwoMachinesTests : GameFixture
{
    private string _server = "home";

    public TwoMachinesTests() => Machine = "first";

    [Fact]
    public void A_victory_that_one_machine_sends_late_counts_in_addition_to_progress_on_the_other()
    {
        Tweaks.Instance.AutoPlay = true;
        StartAtHome();
        StepSeconds(2);
        EndGame();

        // The copied files contain the device's id, so both machines have the same player.
        CopyFolder("first", "second");
        StartAtHome();
        WinWithoutServer();
        StartServer();

        // The first machine hasn't sent the result of the duel yet. Until it does, the duel counts as lost, and the
        // second machine says so.
        Machine = "second";
        Tweaks.Instance.SkipPopupsOnStart = true;
        StartGame();
        Until(() => Project.AppContext.TopScreen.Value == ScreenType.PopupAlert, "word of the lost duel");
        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        WaitFor(ScreenType.Home);
        StepSeconds(2);
        WinDuel();
        WaitFor(ScreenType.Home);
        var card = User.AvailCards.First(User.CanUpgrade);
        Streams.Raise(UiEvent.UpgradeCard, new CardUpgradeData(card));
        StepSeconds(2);
        var (gold, rating) = (User.Gold.Value, User.Rating.Value);
        EndGame();

        Machine = "first";
        StartAtHome();
        StepSeconds(2);
        Assert.Equal((2, 2), (User.FightsCount.Value, User.WinCount.Value));
        Assert.Equal(1, User.AvailCards.First(owned => owned.CardId == card.CardId).LevelIndex);
        Assert.True(User.Gold.Value > gold);
        Assert.True(User.Rating.Value > rating);
        Assert.Empty(Errors);
    }

    /// <summary>Both servers give their first player the same id.</summary>
    [Fact]
    public void A_victory_without_a_connection_counts_only_on_the_server_where_the_duel_began()
    {
        Tweaks.Instance.AutoPlay = true;
        StartAtHome();
        WinWithoutServer();
        foreach (var (server, victories) in new[] { ("another", 0), ("home", 1), ("another", 0) })
        {
            _server = server;
            StartServer();
            StartAtHome();
            StepSeconds(2);
            Assert.Equal((1000, victories, victories), (User.Id.Value, User.FightsCount.Value, User.WinCount.Value));
            EndGame();
            KillServer();
        }

        Assert.Empty(Errors);
    }

    /// <summary>
    /// If the message disappeared with the scene, the game would reload and take the account back from the machine on
    /// which the player plays now.
    /// </summary>
    [Fact]
    public void A_game_that_was_left_in_a_battle_reloads_only_after_its_player_has_read_the_message()
    {
        StartAtHome();
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
        StepSeconds(3);
        var reloads = 0;
        using var subscription = Streams.Subscribe(SyncEvent.ReloadApp, () => reloads++);
        Streams.Raise(SyncEvent.ParallelSessionDetected, Amf.NewArray());
        WaitFor(ScreenType.PopupAlert);
        Streams.Raise(UiEvent.LoadBase);
        Until(() => ScreenType.Home.IsOpened(), "home");
        StepSeconds(10);
        Assert.Equal((0, true), (reloads, ScreenType.PopupAlert.IsOpened()));

        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        Until(() => reloads > 0, "the reload");
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { DataFile = Path.Combine(Folder, $"{_server}.db") };

    protected override GameOptions ChangeGame(GameOptions options) => options with { IsUnwatched = true };

    /// <summary>
    /// Begins a duel, loses the server and wins. The game is closed before it can report the result.
    /// </summary>
    private void WinWithoutServer()
    {
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
        StepSeconds(3);
        KillServer();
        Until(
            () =>
            {
                if (Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation)
                {
                    Step(2);
                    Streams.Raise(DebugEvent.WindRound);
                }

                return Get<PersistentSettings>().FindKeys("EsrvManager.CachedCommand").Any();
            },
            "the result that nobody hears");
        StepSeconds(1);
        EndGame();
        Errors.Clear(); // Errors about the missing server.
    }

    private void CopyFolder(string from, string to)
    {
        foreach (var file in Directory.EnumerateFiles(Path.Combine(Folder, from), "*", SearchOption.AllDirectories))
        {
            var copy = Path.Combine(Folder, to, Path.GetRelativePath(Path.Combine(Folder, from), file));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            File.Copy(file, copy);
        }
    }
}
