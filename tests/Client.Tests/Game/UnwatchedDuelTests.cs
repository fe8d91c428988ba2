using System.Runtime.CompilerServices;
using Kesh.Client.App.Unwatched;
using Kesh.Client.Foundation;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Core.Events;
using Kesh.Simulation.Units;
using Kesh.Testing;

namespace Kesh.Client.Tests.Game;

/// <summary>Tests duels between two bots that aren't displayed, as <c>./play duel</c> plays them.</summary>
public sealed class UnwatchedDuelTests : GameFixture
{
    /// <summary>
    /// To measure how much stronger each league is than the previous one, run
    /// <c>dotnet run -c Release --project tests/Benchmarks -- bots</c>.
    /// </summary>
    [Fact]
    public void A_bot_of_the_last_league_beats_one_of_the_first_from_either_seat_in_less_than_a_second()
    {
        using var game = Start();
        var leagues = game.Storage.SortedLeagues;
        var (weak, strong) = (leagues[0].Bots[0].Bot!, leagues[^1].Bots[^1].Bot!);
        var shortest = double.MaxValue;
        DuelReport[] reports = [.. Enumerable.Range(0, 3).SelectMany(_ => new[] { Play(weak, strong), Play(strong, weak) })];

        // The weaker bot may be lucky and win one of three duels.
        Assert.InRange(reports.Where(static (_, i) => i % 2 == 0).Count(static report => report.Result == FightResultType.Victory), 2, 3);
        Assert.InRange(reports.Where(static (_, i) => i % 2 == 1).Count(static report => report.Result == FightResultType.Defeat), 2, 3);

        // The duration is in milliseconds. On a busy machine, the first duels may take longer, because the compiler
        // hasn't optimized all code yet.
        for (var more = 0; more < 10 && shortest > 1000; more++)
        {
            Play(weak, strong);
        }

        Assert.InRange(shortest, 0, 1000);
        Assert.Empty(Errors);

        DuelReport Play(Bot opponent, Bot player)
        {
            var start = CpuClock.Milliseconds;
            var report = game.PlayDuel(opponent, player);
            shortest = Math.Min(shortest, CpuClock.Milliseconds - start);
            return report;
        }
    }

    /// <summary>
    /// If each duel left something in memory, thousands of duels would become slow. Only objects of the latest duel may
    /// stay, until the next one begins.
    /// </summary>
    [Fact]
    public void A_duel_leaves_neither_its_units_nor_the_previous_home_screen_in_memory()
    {
        using var game = Start();
        var bot = game.Storage.SortedLeagues[0].Bots[0].Bot!;
        WeakReference[] first = [FindHome(), PlayAndFindUnit()];
        PlayAndFindUnit();

        // A background thread that has just ended may still refer to something, so the test tries several times.
        Assert.Equal(0, Steady.FindLeast(
            () =>
            {
                GC.Collect();
                return first.Count(static kept => kept.IsAlive);
            },
            enough: 0));

        // The effect belongs to a pool that stays when scenes change.
        [MethodImpl(MethodImplOptions.NoInlining)]
        static WeakReference FindHome()
        {
            Streams.Raise(UiEvent.ShowNotification, "effect");
            return new(Window.GetWindow(ScreenType.Home)!.Node);
        }

        [MethodImpl(MethodImplOptions.NoInlining)]
        WeakReference PlayAndFindUnit()
        {
            WeakReference? unit = null;
            using var subscription = Streams.Subscribe<BattleUnitDamageInfo>(SyncEvent.BattleUnitDamage, hit => unit ??= new WeakReference(hit.Attacker));
            game.PlayDuel(bot);
            return unit!;
        }
    }

    private UnwatchedGame Start() => new(
        new GameOptions
        {
            ContentFolder = ContentFolder, DataFolder = Folder, IsDev = true,
            FindAuthUrl = () => Task.FromResult(Server!.AuthUrl),
        },
        Clock);
}
