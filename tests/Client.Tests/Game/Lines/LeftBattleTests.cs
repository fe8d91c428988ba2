namespace Kesh.Client.Tests.Game.Lines;

/// <summary>Players must be told when another player has left the battle.</summary>
public sealed class LeftBattleTests
{
    private const string Takeover = "A bot takes over.";

    [Theory]
    [InlineData("duel", 2)]
    [InlineData("coop", 4)]
    public void All_remaining_players_read_once_that_a_bot_replaces_a_player_whose_game_is_gone(string mode, int people)
    {
        using var games = new SeveralGames(people, seed: 1);
        var leaver = games.Players[^1];
        var told = games.Fight(mode, LoseLine, () => games.Players[..^1].All(static player => GetNotices(player.Game.Told).Length > 0));
        Assert.All(told[..^1], static lines => Assert.EndsWith(Takeover, Assert.Single(GetNotices(lines)), StringComparison.Ordinal));
        Assert.Equal(people == 4 ? 1 : 0, told.SelectMany(GetNotices).Count(static line => line.Contains("Your partner", StringComparison.Ordinal)));

        void LoseLine(double seconds)
        {
            if (!leaver.IsAsleep && leaver.Game.Told.Any(static line => line == "round 0"))
            {
                leaver.IsAsleep = true;
                leaver.Line.Close();
            }
        }
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_player_whose_opponent_gives_up_a_duel_reads_that_with_the_result(bool isByMaster)
    {
        using var games = new SeveralGames(2, seed: 1);
        SeveralGames.Seat? leaver = null;
        var told = games.Fight("duel", GiveUp);
        var leaving = Array.IndexOf(games.Players, leaver);
        Assert.Equal(["notice: won by default"], GetNotices(told[1 - leaving]));
        Assert.Empty(GetNotices(told[leaving]));

        void GiveUp(double seconds)
        {
            if (leaver == null && games.Players.All(static player => player.Game.Told.Contains("round 0")))
            {
                leaver = games.Players.First(player => player.Game.IsMaster == isByMaster);
                leaver.Thread.Run(() => leaver.Game.Do("give up"));
            }
        }
    }

    private static string[] GetNotices(IEnumerable<string> told) =>
        [.. told.Where(static line => line.StartsWith("notice", StringComparison.Ordinal))];
}
