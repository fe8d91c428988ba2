using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Net.Frames;
using Kesh.Server.Accounts;
using Kesh.Server.Commands;
using Kesh.Server.Commands.Fights;
using Kesh.Server.Game;
using Kesh.Server.Rooms;
using Kesh.Testing;

namespace Kesh.Server;

/// <summary>
/// A new player with their own server and clock. Commands and replies are passed by function calls instead of a
/// network, so that thousands of players can be simulated.
/// </summary>
internal class LonePlayer : ClientLink, IDisposable
{
    private readonly AccountStore _accounts = new(null);
    private readonly GameServer _server;
    private readonly MessageReader _reader;
    private readonly long _uid;
    private int _number;

    protected LonePlayer(Storage storage, DateTimeOffset start, bool hasTutorial = false)
    {
        Clock = new SteppedClock { Now = start };
        var matchmaker = new Matchmaker(storage, new RoomGuests(Clock), Clock, TimeSpan.Zero);
        _server = new GameServer(_accounts, AllCommands.Create(storage, matchmaker), new PlayerRules(storage, hasTutorial: hasTutorial), Clock);
        _reader = new MessageReader((bytes, length) =>
        {
            var message = new Amf();
            message.Decode(bytes, length);
            Messages.Add(message);
        });
        (_uid, var key) = _server.Login("device");
        _server.Receive(this, new Amf { ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = $"{_uid}", ["key"] = key, ["run"] = "run" });
    }

    public SteppedClock Clock { get; }

    public Amf State => _accounts.Find(_uid)!.State;

    /// <summary>Reply to the last command, and all messages that the server has sent after it.</summary>
    protected List<Amf> Messages { get; } = [];

    public Amf Ask(string name, params (string Key, Amf Value)[] fields)
    {
        _number++;
        return AskAgain(name, fields);
    }

    /// <summary>
    /// Sends a command with the same number as the previous one, as a game does if the reply was lost.
    /// </summary>
    public Amf AskAgain(string name, params (string Key, Amf Value)[] fields)
    {
        var message = new Amf { ["rc"] = name, ["sq"] = $"{name};{_number}" };
        foreach (var (key, value) in fields)
        {
            message[key] = value;
        }

        Messages.Clear();
        _server.Receive(this, message);
        return Messages[0];
    }

    public override void SendFrame(byte[] frame) => _reader.ContinueRead(frame);

    public override void Close() => throw new InvalidOperationException("The server has closed the connection");

    public void Dispose() => _server.Dispose();
}
