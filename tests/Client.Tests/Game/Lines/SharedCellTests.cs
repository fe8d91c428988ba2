namespace Kesh.Client.Tests.Game.Lines;

public sealed class SharedCellTests
{
    /// <summary>
    /// The lines are slow, and partners want the same cell. One takes it at the end of their turn, and the other at the
    /// beginning of theirs.
    /// </summary>
    [Fact]
    public void All_units_fight_even_if_partners_take_the_same_cell_at_once()
    {
        using var games = new SeveralGames(4, seed: 1);
        foreach (var (i, player) in games.Players.Index())
        {
            player.Line.Delay = 0.02 + (i * 0.2);
            player.Thread.Run(() => player.Game.Do("compete for a cell"));
        }

        var told = games.Fight("coop", isEnough: () => games.Players.All(static player => player.Game.Told.Count(IsFight) == 2));
        Assert.True(Trial.SawTheSame(told) && Trial.GetStrange(told) is [], Trial.Describe(told));

        static bool IsFight(string line) => line.StartsWith("fight", StringComparison.Ordinal);
    }
}
