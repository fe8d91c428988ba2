namespace Kesh.Client.Tests.Game.Lines;

public sealed class LeftBeginningTests
{
    /// <summary>
    /// The opponent leaves while the battle is still loading. The room reports this at once, so the player must not
    /// wait half a minute for them.
    /// </summary>
    [Fact]
    public void A_player_whose_opponent_leaves_during_loading_soon_has_another_duel()
    {
        using var games = new SeveralGames(2, seed: 1);
        var (leaver, other) = (games.Players[0], games.Players[1]);
        leaver.Do("load for 20");
        games.DoAll("duel");
        games.Until(() => other.Game.Told is [.., "at the battle"], "the battle");
        games.Step(120);
        Assert.Equal("at the battle", other.Game.Told[^1]);

        leaver.Close();
        games.Until(() => other.Game.Told.Contains("round 0"), "another duel", seconds: 10);
        Assert.DoesNotContain(other.Game.Told, static line => line.StartsWith("broken", StringComparison.Ordinal));
    }
}
