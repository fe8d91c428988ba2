/*
 * Checks who is put into a battle together, when bots step in, and how battles between players are
 * counted. The matchmaker, the list of room guests and the server share one clock that only the
 * tests move, and nobody is matched by the passing of time until a test calls MatchAll. A typical
 * test logs in several devices, lets them search through Ask, moves the clock, calls MatchAll and
 * looks for the match among the messages of each link with FindMatch. Accounts get their numbers
 * in the order of their first login, starting at 1000, and many expected values rely on this.
 */
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Commands;
using Kesh.Server.Commands.Fights;
using Kesh.Server.Game;
using Kesh.Server.Rooms;
using Kesh.Testing;

namespace Kesh.Server;

public sealed class MatchmakerTests : IDisposable
{
    /// <summary>
    /// How long a player waits for others before bots take the empty seats.
    /// </summary>
    private static readonly TimeSpan SearchTime = TimeSpan.FromSeconds(10);
    /// <summary>
    /// The shorter wait for a player who is the only one on the server. It must stay below half the
    /// search time, or the test of the bot would no longer tell the two waits apart.
    /// </summary>
    private static readonly TimeSpan LoneTime = TimeSpan.FromSeconds(2);

    private readonly SteppedClock _clock = new();
    private readonly AccountStore _accounts = new(null);
    private readonly Matchmaker _matchmaker;
    private readonly RoomGuests _guests;
    private readonly GameServer _server;
    /// <summary>
    /// Counts on across all links, so no two requests of a test have the same number.
    /// </summary>
    private int _number;

    public MatchmakerTests()
    {
        var storage = SmallContent.Create();
        _guests = new RoomGuests(_clock);
        _matchmaker = new Matchmaker(storage, _guests, _clock, SearchTime, LoneTime);
        _server = new GameServer(_accounts, AllCommands.Create(storage, _matchmaker), new PlayerRules(storage), _clock);
        // The server needs commands that already know the matchmaker, and the matchmaker needs the
        // server. Handing over the server last resolves this circle.
        _matchmaker.Open(_server);
    }

    public void Dispose() => _server.Dispose();

    [Fact]
    public void Two_players_who_search_get_the_same_room_and_only_they_may_enter()
    {
        // The logins give anna 1000, ben 1001 and carl 1002. Carl never searches, so he must not
        // be let into the room.
        var (anna, ben, _) = (LogIn("anna"), LogIn("ben"), LogIn("carl"));
        Ask(anna, "matchingStart");
        // Searching twice must not match anna with herself.
        Ask(anna, "matchingStart");
        Assert.Null(FindMatch(anna));
        Ask(ben, "matchingStart");
        _matchmaker.MatchAll();
        Assert.NotNull(FindMatch(ben));
        Assert.Equal(FindMatch(anna)!.Dump(), FindMatch(ben)!.Dump());
        var seats = FindMatch(anna)!["players"];
        Assert.Equal([(1000, 0, 1), (1001, 0, 2)], ((string[])["0", "1"]).Select(key =>
            (seats[key].GetInt("uid"), seats[key].GetInt("botId"), seats[key].GetInt("teamId"))));

        // The opponent's cards, rating and castle must come from the server's own data, because the opponent's game
        // could lie about them.
        var state = _accounts.Find(1001)!.State;
        Assert.Equal(state["cards"].Content.Keys, seats["1"]["cards"].Content.Keys);
        Assert.Equal((state.GetInt("ratingMax"), state.GetInt("castleLevel")), (seats["1"].GetInt("ratingMax"), seats["1"].GetInt("castleLevel")));
        var room = FindMatch(anna)!.GetString("roomId");
        Assert.Equal([true, true, false], new long[] { 1000, 1001, 1002 }.Select(uid => _guests.IsInvited(room, uid)));
        // Once the match is made, it is too late to cancel, because the opponent has already been
        // told.
        Assert.Equal("ALREADY_MATCHED", Ask(anna, "matchingCancel").GetString("err"));
    }

    [Fact]
    public void The_log_tells_how_many_players_are_online_and_counts_a_battle_of_two_players_once()
    {
        using var log = new CapturedLog();
        var headcount = new Headcount(_server);
        // Takes a first count while nobody is online, which must not appear in the log.
        headcount.Take(new Dictionary<long, string>());
        var players = new[] { "anna", "ben", "carl", "dora" }.Select(name => LogIn(name)).ToArray();
        // Dora is online but doesn't fight, so the numbers of players and battles differ.
        foreach (var player in players.Take(3))
        {
            Ask(player, "fightStarted", ("type", "coop"));
        }

        // Anna and ben share a room and count as one battle, and carl's own battle makes two. The
        // second pass changes nothing and must not write another line.
        for (var i = 0; i < 2; i++)
        {
            headcount.Take(new Dictionary<long, string> { [1000] = "coop-1", [1001] = "coop-1" });
        }

        // With carl's battle finished and dora gone, 3 players and the one shared battle are left.
        Ask(players[2], "fightFinish", ("type", "coop"), ("battleResult", (int)FightResultType.Victory));
        _server.Leave(players[3]);
        headcount.Take(new Dictionary<long, string> { [1000] = "coop-1", [1001] = "coop-1" });
        Assert.Equal(["#server# Players online: 4, battles: 2", "#server# Players online: 3, battles: 1"], log.Lines);
    }

    /// <summary>
    /// If the connection between two players breaks, each can win against a bot that takes the other's place.
    /// </summary>
    [Fact]
    public void Two_players_who_both_claim_to_have_won_a_duel_both_get_a_victory()
    {
        TestLink[] players = [LogIn("anna"), LogIn("ben")];
        Array.ForEach(players, link => Ask(link, "matchingStart"));
        _matchmaker.MatchAll();
        Assert.NotNull(FindMatch(players[1]));
        for (var i = 0; i < 2; i++)
        {
            // Names the other player: 1001 for anna, whose index is 0, and 1000 for ben.
            var opponent = 1001 - i;
            foreach (var name in (string[])["fightStarted", "fightFinish"])
            {
                players[i].Ask(name, ++_number, message => (message["type"], message["opponentUid"], message["battleResult"]) = ("duel", opponent, 1));
            }
        }

        Assert.Equal([1, 1], new long[] { 1000, 1001 }.Select(uid => _accounts.Find(uid)!.State.GetInt("winCount")));
    }

    [Fact]
    public void A_player_without_an_opponent_gets_a_bot_after_a_while()
    {
        // Ben doesn't search, but because he is online, anna isn't alone and has to wait for the
        // full search time.
        var (anna, _) = (LogIn("anna"), LogIn("ben"));
        Ask(anna, "matchingStart");
        // 5 seconds are longer than the 2 seconds for a lone player, so a match here would mean
        // that the wrong wait was used.
        _clock.Now += SearchTime / 2;
        _matchmaker.MatchAll();
        Assert.Null(FindMatch(anna));
        _clock.Now += SearchTime / 2;
        _matchmaker.MatchAll();
        Assert.NotNull(FindMatch(anna));
        Assert.Equal(SmallContent.Bot, FindMatch(anna)!["players"]["1"].GetInt("botId"));
    }

    [Theory]
    [InlineData("cancels")]
    [InlineData("starts anew")]
    [InlineData("has another version")]
    [InlineData("has other content")]
    [InlineData("has other animations")]
    [InlineData("reports no animations")]
    public void A_player_who_has_left_the_search_or_has_another_version_is_not_matched(string what)
    {
        // In the first two cases, ben is a fitting opponent and anna leaves the search. In the
        // others, both search, but ben's game differs in one point.
        var (anna, ben) = (LogIn("anna"), what switch
        {
            "has another version" => LogIn("ben", version: "2"),
            "has other content" => LogIn("ben", content: "8"),
            "has other animations" => LogIn("ben", animations: "b"),
            "reports no animations" => LogIn("ben", animations: null),
            _ => LogIn("ben"),
        });
        Ask(anna, "matchingStart");
        switch (what)
        {
            case "cancels":
                Assert.False(Ask(anna, "matchingCancel").ContainsKey("err"));
                break;
            case "starts anew":
                // The same device leads to the same account, but the new login has to end the
                // search of the old link. From here on, only the new link is examined.
                anna = LogIn("anna");
                break;
        }

        Ask(ben, "matchingStart");
        // 6 seconds are less than the search time, so no bot can step in yet, and any match would
        // be one between anna and ben.
        _clock.Now += SearchTime * 0.6;
        _matchmaker.MatchAll();
        Assert.Null(FindMatch(anna));
        Assert.Null(FindMatch(ben));
    }

    /// <summary>Earlier versions of the game don't report the lengths of their animations.</summary>
    [Fact]
    public void Two_players_with_old_games_are_matched()
    {
        // Two missing reports count as equal, while one missing report, as in the test above,
        // rules out a match.
        var (anna, ben) = (LogIn("anna", animations: null), LogIn("ben", animations: null));
        Ask(anna, "matchingStart");
        Ask(ben, "matchingStart");
        _matchmaker.MatchAll();
        Assert.NotNull(FindMatch(anna));
        Assert.Equal(FindMatch(anna)!.Dump(), FindMatch(ben)?.Dump());
    }

    /// <summary>
    /// When the search time is over, bots take the empty seats. The expected text contains the player's id, team and
    /// place for each seat.
    /// </summary>
    [Theory]
    [InlineData(2, "1000/1/0 1001/1/1 2/2/0 3/2/1")]
    [InlineData(3, "1000/1/0 1001/1/1 1002/2/0 2/2/1")]
    [InlineData(4, "1000/1/0 1001/1/1 1002/2/0 1003/2/1")]
    public void Co_op_battles_have_four_seats_and_bots_fill_the_empty_ones(int players, string seats)
    {
        var links = ((string[])["anna", "ben", "carl", "dora", "emil"]).Select(name => LogIn(name)).ToArray();
        // Emil searches for a duel at the same time and must not get a seat in the co-op battle.
        Ask(links[4], "matchingStart");
        foreach (var link in links[..players])
        {
            Ask(link, "matchingCoopStart");
        }

        // Four players fill the battle, so it starts without any waiting. Fewer must first get
        // nothing and then wait until the search time is over.
        if (players < 4)
        {
            _matchmaker.MatchAll();
            Assert.Null(FindMatch(links[0], "matchingCoopSuccess"));
            _clock.Now += SearchTime;
        }

        _matchmaker.MatchAll();
        var match = FindMatch(links[0], "matchingCoopSuccess")!;
        Assert.All(links[..players], link => Assert.Equal(match.Dump(), FindMatch(link, "matchingCoopSuccess")!.Dump()));
        // Players sit in the order in which they searched, the first two in team 1 and the others
        // in team 2. The place counts from 0 within a team. Bots are numbered from 2 on, whichever
        // seat they take: with three players, the only bot has the number 2 in the last seat.
        Assert.Equal(seats, string.Join(' ', ((string[])["0", "1", "2", "3"]).Select(key => match["players"][key])
            .Select(static seat => $"{seat.GetInt("uid")}/{seat.GetInt("teamId")}/{seat.GetInt("order")}")));
        Assert.Equal(4 - players, match["players"].Content.Count(static seat => seat.Value.GetInt("botId") == SmallContent.Bot));
        // A link's index plus 1000 is its player's number. The count includes emil and those who
        // didn't search, so it also fails if one of them is invited.
        Assert.Equal(players, links.Index().Count(link => _guests.IsInvited(match.GetString("roomId"), 1000 + link.Index)));
    }

    [Fact]
    public void A_player_alone_on_the_server_can_cancel_the_search_or_is_matched_with_one_who_arrives()
    {
        var anna = LogIn("anna");
        Ask(anna, "matchingStart");
        Assert.False(Ask(anna, "matchingCancel").ContainsKey("err"));
        // Without the cancellation, this wait would be long enough to give anna a bot.
        _clock.Now += LoneTime;
        _matchmaker.MatchAll();
        Assert.Null(FindMatch(anna));

        Ask(anna, "matchingStart");
        // 1.8 of the 2 seconds have passed, so no bot has taken the seat yet when ben arrives.
        _clock.Now += LoneTime * 0.9;
        var ben = LogIn("ben");
        Ask(ben, "matchingStart");
        _matchmaker.MatchAll();
        Assert.NotNull(FindMatch(ben));
        Assert.Equal(FindMatch(anna)?.Dump(), FindMatch(ben)!.Dump());
    }

    [Fact]
    public void A_player_alone_on_the_server_soon_gets_a_co_op_battle_unless_they_cancel()
    {
        var anna = LogIn("anna");
        Ask(anna, "matchingCoopStart");
        _clock.Now += LoneTime;
        _matchmaker.MatchAll();
        Assert.NotNull(FindMatch(anna, "matchingCoopSuccess"));
        var ben = LogIn("ben");
        Ask(ben, "matchingCoopStart");
        Assert.False(Ask(ben, "matchingCoopCancel").ContainsKey("err"));
        // Anna is still online, so ben isn't alone. Only after the full search time does a missing
        // match prove that his cancellation worked.
        _clock.Now += SearchTime;
        _matchmaker.MatchAll();
        Assert.Null(FindMatch(ben, "matchingCoopSuccess"));
    }

    /// <summary>
    /// Looks through the events of all messages that the link has received so far and returns the
    /// data of the first match, or null if there is none. A later match of the same kind on the
    /// same link would stay hidden behind the first.
    /// </summary>
    private static Amf? FindMatch(TestLink link, string name = "matchingSuccess") =>
        link.Messages.SelectMany(static message => message["ev"].ToList()).FirstOrDefault(e => e.GetString("ec") == name)?["data"];

    /// <summary>
    /// Logs in by hand instead of through a TestPlayer, so that several players can share one
    /// server. With the default values, all games fit together, and a test changes just the one
    /// that should keep players apart.
    /// </summary>
    private TestLink LogIn(string device, string version = "1", string content = "7", string? animations = "a")
    {
        var (uid, key) = _server.Login(device);
        var link = new TestLink(_server);
        var login = new Amf { ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = $"{uid}", ["key"] = key, ["version"] = version, ["v"] = content };
        // A missing report has to be left out of the message altogether, as old games do.
        if (animations != null)
        {
            login["animations"] = animations;
        }

        link.Send(login);
        return link;
    }

    /// <summary>
    /// Writes the fields into the message before it is sent, so a field with the name of a standard
    /// one replaces it.
    /// </summary>
    private Amf Ask(TestLink link, string name, params (string Key, Amf Value)[] fields) =>
        link.Ask(name, ++_number, message => Array.ForEach(fields, field => message[field.Key] = field.Value));
}
