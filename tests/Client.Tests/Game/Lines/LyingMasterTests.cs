namespace Kesh.Client.Tests.Game.Lines;

/// <summary>One of two players has changed his game, and is the room's master. The other's game doesn't believe what can't be.</summary>
public sealed class LyingMasterTests : IDisposable
{
    private readonly SeveralGames _games = new(2, 3, ("winRoundsCount", 2), ("maxRoundsCount", 3));

    public void Dispose() => _games.Dispose();

    [Fact]
    public void Nobody_loses_by_what_a_master_makes_up()
    {
        foreach (var lie in (string[])["wins at once", "fields giants", "swells his hand", "never ends a preparation", "never ends a fight"])
        {
            Array.ForEach(_games.Players, player => player.Thread.Run(() => player.Game.Do($"lie: {lie}")));
            var told = _games.Fight("duel");
            var (liar, honest) = told[0].Contains("at master") ? (told[0], told[1]) : (told[1], told[0]);
            Assert.True(liar.Contains($"lied: {lie}"), $"{lie}: he didn't\n{_games.Describe()}");
            Check(lie, honest);
        }
    }

    private void Check(string lie, string[] honest)
    {
        var rounds = honest.Count(static line => line.StartsWith("end", StringComparison.Ordinal));
        Assert.True(rounds >= 2, $"{lie}: his battle was over after {rounds} rounds\n{_games.Describe()}");
        Assert.DoesNotContain(honest, static line => line.StartsWith("fight", StringComparison.Ordinal) && line.Contains(":30@", StringComparison.Ordinal));
        var isReplaced = honest.Any(static line => line.StartsWith("bot for", StringComparison.Ordinal));
        Assert.True(isReplaced || !lie.StartsWith("never", StringComparison.Ordinal), $"{lie}: nobody went on without him\n{_games.Describe()}");
    }
}
