namespace Kesh.Client.Tests.Game.Online;

/// <summary>
/// The master of a co-op battle crashes during the intro. The rooms' server notices this only after ten real seconds,
/// so the games run more slowly than in other tests. Otherwise, the other players would give up the battle first.
/// </summary>
public sealed class OnlineHandOverTests() : OnlineFixture(TimeSpan.FromSeconds(10), speed: 1.5)
{
    /// <summary>The master has left before any round began, so the next master must start the first round.</summary>
    [Fact(Explicit = true)]
    public void The_master_can_leave_before_the_first_round()
    {
        var players = StartFight(Names, Crash.AtIntro);
        players.ForEach(static player => player.WaitFor("intro"));
        players.RemoveAll(static player => player.IsMaster);
        Assert.InRange(WaitForSameResult(players).Split(',').Length, 3, 7);
    }
}
