using Kesh.Core.Amf3;
using Kesh.Net.Frames;
using Kesh.Server.Game;

namespace Kesh.Server;

/// <summary>Connects a simulated game to the server by function calls instead of a network.</summary>
internal sealed class TestLink : ClientLink
{
    private readonly GameServer _server;
    private readonly MessageReader _reader;

    public TestLink(GameServer server)
    {
        _server = server;
        _reader = new MessageReader((bytes, length) =>
        {
            var message = new Amf();
            Assert.Equal(length, message.Decode(bytes, length));
            Messages.Add(message);
        });
    }

    public List<Amf> Messages { get; } = [];

    public bool IsClosed { get; private set; }

    public override void SendFrame(byte[] frame) => _reader.ContinueRead(frame);

    public override void Close() => IsClosed = true;

    /// <summary>Sends a message to the server. Returns false if the server wants to close the connection.</summary>
    public new bool Send(Amf message) => _server.Receive(this, Amf.Decode(message.Encode()));

    public bool Send(string name, int number) => Send(new Amf { ["sq"] = $"{name};{number}", ["rc"] = name });

    /// <summary>
    /// Sends a command and returns its reply. Messages that follow it are in <see cref="Messages"/> too.
    /// </summary>
    public Amf Ask(string name, int number, Action<Amf>? fill = null)
    {
        var message = Amf.NewArray();
        fill?.Invoke(message);
        message["sq"] = $"{name};{number}";
        message["rc"] = name;
        var before = Messages.Count;
        Assert.True(Send(message));
        return Messages[before];
    }
}
