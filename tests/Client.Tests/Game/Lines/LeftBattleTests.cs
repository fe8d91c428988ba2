namespace Kesh.Client.Tests.Game.Lines;

/// <summary>Players must be told when another player has left the battle.</summary>
public sealed class LeftBattleTests
{
    /// <summary>
    /// In the first two rounds of the co-op battle, partners want the same cell. One takes it at the end of their turn,
    /// and the other at the beginning of theirs. Their lines are slow, so they don't see each other's unit in time. All
    /// units must fight anyway.
    /// </summary>
    [Theory]
    [InlineData("duel", 2, "round 0")]
    [InlineData("coop", 4, "round 2")]
    public void All_units_fight_until_a_players_game_is_gone_and_then_the_others_read_once_that_a_bot_replaces_the_player(
        string mode, int people, string lastRound)
    {
        using var games = new SeveralGames(people, seed: 1);
        foreach (var (i, player) in games.Players.Index().Where(_ => mode == "coop"))
        {
            player.Line.Delay = 20 + (i * 200);
            player.Do("compete for a cell");
        }

        var leaver = games.Players[^1];
        var partner = $"notice: {games.Content.GetPhrase("Battle_partner_left")}";
        var told = games.Fight(mode, LoseLine, () => games.Players[..^1].All(player => GetTakeovers(player.Game.Told).Length > 0));
        var before = told.ConvertAll(lines => lines.TakeWhile(line => line != lastRound).ToArray());
        Assert.True(Trial.SawTheSame(before) && Trial.GetStrange(before) is [], Trial.Describe(before));
        Assert.All(told[..^1], lines => Assert.Single(GetTakeovers(lines)));
        Assert.Equal(people == 4 ? 1 : 0, told.SelectMany(GetTakeovers).Count(line => line == partner));

        string[] GetTakeovers(IEnumerable<string> lines) =>
            [.. GetNotices(lines).Where(line => line == partner || games.Content.IsPhrase("Battle_opponent_left", line["notice: ".Length..]))];

        void LoseLine(double seconds)
        {
            if (!leaver.IsAsleep && leaver.Game.Told.Any(line => line == lastRound))
            {
                leaver.Close();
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
                leaver.Do("give up");
            }
        }
    }

    private static string[] GetNotices(IEnumerable<string> told) =>
        [.. told.Where(static line => line.StartsWith("notice", StringComparison.Ordinal))];
}
