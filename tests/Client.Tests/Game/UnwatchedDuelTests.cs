using Kesh.Client.App.Unwatched;
using Kesh.Client.Foundation;
using Kesh.Content;
using Kesh.Content.Battle;

namespace Kesh.Client.Tests.Game;

/// <summary>Duels of two bots without a window, as balancing plays them by the thousand.</summary>
public sealed class UnwatchedDuelTests : GameFixture
{
    /// <summary>`tests/Benchmarks -- bots` tells how much stronger each league is than the last one.</summary>
    [Fact]
    public void The_last_leagues_bot_beats_the_first_ones_from_either_seat_within_a_second()
    {
        using var game = new UnwatchedGame(
            new GameOptions
            {
                ContentFolder = ContentFolder, DataFolder = Folder,
                FindAuthUrl = () => Task.FromResult(Server!.AuthUrl),
            },
            Clock);
        var leagues = game.Storage.SortedLeagues;
        var (weak, strong) = (leagues[0].Bots[0].Bot!, leagues[^1].Bots[^1].Bot!);
        var shortest = TimeSpan.MaxValue;
        DuelReport[] reports = [.. Enumerable.Range(0, 3).SelectMany(_ => new[] { Play(weak, strong), Play(strong, weak) })];

        // One lucky duel is no wonder.
        Assert.InRange(reports.Where(static (_, i) => i % 2 == 0).Count(static report => report.Result == FightResultType.Victory), 2, 3);
        Assert.InRange(reports.Where(static (_, i) => i % 2 == 1).Count(static report => report.Result == FightResultType.Defeat), 2, 3);
        Assert.True(shortest.TotalSeconds < 1, $"The shortest duel took {shortest.TotalSeconds:F1} s of computing");
        Assert.Empty(Errors);

        DuelReport Play(Bot opponent, Bot player)
        {
            var before = Environment.CpuUsage.TotalTime;
            var report = game.PlayDuel(opponent, player);
            var time = Environment.CpuUsage.TotalTime - before;
            shortest = time < shortest ? time : shortest;
            return report;
        }
    }
}
