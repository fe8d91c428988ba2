/*
 * Runs a small TCP server inside the test process. Accept hands each new socket to a Serve task,
 * which feeds the received bytes to its own MessageReader; each complete message is decoded, added
 * to Messages and passed to Script, whose reply goes back as a frame. Messages and _sockets are
 * used from several threads and are guarded by locks on the lists themselves.
 */
using System.Net;
using System.Net.Sockets;
using Kesh.Core.Amf3;
using Kesh.Net.Frames;
using Kesh.Net.Login;

namespace Kesh.Net;

/// <summary>
/// Stands in for the game server. It records each message and answers with what the test's script returns. If the
/// script returns null, it sends no reply.
/// </summary>
internal sealed class ScriptedServer : IDisposable
{
    /// <summary>
    /// Port 0 lets the system choose a free port, which Session reads from the running listener.
    /// </summary>
    private readonly TcpListener _listener = new(IPAddress.Loopback, 0);
    private readonly List<Socket> _sockets = [];

    public ScriptedServer(Func<Amf, Amf?> script)
    {
        Script = script;
        _listener.Start();
        _ = Accept();
    }

    /// <summary>
    /// Read anew for each message, so a test can swap the script while connections are open.
    /// </summary>
    public Func<Amf, Amf?> Script { get; set; }

    public List<Amf> Messages { get; } = [];

    public Session Session => new()
    {
        Uid = 1000,
        Esrv = new Esrv
        {
            Host = "127.0.0.1",
            Port = ((IPEndPoint)_listener.LocalEndpoint).Port,
            Http = new Uri("http://127.0.0.1:1/lp"),
            Key = "key",
            ConnectionSettings = new ConnectionSettings
            {
                SocketTimeout = 120_000,
                TransportConnectionsLimit = 1,
                HttpConnectionTimeout = 500,
                HttpListenTimeout = 500,
                HttpSendTimeout = 500,
                ReconnectAttempts = 2,
                ReconnectCooldown = 0.05,
            },
        },
    };

    public static Amf Reply(Amf request) => new() { ["sq"] = request.GetString("sq"), ["rs"] = 1 };

    /// <summary>
    /// Returns a copy made under the lock. Code that reads Messages directly while clients are
    /// connected needs the same lock.
    /// </summary>
    public string[] Names(string key = "rc")
    {
        lock (Messages)
        {
            return [.. Messages.Select(m => m.GetString(key))];
        }
    }

    /// <summary>Cuts every connection.</summary>
    public void Drop()
    {
        // The listener keeps running, so clients can connect again afterwards.
        lock (_sockets)
        {
            _sockets.ForEach(s => s.Dispose());
            _sockets.Clear();
        }
    }

    public void Dispose()
    {
        // Stops the listener first, which also ends the loop in Accept with an exception that the
        // discarded task keeps.
        _listener.Dispose();
        Drop();
    }

    private async Task Accept()
    {
        while (true)
        {
            var socket = await _listener.AcceptSocketAsync().ConfigureAwait(false);
            lock (_sockets)
            {
                _sockets.Add(socket);
            }

            _ = Task.Run(() => Serve(socket));
        }
    }

    private async Task Serve(Socket socket)
    {
        var reader = new MessageReader((bytes, length) =>
        {
            var message = new Amf();
            message.Decode(bytes, length);
            // Added before the reply is sent, so a client that has its reply can rely on the
            // message being listed. The script runs outside the lock and doesn't block Names.
            lock (Messages)
            {
                Messages.Add(message);
            }

            if (Script(message) is { } reply)
            {
                socket.Send(Frame.Build(reply));
            }
        });
        var buffer = new byte[4096];
        // Receiving 0 bytes means that the other side has closed the connection.
        for (int received; (received = await socket.ReceiveAsync(buffer)) > 0;)
        {
            reader.ContinueRead(buffer.AsSpan(0, received));
        }
    }
}
