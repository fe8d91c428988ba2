using System.Diagnostics.CodeAnalysis;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Runtime;
using Kesh.Server.Accounts;
using Kesh.Server.Commands;
using Kesh.Server.Commands.Fights;
using Kesh.Server.Game;
using Kesh.Server.Leaders;
using Kesh.Server.Rooms;
using Kesh.Testing;

namespace Kesh.Server;

/// <summary>A new player who is logged in at a server of their own.</summary>
internal sealed class TestPlayer : IDisposable
{
    private readonly IDisposable _quiet = Log.AddSink((_, _) => { });
    private readonly string? _file;
    private readonly Storage _storage;
    private readonly bool _isDev;
    private AccountStore _accounts;
    private GameServer _server;
    private int _number;

    /// <param name="isDev">Whether the server accepts developers' commands.</param>
    /// <param name="file">Data file, which survives a restart of the server; null to keep the data in memory.</param>
    public TestPlayer(Storage storage, bool isDev = false, string? file = null)
    {
        (_storage, _isDev, _file) = (storage, isDev, file);
        StartServer();
        LogIn();
    }

    public SteppedClock Clock { get; } = new();

    public Storage Storage => _storage;

    public TestLink Link { get; private set; }

    /// <summary>The names of all commands except the login.</summary>
    public IReadOnlyCollection<string> Commands { get; private set; }

    public Amf State => _accounts.Find(1000)!.State;

    /// <summary>The server's own data about the player.</summary>
    public Amf Hidden => _accounts.Find(1000)!.Hidden;

    /// <summary>
    /// Logs the player in as after a start of the game. With the field <c>reconnectUniqid</c>, logs in as after a lost
    /// connection.
    /// </summary>
    [MemberNotNull(nameof(Link))]
    public void LogIn(params (string Key, Amf Value)[] fields)
    {
        var (uid, key) = _server.Login("device");
        var login = new Amf { ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = $"{uid}", ["key"] = key, ["run"] = "run" };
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

    /// <summary>Repeats the last command, as a game does if the reply was lost.</summary>
    public Amf AskAgain(string name, params (string Key, Amf Value)[] fields)
    {
        _number--;
        return Ask(name, fields);
    }

    /// <summary>Restarts the server with the same data file. The game reconnects by itself.</summary>
    public void RestartServer()
    {
        _accounts.Dispose();
        StartServer();
        LogIn(("reconnectUniqid", $"{Clock.Now.ToUnixTimeSeconds()};{_number + 1}"));
    }

    /// <summary>Keeps the player away for so long that the server removes them from its memory.</summary>
    public void StayAway()
    {
        _server.Leave(Link);
        _server.PutAbsentAway(static _ => { });
        Assert.NotEmpty(_accounts.Present);
        Clock.Now += TimeSpan.FromMinutes(15);
        _server.PutAbsentAway(static _ => { });
        Assert.Empty(_accounts.Present);
    }

    public void Dispose()
    {
        _accounts.Dispose();
        _quiet.Dispose();
        if (_file != null)
        {
            File.Delete(_file);
        }
    }

    [MemberNotNull(nameof(_accounts), nameof(_server), nameof(Commands))]
    private void StartServer()
    {
        _accounts = new AccountStore(_file);
        var matchmaker = new Matchmaker(_storage, new RoomGuests(Clock), Clock, TimeSpan.Zero);
        var leaders = new Leaderboard(_accounts, _storage, new Rivals(_storage, new Dictionary<string, IReadOnlyList<string>>()));
        var commands = AllCommands.Create(_storage, matchmaker, _isDev, uid => leaders.Describe(uid, Clock.Now.UtcDateTime));
        Commands = commands.Names;
        _server = new GameServer(_accounts, commands, new PlayerRules(_storage), Clock) { IsContentOutdated = static version => version == "old" };
    }
}
