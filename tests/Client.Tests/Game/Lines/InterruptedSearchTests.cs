namespace Kesh.Client.Tests.Game.Lines;

public sealed class InterruptedSearchTests
{
    /// <summary>The games notice only by the click that the host has changed the content, and load it first.</summary>
    [Fact]
    public void Friends_of_a_host_who_has_changed_the_content_meet_after_their_first_click()
    {
        using var games = new SeveralGames(2, seed: 1);
        games.RestartServer(("maxRoundsCount", 3));
        games.DoAll("click on Duel!");
        games.Until(() => games.Players.All(static player => player.Game.IsAmongOthers), "the battle", seconds: 30);
    }
}
