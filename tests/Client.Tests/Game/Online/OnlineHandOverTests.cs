namespace Kesh.Client.Tests.Game.Online;

/// <summary>Slowly enough that the others notice in time, and don't begin anew without each other.</summary>
public sealed class OnlineHandOverTests() : OnlineFixture(TimeSpan.FromSeconds(10), speed: 1.5)
{
    /// <summary>Nobody has seen a round yet: the next master begins the first one.</summary>
    [Fact(Explicit = true)]
    public void The_master_can_leave_before_the_first_round()
    {
        var players = StartFight(Names, Crash.AtIntro);
        players.ForEach(static player => player.WaitFor("intro"));
        players.RemoveAll(static player => player.IsMaster);
        Assert.InRange(WaitForSameResult(players).Split(',').Length, 3, 7);
    }
}
