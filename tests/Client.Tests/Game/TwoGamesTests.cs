using Kesh.Client.Tests.Game.Online;
using Kesh.Testing;

namespace Kesh.Client.Tests.Game;

/// <summary>Plays short duels between two whole games. The folder Online contains longer tests.</summary>
/// <remarks>
/// The games run 15 times faster than real time, and a busy machine may be slow to start them. So all time limits are
/// long: otherwise, a player could get a bot as opponent or count as gone just because a game is slow.
/// </remarks>
public sealed class TwoGamesTests() : OnlineFixture(
    TimeSpan.FromHours(1), 15,
    ("winRoundsCount", 2), ("maxRoundsCount", 2), ("disconnectTimeout", 120_000), ("roomWaitingTime", 300), ("fallbackTimer", 600))
{
    [Fact]
    public void Both_games_see_the_same_duel_on_a_bad_line_and_a_crash_of_the_master_doesnt_harm_the_other()
    {
        using var relay = new UdpRelay(Server.RoomPort) { Delay = (int)(100 / Speed), Loss = 2 };
        var (anna, ben) = (Start("anna"), Start("ben", relay.Port));
        anna.WaitFor("home");
        ben.WaitFor("home");
        Meet(anna, ben);
        Assert.Equal(anna.WaitFor("result"), ben.WaitFor("result"));
        anna.WaitFor("home", 2);
        ben.WaitFor("home", 2);

        var (master, other) = Meet(anna, ben);
        master.WaitFor("fight", master.Count("fight") + 1);
        master.Kill();
        Server.MissInRooms(master.WaitForHome(1).Uid);
        other.WaitFor("bot for");
        other.WaitFor("result", 2);
        Assert.Equal(2, other.WaitForHome(3).Fights);
        AssertNoErrors([anna, ben]);
    }
}
