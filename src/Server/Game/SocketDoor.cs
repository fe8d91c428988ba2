using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using System.Threading.Channels;
using Kesh.Core.Amf3;
using Kesh.Net.Frames;
using Kesh.Runtime;

namespace Kesh.Server.Game;

/// <summary>Connects games over TCP.</summary>
public sealed class SocketDoor : IDisposable
{
    /// <summary>
    /// Maximum number of connections: half of <see cref="OpenHandles.Most"/>. The rest is for web connections, files
    /// and the game that this server runs in.
    /// </summary>
    private static readonly int MaxConnections = OpenHandles.Most / 2;

    /// <summary>
    /// Usual maximum number of connections that haven't logged in. It leaves room for hundreds of games that log in at
    /// once, for example after a restart of the server.
    /// </summary>
    private static readonly int MaxStrangers = Math.Min(1000, MaxConnections / 2);

    private static readonly TimeSpan PauseAfterFailure = TimeSpan.FromMilliseconds(100);

    private readonly GameServer _server;
    private readonly TcpListener _listener;
    private readonly CancellationTokenSource _closing = new();
    private readonly TimeSpan _loginLimit;
    private readonly int _maxStrangers;

    /// <summary>All open connections, in the order in which they came.</summary>
    private readonly List<SocketLink> _links = [];

    /// <param name="port">0 for any free port.</param>
    /// <param name="loginLimit">
    /// Time within which a connection must log in, however much it sends; null for 30 seconds.
    /// </param>
    /// <param name="maxStrangers">
    /// Maximum number of connections that haven't logged in. If there are more, an old one is closed, so that strangers
    /// can't keep players out. Null means 1000, or fewer if the system allows few connections.
    /// </param>
    /// <exception cref="PortTakenException"/>
    public SocketDoor(GameServer server, IPAddress address, int port = 0, TimeSpan? loginLimit = null, int? maxStrangers = null)
    {
        (_server, _loginLimit, _maxStrangers) = (server, loginLimit ?? TimeSpan.FromSeconds(30), maxStrangers ?? MaxStrangers);
        _listener = new TcpListener(address, port);
        try
        {
            _listener.Start();
        }
        catch (SocketException error) when (error.SocketErrorCode == SocketError.AddressAlreadyInUse)
        {
            throw new PortTakenException("TCP", port, error);
        }

        Port = ((IPEndPoint)_listener.LocalEndpoint).Port;
        Accept().Forget("#server# Accepting connections");
    }

    public int Port { get; }

    public void Dispose()
    {
        _closing.Cancel();
        _listener.Dispose();
    }

    private async Task Accept()
    {
        while (!_closing.IsCancellationRequested)
        {
            try
            {
                var socket = await _listener.AcceptSocketAsync(_closing.Token).ConfigureAwait(false);
                var link = new SocketLink(socket, _closing.Token);
                LetIn(link);
                Task.Run(() => Serve(link)).Forget("#server# A connection");
            }
            catch (SocketException error) when (!_closing.IsCancellationRequested)
            {
                // The connection broke while it was being accepted, or there are too many connections. Later ones may
                // succeed.
                Log.Warning($"#server# A connection could not be accepted: {error.Message}");
                await Task.Delay(PauseAfterFailure, _closing.Token).ConfigureAwait(false);
            }
        }
    }

    private void LetIn(SocketLink newcomer)
    {
        lock (_links)
        {
            _links.Add(newcomer);
            var strangers = _links.FindAll(static link => link.Account == null);
            if (strangers.Count > _maxStrangers || _links.Count > MaxConnections)
            {
                // If all other connections belong to players who have logged in, this closes the new connection itself.
                var oldest = Crowd.FindOldest(strangers, static link => link.Address);
                _links.Remove(oldest);
                oldest.Drop();
            }
        }
    }

    private async Task Serve(SocketLink link)
    {
        await using var ending = link;
        var (start, isSound) = (Stopwatch.GetTimestamp(), true);
        var reader = new MessageReader((bytes, length) =>
        {
            var message = new Amf();
            isSound = isSound && message.DecodeTree(bytes.AsSpan(0, length)) > 0 && _server.Receive(link, message);
        })
        { TakesPacked = false };
        var buffer = new byte[16 * 1024];
        try
        {
            while (isSound)
            {
                var next = link.Receive(buffer);
                var received = await (link.Account == null ? next.WaitAsync(LeftFor(start)) : next);
                if (received == 0)
                {
                    return;
                }

                reader.ContinueRead(buffer.AsSpan(0, received));
            }

            Log.Warning("#server# A connection that sends nonsense is closed");
        }
        catch (Exception error) when (error is InvalidDataException or TimeoutException)
        {
            Log.Warning($"#server# A connection is closed: {error.Message}");
        }
        catch (Exception error) when (error is SocketException or OperationCanceledException or ObjectDisposedException)
        {
            // The connection has ended.
        }
        finally
        {
            _server.Leave(link);
            lock (_links)
            {
                _links.Remove(link);
            }
        }
    }

    private TimeSpan LeftFor(long start) =>
        _loginLimit - Stopwatch.GetElapsedTime(start) is { Ticks: > 0 } left ? left : throw new TimeoutException("It doesn't log in");

    private sealed class SocketLink : ClientLink, IAsyncDisposable
    {
        /// <summary>
        /// Maximum number of messages that wait to be sent. A game that has stopped reading must not fill our memory.
        /// </summary>
        private const int MaxWaiting = 1000;

        private readonly Socket _socket;
        private readonly CancellationTokenSource _closing;
        private readonly Channel<byte[]> _frames = Channel.CreateBounded<byte[]>(MaxWaiting);
        private readonly Task _writing;

        public SocketLink(Socket socket, CancellationToken closing)
        {
            _socket = socket;
            Address = (socket.RemoteEndPoint as IPEndPoint)?.Address;
            _closing = CancellationTokenSource.CreateLinkedTokenSource(closing);
            _writing = Write();
        }

        public IPAddress? Address { get; }

        private CancellationToken Closing => _closing.Token;

        public Task<int> Receive(byte[] buffer) => _socket.ReceiveAsync(buffer, Closing).AsTask();

        /// <summary>Closes the connection at once, even if messages are waiting to be sent.</summary>
        public void Drop() => _socket.Dispose();

        public override void SendFrame(byte[] frame)
        {
            if (!_frames.Writer.TryWrite(frame))
            {
                _closing.Cancel();
            }
        }

        /// <summary>Closes the connection after sending the waiting messages.</summary>
        public override void Close() => _frames.Writer.TryComplete();

        public async ValueTask DisposeAsync()
        {
            Close();
            _closing.CancelAfter(TimeSpan.FromSeconds(1));
            await _writing;
            _closing.Dispose();
        }

        private async Task Write()
        {
            using (_socket)
            {
                try
                {
                    _socket.NoDelay = true;
                    await foreach (var frame in _frames.Reader.ReadAllAsync(Closing).ConfigureAwait(false))
                    {
                        for (var sent = 0; sent < frame.Length;)
                        {
                            sent += await _socket.SendAsync(frame.AsMemory(sent), Closing).ConfigureAwait(false);
                        }
                    }

                    _socket.Shutdown(SocketShutdown.Both);
                }
                catch (Exception error) when (error is SocketException or OperationCanceledException or ObjectDisposedException)
                {
                    // The connection has ended.
                }
            }
        }
    }
}
