using System.Collections.Specialized;
using System.Text;
using Kesh.Core.Amf3;
using Kesh.Runtime;
using Kesh.Server.Accounts;
using Kesh.Server.Commands;
using Kesh.Server.Commands.Fights;
using Kesh.Server.Game;
using Kesh.Server.Leaders;
using Kesh.Server.Rooms;
using Kesh.Server.Web;
using Kesh.Testing;

namespace Kesh.Server;

/// <summary>Tests what happens when players ask for the deletion of their account, or change their mind.</summary>
public sealed class DeletionTests : IDisposable
{
    private const string Ask = "User:gdprDeleteRequest";
    private const string Cancel = "User:gdprDeleteRequestCancel";

    private static readonly TimeSpan Time = TimeSpan.FromDays(14);

    private readonly IDisposable _quiet = Log.AddSink((_, _) => { });
    private readonly Content.Storage _storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
    private readonly SteppedClock _clock = new();
    private readonly AccountStore _accounts = new(null);
    private readonly GameServer _game;
    private readonly DeletionApi _api;

    public DeletionTests()
    {
        var matchmaker = new Matchmaker(_storage, new RoomGuests(_clock), _clock, TimeSpan.Zero);
        _game = new GameServer(_accounts, AllCommands.Create(_storage, matchmaker, isDev: false), new PlayerRules(_storage), _clock);
        _api = new DeletionApi(_game, _clock);
    }

    [Fact]
    public void A_player_who_asked_for_it_is_deleted_after_the_waiting_time_with_all_links_to_them()
    {
        var (anna, boris) = (_game.Login("anna"), _game.Login("boris"));
        _accounts.Ways.Lead("anna's table", boris.Uid);
        _accounts.Ways.GiveCode(_accounts.Ways.AddCode("code", _clock.Now), boris.Uid);
        var link = LogIn(boris);
        link.Ask("setValue", 1, static message => (message["key"], message["value"]) = ("a", "b"));
        Assert.True(Send(Ask, boris));

        _clock.Now += Time - TimeSpan.FromSeconds(1);
        Look();
        Assert.NotNull(_accounts.Find(boris.Uid));
        _clock.Now += TimeSpan.FromSeconds(1);
        Look();
        Assert.NotNull(_accounts.Find(boris.Uid));
        _clock.Now += TimeSpan.FromDays(1);
        Look();

        Assert.True(link.IsClosed);
        Assert.False(_game.IsOnline(boris.Uid));
        Assert.Null(_accounts.Find(boris.Uid));
        Assert.Null(_accounts.Ways.FindCode("code"));
        Assert.DoesNotContain(
            new Leaderboard(_accounts, _storage, new Rivals(_storage, new Dictionary<string, IReadOnlyList<string>>()))
                .GetCurrent(_clock.Now.UtcDateTime, "en"),
            player => player.Uid == boris.Uid);
        Assert.False(LogIn(boris).Messages[0].GetBool("rs"));
        Assert.False(Send(Cancel, boris));

        // Boris's account is gone. Each of its devices gets a new player, and no new player gets the old id.
        Assert.Equal((boris.Uid + 1, boris.Uid + 2, anna.Uid), (_game.Login("boris").Uid, _game.Login("anna's table").Uid, _game.Login("anna").Uid));
    }

    [Fact]
    public void Only_the_players_own_request_starts_or_cancels_their_deletion()
    {
        var (anna, boris) = (_game.Login("anna"), _game.Login("boris"));
        foreach (var (uid, key) in new[] { (anna.Uid, boris.Key), (anna.Uid, ""), (5, anna.Key) })
        {
            Assert.False(Send(Ask, (uid, key)));
        }

        // A note in the player's data tells the game the time of the request. If a game changes this note itself, this
        // must neither start nor cancel a deletion.
        var (first, second) = (LogIn(anna), LogIn(boris));
        Note(first, "5");
        Assert.True(Send(Ask, boris));

        // The reply to the request may get lost, so the server also sends the note in an event.
        var told = second.Messages[^1]["ev"][0];
        Assert.Equal("userInfo", told.GetString("ec"));
        Assert.Equal($"{_clock.Now.ToUnixTimeSeconds()}", told["data"]["values"].GetString(Deletion.Note));
        Note(second, "");
        Assert.Equal($"{_clock.Now.ToUnixTimeSeconds()}", _accounts.Find(boris.Uid)!.State["values"].GetString(Deletion.Note));

        // Vera cancels the deletion and asks for it again later. The waiting time must start again.
        var vera = _game.Login("vera");
        Assert.True(Send(Ask, vera));
        Assert.True(Send(Cancel, vera));
        Assert.Equal("", _accounts.Find(vera.Uid)!.State["values"].GetString(Deletion.Note));
        _clock.Now += Time;
        Assert.True(Send(Ask, vera));
        Look();
        _clock.Now += TimeSpan.FromDays(1);
        Look();
        Assert.Equal((true, false, true), (_accounts.Find(anna.Uid) != null, _accounts.Find(boris.Uid) != null, _accounts.Find(vera.Uid) != null));

        static void Note(TestLink link, string value) =>
            link.Ask("setValue", 1, message => (message["key"], message["value"]) = (Deletion.Note, value));
    }

    /// <summary>
    /// Anna asks for the deletion while the server's clock is right, and Boris while it is 400 days ahead. Then the
    /// clock is corrected.
    /// </summary>
    [Fact]
    public void A_wrong_clock_neither_hastens_nor_delays_a_deletion()
    {
        var (anna, boris) = (_game.Login("anna"), _game.Login("boris"));
        Assert.True(Send(Ask, anna));
        _clock.Now += TimeSpan.FromDays(400);
        Assert.True(Send(Ask, boris));
        Look();
        _clock.Now -= TimeSpan.FromDays(399);
        var link = LogIn(boris);
        Look();

        // Boris's note contains a date in the future. The waiting time therefore starts now, and the game receives the
        // new date.
        var now = $"{_clock.Now.ToUnixTimeSeconds()}";
        Assert.Equal(now, link.Messages[^1]["ev"][0]["data"]["values"].GetString(Deletion.Note));
        Assert.NotNull(_accounts.Find(anna.Uid));
        Assert.Equal([14, 1], new[] { anna, boris }.Select(player =>
        {
            var days = 0;
            for (; _accounts.Find(player.Uid) != null; days++)
            {
                _clock.Now += TimeSpan.FromDays(1);
                Look();
            }

            return days;
        }));
    }

    public void Dispose()
    {
        _game.Dispose();
        _quiet.Dispose();
    }

    private void Look() => _game.DeletePlayers(Time);

    private bool Send(string action, (long Uid, string Key) player)
    {
        var query = new NameValueCollection { ["data[uid]"] = $"{player.Uid}", ["data[key]"] = $"\"{player.Key}\"" };
        return Encoding.UTF8.GetString(_api.Answer(action, query)!.Value.Body) == """{"rs":1}""";
    }

    private TestLink LogIn((long Uid, string Key) login)
    {
        var link = new TestLink(_game);
        link.Send(new Amf { ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = $"{login.Uid}", ["key"] = login.Key });
        return link;
    }
}
