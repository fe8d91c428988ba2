using Kesh.Core.Amf3;
using Kesh.Runtime;
using Kesh.Server.Accounts;
using Kesh.Server.Game;

namespace Kesh.Server;

/// <summary>The server without sockets; every message is encoded and decoded as on the wire.</summary>
public sealed class GameServerTests : IDisposable
{
    private readonly string _file = Path.Combine(Path.GetTempPath(), $"kesh-{Guid.NewGuid():N}.db");
    private readonly IDisposable _quiet = Log.AddSink((_, _) => { });
    private readonly CommandTable _commands = new();
    private AccountStore _accounts;
    private GameServer _server;
    private string _key = "";

    public GameServerTests()
    {
        _commands.Add("count", call => call.State["count"] = call.State.GetInt("count") + 1);
        _commands.Add("refuse", call =>
        {
            call.State["count"] = 100;
            throw new Refusal("NO");
        });
        _commands.Add("fail", call =>
        {
            call.State["count"] = 100;
            throw new InvalidOperationException();
        });
        (_accounts, _server) = Start();
    }

    public void Dispose()
    {
        _accounts.Dispose();
        File.Delete(_file);
        _quiet.Dispose();
    }

    [Fact]
    public void A_command_that_comes_again_counts_once()
    {
        var link = LogIn();
        var first = link.Ask("count", 1);
        Assert.Equal(first.Dump(), link.Ask("count", 1).Dump());
        link.Ask("count", 2);
        Assert.Equal(2, Count());

        // Over a new connection of the same run of the game, and even over a restart of the server.
        LogIn("5;3").Ask("count", 2);
        _accounts.Dispose();
        (_accounts, _server) = Start();
        LogIn("5;4").Ask("count", 2);
        Assert.Equal(2, Count());

        // A new run counts from the beginning.
        LogIn().Ask("count", 2);
        Assert.Equal(3, Count());
    }

    [Fact]
    public void What_followed_a_reply_comes_again_after_a_lost_connection()
    {
        _commands.Add("search", call => call.PushAfterwards("found", Amf.NewArray()));
        LogIn().Ask("search", 1);
        var link = LogIn("5;2");
        link.Ask("search", 1);
        Assert.Equal("found", link.Messages[^1]["ev"][0].GetString("ec"));

        // On a connection that lives nothing is missed.
        var before = link.Messages.Count;
        link.Ask("search", 1);
        Assert.Equal(before + 1, link.Messages.Count);
    }

    [Theory]
    [InlineData("refuse", "NO")]
    [InlineData("fail", "SERVER_ERROR")]
    public void What_fails_leaves_no_trace_and_sets_the_game_right(string command, string error)
    {
        var link = LogIn();
        link.Ask("count", 1);
        Assert.Equal(error, link.Ask(command, 2).GetString("err"));
        Assert.Equal(1, Count());
        Assert.Equal(1, link.Messages[^1]["ev"][0]["data"].GetInt("count"));
    }

    [Fact]
    public void Unknown_commands_are_answered()
    {
        var reply = LogIn().Ask("noSuchCommand", 1);
        Assert.Equal("noSuchCommand;1", reply.GetString("sq"));
        Assert.False(reply.ContainsKey("err"));
        Assert.True(reply.GetDouble("tms") > 1e9);
    }

    [Fact]
    public void Only_the_latest_login_may_act()
    {
        var old = LogIn();
        var link = LogIn();
        Assert.Equal("newLogin", old.Messages[^1]["ev"][0].GetString("ec"));
        Assert.True(old.IsClosed);
        Assert.False(old.Send("count", 1));
        link.Ask("count", 1);
        Assert.Equal(1, Count());
        Assert.False(new TestLink(_server).Send("count", 1));
    }

    [Fact]
    public void Long_answers_travel_packed()
    {
        _commands.Add("long", call => call.Data["text"] = new string('x', 200_000));
        Assert.Equal(200_000, LogIn().Ask("long", 1)["data"].GetString("text").Length);
    }

    private (AccountStore Accounts, GameServer Server) Start()
    {
        var accounts = new AccountStore(_file);
        return (accounts, new GameServer(accounts, _commands, new NoRules(), TimeProvider.System));
    }

    private TestLink LogIn(string? reconnect = null)
    {
        (var uid, _key) = _server.Login("device");
        var link = new TestLink(_server);
        link.Send(new Amf
        {
            ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = $"{uid}", ["key"] = _key, ["reconnectUniqid"] = Amf.Parse(reconnect),
        });
        Assert.True(link.Messages[^1].GetBool("rs"));
        return link;
    }

    private int Count()
    {
        using var other = new AccountStore(_file);
        return other.Find(1000)!.State.GetInt("count");
    }

    private sealed class NoRules : IPlayerRules
    {
        public Amf Create(long uid, DateTimeOffset time) => new() { ["uid"] = (int)uid };

        public void Refresh(Amf state, DateTimeOffset now)
        {
        }
    }
}
