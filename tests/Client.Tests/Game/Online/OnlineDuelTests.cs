using Kesh.Testing;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>
/// Plays duels between two whole games at one server, each in its own process. A relay between a game and its room can
/// delay or drop packets.
/// </summary>
public sealed class OnlineDuelTests() : OnlineFixture(TimeSpan.FromHours(1))
{
    [Fact(Explicit = true)]
    public void Two_players_find_each_other_and_agree_on_every_round()
    {
        using var relay = new UdpRelay(Server.RoomPort) { Delay = (int)(100 / Speed), Loss = 2 };
        var (anna, ben) = (Start("anna"), Start("ben", relay.Port));
        anna.WaitFor("home");
        ben.WaitFor("home");
        anna.Fight();
        ben.Fight();
        var results = (anna.WaitFor("result"), ben.WaitFor("result"));
        Assert.True(results.Item1 == results.Item2, Describe());
        anna.WaitFor("home", 2);
        ben.WaitFor("home", 2);
        AssertNoErrors([anna, ben]);
    }

    /// <summary>
    /// One player is away for too long, and the other one plays on against a bot. The first player's game goes home,
    /// and their defeat is counted when they start the next battle.
    /// </summary>
    [Theory(Explicit = true)]
    [InlineData("loses the network", true)]
    [InlineData("loses the network", false)]
    [InlineData("falls asleep", true)]
    [InlineData("falls asleep", false)]
    public void A_player_who_is_away_for_long_is_replaced_by_a_bot(string what, bool isMasterAway)
    {
        using UdpRelay relay = new(Server.RoomPort), otherRelay = new(Server.RoomPort);
        var (anna, ben) = (Start("anna", relay.Port), Start("ben", otherRelay.Port));
        anna.WaitFor("home");
        ben.WaitFor("home");
        var (master, guest) = Meet(anna, ben);
        var (away, other) = isMasterAway ? (master, guest) : (guest, master);
        away.WaitFor("fight");
        var line = away == anna ? relay : otherRelay;
        if (what == "falls asleep")
        {
            away.Sleep();
        }
        else
        {
            line.IsCut = true;
        }

        other.WaitFor("bot for");
        other.WaitFor("result");
        Assert.Equal(1, other.WaitForHome(2).Fights);
        away.Wake();
        line.IsCut = false;
        Assert.Equal(0, away.WaitForHome(2).Fights);
        var (ofAnna, ofBen) = (anna.Count("result") + 1, ben.Count("result") + 1);
        Meet(anna, ben);
        Assert.Equal(anna.WaitFor("result", ofAnna), ben.WaitFor("result", ofBen));
        Assert.Equal((2, 2), (anna.WaitForHome(3).Fights, ben.WaitForHome(3).Fights));
        AssertNoErrors([other]);
    }

    [Theory(Explicit = true)]
    [InlineData("preparation 0", true)]
    [InlineData("preparation 1", false)]
    [InlineData("fight", true)]
    [InlineData("fight", false)]
    [InlineData("end", true)]
    [InlineData("end", false)]
    [InlineData("result", true)]
    public void A_player_whose_opponent_is_gone_plays_on_against_a_bot_and_gets_a_result(string moment, bool isMasterKilled)
    {
        var (anna, ben) = (Start("anna"), Start("ben"));
        anna.WaitFor("home");
        ben.WaitFor("home");
        anna.Fight();
        ben.Fight();
        anna.WaitFor("room OnJoinedRoom");
        ben.WaitFor("room OnJoinedRoom");
        var (killed, survivor) = anna.IsMaster == isMasterKilled ? (anna, ben) : (ben, anna);
        killed.WaitFor(moment);
        killed.Kill();
        survivor.WaitFor("result");
        Assert.Equal(1, survivor.WaitForHome(2).Fights);
        AssertNoErrors([survivor]);
    }

    /// <summary>
    /// The master starts new rounds only for its own player. After a minute, the other player's game continues alone,
    /// with a bot in the master's place. The master also plays on against a bot.
    /// </summary>
    [Fact(Explicit = true)]
    public void Players_play_on_against_bots_when_the_master_announces_no_rounds()
    {
        PlayerProcess[] players = [Start("anna", keepsRounds: true), Start("ben", keepsRounds: true)];
        Array.ForEach(players, static player => player.WaitFor("home"));
        Meet(players[0], players[1]);
        foreach (var player in players)
        {
            player.WaitFor("result");
            player.WaitFor("bot for");
            player.WaitFor("home", 2);
        }

        // A game that doesn't receive the start of a round doesn't know the cards of that round. It drops squads with
        // such cards and logs an error, which is expected here.
        Assert.DoesNotContain(
            players.SelectMany(static player => player.Lines),
            static line => line.StartsWith("error", StringComparison.Ordinal) && !line.Contains("was dealt no such card", StringComparison.Ordinal));
    }

    /// <summary>
    /// The master's game hangs, but its connection stays alive, so the room doesn't report that the master has left.
    /// When the game runs again, its player continues against a bot.
    /// </summary>
    [Fact(Explicit = true)]
    public void Players_play_on_against_bots_when_the_master_hangs()
    {
        PlayerProcess[] players = [Start("anna", crash: Crash.Stuck), Start("ben", crash: Crash.Stuck)];
        Array.ForEach(players, static player => player.WaitFor("home"));
        Meet(players[0], players[1]);
        foreach (var player in players)
        {
            player.WaitFor("result", seconds: 120);
            player.WaitFor("bot for");
            Assert.Equal(1, player.WaitForHome(2).Fights);
        }

        AssertNoErrors(players);
    }
}
