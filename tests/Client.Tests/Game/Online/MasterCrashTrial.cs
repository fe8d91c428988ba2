using Kesh.Net.Commands;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>
/// Plays duels in which a game, usually the master's, crashes as if its machine had lost power. The other player must
/// play on and get a result. The crashed game is started again, and its player must get a result too.
/// </summary>
/// <remarks>
/// The crashed player gets the result that their game had already saved; otherwise a defeat. KESH_CRASHES=25 sets how
/// often the game crashes at each moment.
/// </remarks>
public sealed class MasterCrashTrial()
    : OnlineFixture(
        TimeSpan.FromHours(1), PlaySpeed,
        ("winRoundsCount", Lives), ("maxRoundsCount", MaxRounds), ("disconnectTimeout", 2000), ("roomWaitingTime", 60))
{
    private const double PlaySpeed = 6;
    private const int Lives = 2;
    private const int MaxRounds = 3;

    /// <summary>
    /// Moment at which the game has saved the result but hasn't sent it yet. At this moment, it is always Anna's game
    /// that crashes, even if it isn't the master.
    /// </summary>
    private const string ResultOnDisk = "with the result on its disk";

    private static readonly int Crashes = int.Parse(Environment.GetEnvironmentVariable("KESH_CRASHES") ?? "1");

    /// <param name="moment">Part of the duel in which the master crashes.</param>
    /// <param name="longest">
    /// Maximum time between the start of this part of the duel and the crash, in simulated seconds.
    /// </param>
    [Theory(Explicit = true)]
    [InlineData("preparation", 4)]
    [InlineData("fight", 8)]
    [InlineData("between rounds", 1)]
    [InlineData("after the last blow", 1.5)]
    [InlineData(ResultOnDisk, 0)]
    public void Both_players_get_a_result_when_the_master_crashes(string moment, double longest)
    {
        var diesByItself = moment == ResultOnDisk;
        var crash = diesByItself ? Crash.WithResult : Crash.None;
        PlayerProcess[] players = [Start(Names[0], crash: crash), Start(Names[1])];
        var (stored, failures) = (0, new List<string>());
        for (var i = 1; i <= Crashes; i++)
        {
            // Each duel begins with both players at home. There, each game has reported what its player has.
            var before = Array.ConvertAll(players, static player => player.WaitForHome(player.Count(PlayerAtHome.Begin) is var n and > 0 ? n : 1));
            var lines = Array.ConvertAll(players, static player => player.Lines.Length);
            var (dead, alive) = Meet(players[0], players[1]).Master == players[0] || diesByItself ? (0, 1) : (1, 0);
            var (master, other) = (players[dead], players[alive]);
            var (linesOfMaster, linesOfOther) = (lines[dead], lines[alive]);
            var homes = other.Count(PlayerAtHome.Begin);
            WaitFor(moment, master, linesOfMaster);
            Thread.Sleep((int)(Random.Shared.NextDouble() * longest * 1000 / PlaySpeed));
            master.Kill();
            var result = master.Lines.Skip(linesOfMaster).FirstOrDefault(static line => line.StartsWith("result", StringComparison.Ordinal));
            var isStored = HasStoredResult(Names[dead]);
            stored += isStored ? 1 : 0;
            if (diesByItself && !isStored)
            {
                failures.Add($"{i}: no result was stored");
            }

            players[dead] = Start(Names[dead], crash: dead == 0 ? crash : Crash.None);
            var after = new PlayerAtHome[2];
            after[alive] = other.WaitForHome(homes + 1);
            after[dead] = players[dead].WaitForHome(1);
            Report($"{moment} {i}: {(isStored ? "a stored result" : "no stored result")}, {result ?? "no result seen"}");
            Report($"   survivor {before[alive]} -> {after[alive]}, dead {before[dead]} -> {after[dead]}");
            if (after[alive].Fights != before[alive].Fights + 1 || after[alive].Gold <= before[alive].Gold)
            {
                failures.Add($"{i}: the survivor had {before[alive]}, then {after[alive]}");
            }

            if (after[dead].Fights != before[dead].Fights + 1 || (isStored && after[dead].Gold <= before[dead].Gold))
            {
                failures.Add($"{i}: the dead one had {before[dead]}, then {after[dead]}, stored: {isStored}");
            }

            failures.AddRange(
                from line in other.Lines.Skip(linesOfOther)
                where line.StartsWith("error", StringComparison.Ordinal)
                select $"{i}: {line}");
        }

        Report($"{moment}: {Crashes} crashes, {stored} with a stored result, {failures.Count} failures");
        Assert.True(failures.Count == 0, string.Join('\n', failures));
    }

    private static void Report(string line) => Console.Error.WriteLine(line);

    private static void WaitFor(string moment, PlayerProcess master, int from) => master.WaitUntil(moment, () =>
    {
        var lines = master.Lines.Skip(from).ToArray();
        var ends = lines.Where(static line => line.StartsWith("end", StringComparison.Ordinal)).ToArray();
        var isOver = ends.Length == MaxRounds
            || ends.Count(static end => end != "end Victory") == Lives
            || ends.Count(static end => end != "end Defeat") == Lives;
        return moment switch
        {
            ResultOnDisk => master.HasExited,
            "between rounds" => ends.Length > 0,
            "after the last blow" => isOver,
            _ => lines.Any(line => line.StartsWith(moment, StringComparison.Ordinal)),
        };
    });

    private bool HasStoredResult(string name) =>
        File.ReadAllText(Path.Combine(FolderOf(name), "settings.json")).Contains(CommandsCache.CachedCommands, StringComparison.Ordinal);
}
