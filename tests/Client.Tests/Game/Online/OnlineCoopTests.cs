/*
 * Games are started with StartFight, and WaitForSameResult then checks that those still in the
 * list agree, come home and log no errors. Two of the tests first take one game out of the battle.
 */
namespace Kesh.Client.Tests.Game.Online;

/// <summary>Co-op battles of whole games at one server. Bots take the seats for which no player comes.</summary>
public sealed class OnlineCoopTests() : OnlineFixture(TimeSpan.FromSeconds(10))
{
    [Theory(Explicit = true)]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(4)]
    public void All_games_of_a_coop_battle_agree_on_every_round(int people)
    {
        var players = StartFight(Names.Take(people));
        WaitForSameResult(players);
    }

    [Theory(Explicit = true)]
    [InlineData("preparation 0", true)]
    [InlineData("preparation 1", false)]
    [InlineData("fight", true)]
    [InlineData("end", true)]
    public void A_bot_takes_the_seat_of_a_player_who_leaves(string moment, bool isMaster)
    {
        var players = StartFight(Names);
        // The choice below depends on who is the master, which is settled only in the room.
        players.ForEach(static player => player.WaitFor("room OnJoinedRoom"));
        var leaver = players.Find(player => isMaster == player.IsMaster)!;
        leaver.WaitFor(moment, 1, 120);
        leaver.Kill();
        // WaitForSameResult waits for each listed player, and a killed game can't come home.
        players.Remove(leaver);
        WaitForSameResult(players);
    }

    [Fact(Explicit = true)]
    public void A_coop_battle_continues_without_a_master_that_hangs()
    {
        // Both games get this order because the master isn't known yet; only the master's hangs.
        var players = StartFight(Names.Take(2), Crash.Stuck);
        players.ForEach(static player => player.WaitFor("room OnJoinedRoom"));
        // One of two players remains, so this checks that they finish, not that results match.
        players.RemoveAll(static player => player.IsMaster);
        WaitForSameResult(players);
    }
}
