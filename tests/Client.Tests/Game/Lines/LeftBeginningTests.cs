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

    /// <summary>The other player gets a bot instead, and reads that. They neither wait nor play alone.</summary>
    [Theory]
    [InlineData("duel")]
    [InlineData("coop")]
    public void A_player_who_is_still_loading_when_another_leaves_soon_has_the_same_battle(string mode)
    {
        using var games = new SeveralGames(2, seed: 1);
        var (leaver, other) = (games.Players[0], games.Players[1]);
        other.Do("load for 10");
        games.DoAll(mode);
        games.Until(() => leaver.Game.Told is [.., "at the battle"], "the battle");
        games.Step(120);
        leaver.Close();
        games.Until(() => other.Game.Told.Contains("round 0"), "the first round", seconds: 20);
        Assert.Single(other.Game.Told, static line => line.StartsWith("notice", StringComparison.Ordinal));
        Assert.Empty(Trial.GetStrange([[.. other.Game.Told]], "bot for", "notice"));
    }

    /// <summary>
    /// One of the players who stay has a slow line. The master leaves while this player is still loading, or a moment
    /// later, while the next master's game stands still.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Players_have_the_same_coop_battle_if_its_master_leaves_before_all_are_ready(bool hasLoaded)
    {
        using var games = new SeveralGames(3, seed: 1);
        var late = games.Players[^1];
        late.Line.Delay = 620;
        late.Do("load for 5");
        games.DoAll("coop");
        var here = hasLoaded ? games.Players : games.Players[..^1];
        games.Until(() => here.All(static player => player.Game.Told is [.., "at the battle"]), "the battle");
        var leaver = games.Players.First(static player => player.Game.IsMaster);
        var next = games.Players.First(player => player != leaver);
        next.IsAsleep = hasLoaded;
        games.Step((int)(1.2 / SeveralGames.FrameSeconds));
        leaver.Close();
        games.Step((int)(1 / SeveralGames.FrameSeconds));
        next.IsAsleep = false;
        SeveralGames.Seat[] others = [next, late];
        games.Until(() => others.All(static player => Trial.Has([.. player.Game.Told], "end")), "the end of the first round", seconds: 150);
        List<string[]> told = [.. others.Select(static player => player.Game.Told.ToArray())];
        Assert.True(Trial.SawTheSame(told) && Trial.GetStrange(told, "notice") is [], Trial.Describe(told));
    }
}
