/*
 * Sends JSON requests to AccountsApi and checks the answers and what GameServer and AccountStore
 * do afterwards; they share one store, and the server and the api share one stepped clock. A test
 * usually logs a device in, which creates its player, makes a code with `NewCode` and links it to
 * the player with `Connect`. `Relocate` then moves another device to that player. `_game.Login`
 * only returns a uid and a key, with which `LogIn` opens a connection. A device has to log in
 * before it can be moved, because unknown devices are refused.
 */
using System.Text;
using System.Text.Json.Nodes;
using Kesh.Core.Amf3;
using Kesh.Runtime;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Web;
using Kesh.Testing;

namespace Kesh.Server;

/// <summary>Tests how a device finds its player again: by the device's own id, or with an access code.</summary>
public sealed class AccountWaysTests : IDisposable
{
    private readonly IDisposable _quiet = Log.AddSink((_, _) => { });
    private readonly AccountStore _accounts = new(null);
    private readonly SteppedClock _clock = new();
    private readonly GameServer _game;
    private readonly AccountsApi _api;

    public AccountWaysTests()
    {
        _game = new GameServer(_accounts, new CommandTable(), new PlayerNames(), _clock);
        _api = new AccountsApi(_game, _accounts, _clock);
    }

    [Fact]
    public void An_access_code_is_recognised_however_it_is_typed()
    {
        _game.Login("anna");
        var made = Ask("Brennic:create", []);
        var code = (string)made["access_token"]!;
        Connect("anna", code);
        Assert.Matches("^([2-9A-HJ-NP-Z]{5}-){3}[2-9A-HJ-NP-Z]{5}$", code);
        foreach (var typed in new[] { code, code.ToLowerInvariant(), code.Replace("-", ""), $" {code.Replace('-', ' ')}\n" })
        {
            Assert.Equal(made.ToJsonString(), Ask("Brennic:find", new() { ["access_token"] = typed }).ToJsonString());
        }

        // A code that doesn't lead to a player yet is unknown, too. Another player who typed it would take it over.
        foreach (var typed in new JsonNode?[] { NewCode(), code[1..], "", new string('A', 10_000), null, new JsonObject() })
        {
            // Besides the free code, these are a code that is one character short, an empty and a
            // very long text, and values that aren't text. They must all get the same answer and
            // cause no exception.
            Assert.Equal("ERROR_UNKNOWN_CODE", Error(Ask("Brennic:find", new() { ["access_token"] = typed })));
        }

        Assert.NotEqual(code, NewCode());
    }

    [Fact]
    public void A_free_access_code_can_be_linked_but_another_players_code_is_a_conflict()
    {
        var (anna, boris) = (_game.Login("anna").Uid, _game.Login("boris").Uid);
        var (first, second) = (NewCode(), NewCode());
        Assert.Null(_api.GetLinks(anna).Bn);
        Assert.Null(Error(Connect("anna", first)));
        // Linking the same code again is no error, but a different one is refused as long as the
        // first is linked.
        Assert.Null(Error(Connect("anna", first)));
        Assert.Equal("ERROR_SOCNET_EXISTS", Error(Connect("anna", second)));
        Assert.Equal(["1"], _api.GetLinks(anna).Bn!);

        Assert.Null(Error(Connect("boris", second)));
        var conflict = Connect("boris", first);
        Assert.Equal(("ERROR_USER_LOGIN_CONFLICT", true), (Error(conflict), (bool)conflict["has_own"]!));
        // These are the values from `PlayerNames.Create`, so Boris is shown Anna's player. The
        // time 5.0 appears as 5.
        Assert.Equal(
            $$"""{"uid":{{anna}},"name":"Player {{anna}}","registerTime":5,"castleLevel":3,"rating":70}""", conflict["conflict_user"]!.ToJsonString());

        // The first code now leads to Boris's account, because Boris has asked for it. Boris's earlier code becomes
        // invalid.
        Assert.Null(Error(Connect("boris", first, relocate: true)));
        Assert.Equal(["1"], _api.GetLinks(boris).Bn!);
        Assert.Null(_api.GetLinks(anna).Bn);
        Assert.Equal("ERROR_UNKNOWN_CODE", Error(Ask("Brennic:find", new() { ["access_token"] = second })));

        // Anna has no code any more. If Anna's game unlinks a code, Boris's code must stay.
        Assert.Null(Error(Ask("Auth:disconnectSocnet", Request("anna", new() { ["socnet"] = "bn" }))));
        Assert.Equal(["1"], _api.GetLinks(boris).Bn!);
        Assert.Null(Error(Ask("Auth:disconnectSocnet", Request("boris", new() { ["socnet"] = "bn" }))));
        Assert.Null(_api.GetLinks(boris).Bn);
        Assert.Null(Error(Connect("boris", NewCode())));
    }

    [Fact]
    public void An_unused_access_code_expires_after_a_day()
    {
        _game.Login("anna");
        var (taken, left) = (NewCode(), NewCode());
        Connect("anna", taken);
        _clock.Now += TimeSpan.FromHours(23);
        // At the end, this code is 2 hours old and the other two are 25 hours old. Of those two,
        // the one that is linked to a player stays.
        var late = NewCode();
        Assert.True(IsKnown(left));
        _clock.Now += TimeSpan.FromHours(2);
        // The store is given no clock, so expired codes go when the api makes a new one.
        NewCode();
        Assert.Equal((true, false, true), (IsKnown(taken), IsKnown(left), IsKnown(late)));
        Assert.Equal("ERROR_SOCNET_UNAUTHORIZED", Error(Connect("anna", left, relocate: true)));

        bool IsKnown(string code) => _accounts.Ways.FindCode(code.Replace("-", "")) != null;
    }

    [Fact]
    public void A_device_can_only_move_to_the_player_to_whom_the_access_code_belongs()
    {
        var (anna, boris, vera) = (_game.Login("anna").Uid, _game.Login("boris").Uid, _game.Login("vera").Uid);
        var (code, free) = (NewCode(), NewCode());
        Connect("anna", code);
        // These are Anna's code with Vera's uid, a free code, no code, and Anna's code with the
        // uid that Boris already has. The uid and the code must lead to the same player.
        foreach (var (uid, sent) in new[] { (vera, code), (anna, free), (anna, ""), (boris, code) })
        {
            Assert.Equal("ERROR_SOCNET_UNAUTHORIZED", Error(Relocate("boris", uid, sent)));
        }

        // This device has never logged in, so it is refused although the uid and the code belong
        // together.
        Assert.Equal("ERROR_SOCNET_UNAUTHORIZED", Error(Relocate("nobody's", anna, code)));
        Assert.Equal(boris, _game.Login("boris").Uid);

        Assert.Null(Error(Relocate("boris", anna, code)));
        Assert.Equal((anna, anna), (_game.Login("boris").Uid, _game.Login("anna").Uid));
        // No device or code leads to Boris's old player any more, but the store still keeps the
        // account.
        Assert.Equal([anna, vera], _accounts.Ways.GetReachable().Order());
        Assert.NotNull(_accounts.Find(boris));
    }

    [Fact]
    public void A_new_access_code_signs_out_the_devices_that_came_to_the_account_later()
    {
        var uid = _game.Login("phone").Uid;
        var code = NewCode();
        Connect("phone", code);
        // The devices now have the order phone, tablet, stranger's. A new code signs out those
        // that came later than the device that asks for it.
        Join("tablet");
        Join("stranger's");
        var stranger = _game.Login("stranger's");
        var link = LogIn(stranger);

        // The stranger can't shut out the owner's devices, because they are older.
        code = ReplaceCode("stranger's");
        Assert.Equal((uid, uid), (_game.Login("phone").Uid, _game.Login("tablet").Uid));
        Assert.False(link.IsClosed);
        stranger = _game.Login("stranger's");

        code = ReplaceCode("tablet");
        Assert.True(link.IsClosed);
        Assert.False(_game.IsKey(stranger.Key));
        Assert.False(LogIn(stranger, "5;1").Messages[0].GetBool("rs"));
        Assert.Equal((uid, uid), (_game.Login("phone").Uid, _game.Login("tablet").Uid));
        Assert.NotEqual(uid, _game.Login("stranger's").Uid);

        // A device that comes back is the latest one again, whenever it was here before.
        Join("stranger's");
        ReplaceCode("phone");
        Assert.Equal(uid, _game.Login("phone").Uid);
        Assert.DoesNotContain(uid, new[] { _game.Login("tablet").Uid, _game.Login("stranger's").Uid });

        // The local functions share the variable `code` with the test, so this uses the code that
        // is current at the time of the call. Login makes the device known first, as Relocate
        // refuses unknown ones.
        void Join(string device)
        {
            _game.Login(device);
            Assert.Null(Error(Relocate(device, uid, code)));
        }

        string ReplaceCode(string device)
        {
            // A different code is refused while one is linked, so the old one has to be unlinked
            // first.
            Ask("Auth:disconnectSocnet", Request(device, new() { ["socnet"] = "bn" }));
            var next = NewCode();
            Assert.Null(Error(Connect(device, next)));
            return next;
        }
    }

    [Theory]
    [InlineData("[]")]
    [InlineData("7")]
    [InlineData("""{"auth":[],"data":5}""")]
    [InlineData("""{"auth":{"mob":{"device_id":{}}},"data":{"socnet":"bn"}}""")]
    [InlineData("""{"auth":{"mob":{"device_id":"anna"}},"data":{"socnet":"bn","request":"x","request":{"access_token":1}}}""")]
    public void Invalid_account_requests_are_refused(string body)
    {
        // Anna's device must be known, so that the last body is refused for its contents and not
        // for the device. It has `request` twice, which a parser may not notice until the name is
        // looked up.
        _game.Login("anna");
        foreach (var action in new[] { "Auth:connectSocnet", "Auth:relocate" })
        {
            Assert.Equal("ERROR_SOCNET_UNAUTHORIZED", Error(Read(_api.Answer(action, Encoding.UTF8.GetBytes(body)))));
        }
    }

    /// <summary>
    /// A connected game receives an event when another device takes over its player. A game that is offline learns this
    /// when it reconnects with its old key.
    /// </summary>
    [Fact]
    public void A_game_that_was_offline_still_learns_that_another_device_has_taken_over_its_player()
    {
        _game.Login("phone");
        Connect("phone", NewCode());
        var code = NewCode();
        // With relocate, a player's own code is replaced without being unlinked first.
        Connect("phone", code, relocate: true);
        _game.Login("table");
        // The phone's player is the first one in this store and has the uid 1000.
        Relocate("table", 1000, code);

        var (phone, table) = (_game.Login("phone"), default((long Uid, string Key)));
        var there = LogIn(phone);
        // This login replaces the player's key, so the phone's key is refused from here on, while
        // its connection `there` is still open and can receive the event.
        table = _game.Login("table");

        // The other device has asked for a login, but hasn't connected yet. The server refuses this game's old key, but
        // doesn't report another device, so this game may log in again.
        Assert.Equal((false, null), Outcome(LogIn(phone, "5;1")));
        LogIn(table);
        Assert.Equal("newLogin", Event(there.Messages[^1]));
        Assert.Equal((false, "newLogin"), Outcome(LogIn(phone, "5;1")));

        // The first device logs in again and takes over, and the other game learns of this. A game isn't told of its
        // own new login.
        var again = _game.Login("phone");
        Assert.True(LogIn(again, "5;1").Messages[0].GetBool("rs"));
        Assert.Equal((false, "newLogin"), Outcome(LogIn(table, "5;1")));
        // The same device gets a newer key, so its older one is refused without an event. A key
        // that was never given out gets no event either.
        var last = _game.Login("phone");
        LogIn(last, "5;2");
        Assert.Equal((false, null), Outcome(LogIn(again, "5;2")));
        Assert.Equal((false, null), Outcome(LogIn((1000, "no key"), "5;2")));
    }

    /// <summary>
    /// The sink goes last, so it still receives what the store may log while it closes.
    /// </summary>
    public void Dispose()
    {
        _accounts.Dispose();
        _quiet.Dispose();
    }

    private static string? Error(JsonObject answer) => (string?)answer["error"];

    private static JsonObject Read(WebAnswer? answer) => JsonNode.Parse(answer!.Value.Body)!.AsObject();

    private static JsonObject Request(string device, JsonObject data) => new()
    {
        ["auth"] = new JsonObject { ["mob"] = new JsonObject { ["device_id"] = device } }, ["data"] = data,
    };

    private static string? Event(Amf message) => message.ContainsKey("ev") ? message["ev"][0].GetString("ec") : null;

    /// <summary>
    /// The first message on a new connection answers the login and also carries the event, if there
    /// is one.
    /// </summary>
    private static (bool IsIn, string? Event) Outcome(TestLink link) => (link.Messages[0].GetBool("rs"), Event(link.Messages[0]));

    private JsonObject Ask(string action, JsonObject body) => Read(_api.Answer(action, Encoding.UTF8.GetBytes(body.ToJsonString())));

    private string NewCode() => (string)Ask("Brennic:create", [])["access_token"]!;

    private JsonObject Connect(string device, string code, bool relocate = false)
    {
        var data = new JsonObject { ["socnet"] = "bn", ["request"] = new JsonObject { ["access_token"] = code } };
        if (relocate)
        {
            data["relocate"] = 1;
        }

        return Ask("Auth:connectSocnet", Request(device, data));
    }

    private JsonObject Relocate(string device, long uid, string code) => Ask("Auth:relocate", Request(device, new()
    {
        ["uid"] = $"{uid}", ["full_relocate"] = 1, ["socnet"] = "bn", ["request"] = new JsonObject { ["access_token"] = code },
    }));

    /// <summary>
    /// Opens a new connection and logs in with a uid and key from `_game.Login`. A game that comes
    /// back also sends `reconnect`, which stays null for a first connection.
    /// </summary>
    private TestLink LogIn((long Uid, string Key) login, string? reconnect = null)
    {
        var link = new TestLink(_game);
        link.Send(new Amf
        {
            ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = $"{login.Uid}", ["key"] = login.Key, ["reconnectUniqid"] = Amf.Parse(reconnect),
        });
        return link;
    }

    /// <summary>
    /// Gives players fixed values, which the conflict test finds again in the answer to Boris.
    /// </summary>
    private sealed class PlayerNames : IPlayerRules
    {
        public Amf Create(long uid, DateTimeOffset time) => new()
        {
            ["uid"] = (int)uid, ["name"] = $"Player {uid}", ["registerTime"] = 5.0, ["castleLevel"] = 3, ["rating"] = 70,
        };

        public Amf? Refresh(Amf state, DateTimeOffset now) => null;

        public Amf? StartGame(Account account, bool isResultComing) => null;
    }
}
