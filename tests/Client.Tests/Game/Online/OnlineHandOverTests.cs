namespace Kesh.Client.Tests.Game.Online;

/// <summary>
/// A co-op battle whose master crashes during the intro. Time runs slowly here, so that the others notice the loss
/// before they give up on each other.
/// </summary>
public sealed class OnlineHandOverTests() : OnlineFixture(TimeSpan.FromSeconds(10), speed: 1.5)
{
    /// <summary>No player has seen a round yet, so the next master starts the first one.</summary>
    [Fact(Explicit = true)]
    public void The_master_can_leave_before_the_first_round()
    {
        var players = StartFight(Names, Crash.AtIntro);
        players.ForEach(static player => player.WaitFor("intro"));
        players.RemoveAll(static player => player.IsMaster);
        Assert.InRange(WaitForSameResult(players).Split(',').Length, 3, 7);
    }
}
