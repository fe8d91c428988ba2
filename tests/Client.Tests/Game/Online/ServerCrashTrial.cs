using Kesh.Content;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>
/// The server stops during a battle or the search for one, and starts again. All players must come home without losing
/// anything.
/// </summary>
/// <remarks>KESH_CRASHES=25 sets how often the server stops at each moment.</remarks>
public sealed class ServerCrashTrial() : OnlineFixture(TimeSpan.FromSeconds(10), 6, ("winRoundsCount", 2), ("maxRoundsCount", 3))
{
    private static readonly int Crashes = int.Parse(Environment.GetEnvironmentVariable("KESH_CRASHES") ?? "1");

    /// <param name="moment">
    /// Beginning of the line that a game reports before the server stops. If it is empty, the server stops soon after
    /// the search for opponents has begun.
    /// </param>
    /// <param name="longest">Maximum time from that moment to the stop, in real seconds.</param>
    [Theory(Explicit = true)]
    [InlineData(FightMode.Duel, "", 1)]
    [InlineData(FightMode.Duel, "room OnCreatedRoom", 0.5)]
    [InlineData(FightMode.Duel, "intro", 0.5)]
    [InlineData(FightMode.Duel, "preparation", 1)]
    [InlineData(FightMode.Duel, "fight", 1.5)]
    [InlineData(FightMode.Duel, "end", 0.3)]
    [InlineData(FightMode.Duel, "result", 0.5)]
    [InlineData(FightMode.Coop, "", 1)]
    [InlineData(FightMode.Coop, "room OnCreatedRoom", 0.5)]
    [InlineData(FightMode.Coop, "intro", 0.5)]
    [InlineData(FightMode.Coop, "preparation", 1)]
    [InlineData(FightMode.Coop, "fight", 1.5)]
    [InlineData(FightMode.Coop, "end", 0.3)]
    [InlineData(FightMode.Coop, "result", 0.5)]
    public void A_restart_of_the_server_during_a_battle_costs_players_nothing(FightMode mode, string moment, double longest)
    {
        PlayerProcess[] players = [Start("anna"), Start("ben")];
        var homes = 1;
        for (var i = 1; i <= Crashes; i++)
        {
            var before = Array.ConvertAll(players, player => player.WaitForHome(homes));
            var results = Array.ConvertAll(players, static player => player.Count("result"));
            var seen = players.Sum(player => player.Count(moment));
            Array.ForEach(players, player => player.Fight(mode));
            if (moment.Length > 0)
            {
                players[0].WaitUntil(moment, () => players.Sum(player => player.Count(moment)) > seen);
            }

            Thread.Sleep(TimeSpan.FromSeconds(Random.Shared.NextDouble() * longest));
            RestartServer(Random.Shared.NextDouble() * 3);
            homes++;
            for (var p = 0; p < players.Length; p++)
            {
                var after = players[p].WaitForHome(homes);
                var told = players[p].Count("result") - results[p];
                Assert.True(
                    after.Fights == before[p].Fights + told && after.Gold >= before[p].Gold && (told > 0 || after.Rating == before[p].Rating),
                    $"{i}: {before[p]} became {after}, with {told} results\n{Describe()}");
            }
        }
    }
}
