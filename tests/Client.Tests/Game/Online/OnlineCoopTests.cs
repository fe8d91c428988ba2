using Kesh.Content;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>Two against two, by whole games at one server. Bots take the seats for which nobody comes.</summary>
public sealed class OnlineCoopTests() : OnlineFixture(TimeSpan.FromSeconds(10))
{
    /// <summary>Real seconds that a whole fight may take.</summary>
    private const double Patience = 240;

    private static readonly string[] Names = ["anna", "ben", "carla", "dan"];

    [Theory(Explicit = true)]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(4)]
    public void All_agree_on_every_round(int people)
    {
        var players = StartFight(people);
        var results = players.ConvertAll(static player => player.WaitFor("result", 1, Patience));
        Assert.True(results.Distinct().Count() == 1, Describe());
        players.ForEach(static player => player.WaitFor("home", 2));
        AssertNoErrors(players);
    }

    /// <summary>Whether or not he was the master.</summary>
    [Theory(Explicit = true)]
    [InlineData("preparation 0", true)]
    [InlineData("preparation 1", false)]
    [InlineData("fight", true)]
    [InlineData("end", true)]
    public void A_bot_takes_the_seat_of_who_leaves(string moment, bool isMaster)
    {
        var players = StartFight(Names.Length);
        players.ForEach(static player => player.WaitFor("room OnJoinedRoom"));
        var leaver = players.Find(player => isMaster == player.IsMaster)!;
        leaver.WaitFor(moment, 1, Patience);
        leaver.Kill();
        players.Remove(leaver);
        var results = players.ConvertAll(static player => player.WaitFor("result", 1, Patience));
        Assert.True(results.Distinct().Count() == 1, Describe());
        players.ForEach(static player => player.WaitFor("home", 2));
        AssertNoErrors(players);
    }

    /// <summary>Nobody has seen a round yet: the next master begins the first one.</summary>
    [Fact(Explicit = true)]
    public void The_master_can_leave_before_the_first_round()
    {
        var players = StartFight([.. Names.Select(name => Start(name, endsAtIntro: true))]);
        players.ForEach(static player => player.WaitFor("intro"));
        players.RemoveAll(static player => player.IsMaster);
        var results = players.ConvertAll(static player => player.WaitFor("result", 1, Patience));
        Assert.True(results.Distinct().Count() == 1, Describe());
        Assert.InRange(results[0].Split(',').Length, 3, 7);
        players.ForEach(static player => player.WaitFor("home", 2));
        AssertNoErrors(players);
    }

    private List<PlayerProcess> StartFight(int people) => StartFight([.. Names.Take(people).Select(name => Start(name))]);

    private static List<PlayerProcess> StartFight(List<PlayerProcess> players)
    {
        players.ForEach(static player => player.WaitFor("home"));
        players.ForEach(static player => player.Fight(FightMode.Coop));
        return players;
    }
}
