using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Runtime;
using Kesh.Server.Accounts;
using Kesh.Server.Commands;
using Kesh.Server.Commands.Fights;
using Kesh.Server.Game;
using Kesh.Server.Rooms;

namespace Kesh.Server;

/// <summary>A new player who has just logged in at a server of their own.</summary>
internal sealed class TestPlayer : IDisposable
{
    private readonly IDisposable _quiet = Log.AddSink((_, _) => { });
    private readonly AccountStore _accounts = new(null);
    private int _number;

    public TestPlayer(Storage storage, bool isDev = false)
    {
        var server = new GameServer(_accounts, AllCommands.Create(storage, new Matchmaker(storage, new RoomGuests(Clock), Clock, TimeSpan.Zero), isDev), new PlayerRules(storage), Clock);
        var (uid, key) = server.Login("device");
        Link = new TestLink(server);
        Link.Send(new Amf { ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = $"{uid}", ["key"] = key });
    }

    public SteppedClock Clock { get; } = new();

    public TestLink Link { get; }

    public Amf State => _accounts.Find(1000)!.State;

    public Amf Ask(string name, params (string Key, Amf Value)[] fields) => Link.Ask(name, ++_number, message =>
    {
        foreach (var (key, value) in fields)
        {
            message[key] = value;
        }
    });

    public void Dispose()
    {
        _accounts.Dispose();
        _quiet.Dispose();
    }

    internal sealed class SteppedClock : TimeProvider
    {
        public DateTimeOffset Now { get; set; } = new(2027, 1, 1, 0, 0, 0, TimeSpan.Zero);

        public override DateTimeOffset GetUtcNow() => Now;
    }
}
