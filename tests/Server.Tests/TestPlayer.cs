using System.Diagnostics.CodeAnalysis;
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
    private readonly GameServer _server;
    private int _number;

    public TestPlayer(Storage storage, bool isDev = false)
    {
        _server = new GameServer(_accounts, AllCommands.Create(storage, new Matchmaker(storage, new RoomGuests(Clock), Clock, TimeSpan.Zero), isDev), new PlayerRules(storage), Clock);
        LogIn();
    }

    public SteppedClock Clock { get; } = new();

    public TestLink Link { get; private set; }

    public Amf State => _accounts.Find(1000)!.State;

    /// <summary>As a game does that has just been started, or with "reconnectUniqid" one that has lost its connection.</summary>
    [MemberNotNull(nameof(Link))]
    public void LogIn(params (string Key, Amf Value)[] fields)
    {
        var (uid, key) = _server.Login("device");
        var login = new Amf { ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = $"{uid}", ["key"] = key };
        foreach (var (name, value) in fields)
        {
            login[name] = value;
        }

        Link = new TestLink(_server);
        Link.Send(login);
    }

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
