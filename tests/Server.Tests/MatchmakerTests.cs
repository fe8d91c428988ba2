using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Commands;
using Kesh.Server.Commands.Fights;
using Kesh.Server.Game;
using Kesh.Server.Rooms;

namespace Kesh.Server;

public sealed class MatchmakerTests : IDisposable
{
    private static readonly TimeSpan SearchTime = TimeSpan.FromSeconds(10);

    private readonly TestPlayer.SteppedClock _clock = new();
    private readonly AccountStore _accounts = new(null);
    private readonly Matchmaker _matchmaker;
    private readonly RoomGuests _guests;
    private readonly GameServer _server;
    private int _number;

    public MatchmakerTests()
    {
        var storage = SmallContent.Create();
        _guests = new RoomGuests(_clock);
        _matchmaker = new Matchmaker(storage, _guests, _clock, SearchTime);
        _server = new GameServer(_accounts, AllCommands.Create(storage, _matchmaker), new PlayerRules(storage), _clock);
        _matchmaker.Open(_server);
    }

    public void Dispose()
    {
        _matchmaker.Dispose();
        _server.Dispose();
    }

    [Fact]
    public void Two_who_search_get_the_same_room_and_only_they_are_let_in()
    {
        var (anna, ben, _) = (LogIn("anna"), LogIn("ben"), LogIn("carl"));
        Ask(anna, "matchingStart");
        Ask(anna, "matchingStart");
        Assert.Null(FindMatch(anna));
        Ask(ben, "matchingStart");
        Until(() => FindMatch(ben) != null);
        Assert.Equal(FindMatch(anna)!.Dump(), FindMatch(ben)!.Dump());
        var seats = FindMatch(anna)!["players"];
        Assert.Equal([(1000, 0, 1), (1001, 0, 2)], ((string[])["0", "1"]).Select(key =>
            (seats[key].GetInt("uid"), seats[key].GetInt("botId"), seats[key].GetInt("teamId"))));
        var room = FindMatch(anna)!.GetString("roomId");
        Assert.Equal([true, true, false], new long[] { 1000, 1001, 1002 }.Select(uid => _guests.IsInvited(room, uid)));
        Assert.Equal("ALREADY_MATCHED", Ask(anna, "matchingCancel").GetString("err"));
    }

    [Fact]
    public void Who_finds_nobody_gets_a_bot_after_a_while()
    {
        var (anna, _) = (LogIn("anna"), LogIn("ben"));
        Ask(anna, "matchingStart");
        _clock.Now += SearchTime / 2;
        Rest();
        Assert.Null(FindMatch(anna));
        _clock.Now += SearchTime / 2;
        Until(() => FindMatch(anna) != null);
        Assert.Equal(SmallContent.Bot, FindMatch(anna)!["players"]["1"].GetInt("botId"));
    }

    [Theory]
    [InlineData("cancels")]
    [InlineData("starts anew")]
    [InlineData("has another version")]
    public void Nobody_is_matched_with_somebody_who(string what)
    {
        var (anna, ben) = (LogIn("anna"), LogIn("ben", what == "has another version" ? "2" : "1"));
        Ask(anna, "matchingStart");
        switch (what)
        {
            case "cancels":
                Assert.False(Ask(anna, "matchingCancel").ContainsKey("err"));
                break;
            case "starts anew":
                anna = LogIn("anna");
                break;
        }

        Ask(ben, "matchingStart");
        _clock.Now += SearchTime * 0.6;
        Rest();
        Assert.Null(FindMatch(anna));
        Assert.Null(FindMatch(ben));
    }

    private static Amf? FindMatch(TestLink link)
    {
        lock (link)
        {
            return link.Messages.ToArray().SelectMany(static message => message["ev"].ToList())
                .FirstOrDefault(static e => e.GetString("ec") == "matchingSuccess")?["data"];
        }
    }

    private static void Until(Func<bool> condition) => Assert.True(SpinWait.SpinUntil(condition, TimeSpan.FromSeconds(10)));

    /// <summary>Long enough for the next round of matching.</summary>
    private static void Rest() => Thread.Sleep(500);

    private TestLink LogIn(string device, string version = "1")
    {
        var (uid, key) = _server.Login(device);
        var link = new TestLink(_server);
        link.Send(new Amf { ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = $"{uid}", ["key"] = key, ["version"] = version });
        return link;
    }

    private Amf Ask(TestLink link, string name) => link.Ask(name, ++_number);
}
