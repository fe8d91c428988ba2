using System.Net;
using System.Net.Sockets;
using System.Threading.Channels;
using Kesh.Core.Amf3;
using Kesh.Net.Frames;
using Kesh.Runtime;

namespace Kesh.Server.Game;

/// <summary>Lets games in over TCP.</summary>
public sealed class SocketDoor : IDisposable
{
    /// <summary>A connection that hasn't logged in by then is none of ours.</summary>
    private static readonly TimeSpan LoginLimit = TimeSpan.FromSeconds(30);

    private static readonly TimeSpan PauseAfterFailure = TimeSpan.FromMilliseconds(100);

    private readonly GameServer _server;
    private readonly TcpListener _listener;
    private readonly CancellationTokenSource _closing = new();

    public SocketDoor(GameServer server, IPAddress address)
    {
        _server = server;
        _listener = new TcpListener(address, 0);
        _listener.Start();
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
                Task.Run(() => Serve(socket)).Forget("#server# A connection");
            }
            catch (SocketException error) when (!_closing.IsCancellationRequested)
            {
                // It went away while it came, or there are too many: the next ones may have more luck.
                Log.Warning($"#server# A connection could not be accepted: {error.Message}");
                await Task.Delay(PauseAfterFailure, _closing.Token).ConfigureAwait(false);
            }
        }
    }

    private async Task Serve(Socket socket)
    {
        socket.NoDelay = true;
        await using var link = new SocketLink(socket, _closing.Token);
        var isSound = true;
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
                var next = socket.ReceiveAsync(buffer, link.Closing).AsTask();
                var received = await (link.Account == null ? next.WaitAsync(LoginLimit) : next);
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
            // The game has gone, or we close.
        }
        finally
        {
            _server.Leave(link);
        }
    }

    private sealed class SocketLink : ClientLink, IAsyncDisposable
    {
        /// <summary>A game that reads no more must not fill our memory.</summary>
        private const int MostWaiting = 1000;

        private readonly Socket _socket;
        private readonly CancellationTokenSource _closing;
        private readonly Channel<byte[]> _frames = Channel.CreateBounded<byte[]>(MostWaiting);
        private readonly Task _writing;

        public SocketLink(Socket socket, CancellationToken closing)
        {
            _socket = socket;
            _closing = CancellationTokenSource.CreateLinkedTokenSource(closing);
            _writing = Write();
        }

        public CancellationToken Closing => _closing.Token;

        public override void SendFrame(byte[] frame)
        {
            if (!_frames.Writer.TryWrite(frame))
            {
                _closing.Cancel();
            }
        }

        /// <summary>After what is still to be written.</summary>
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
                    await foreach (var frame in _frames.Reader.ReadAllAsync(Closing).ConfigureAwait(false))
                    {
                        for (var sent = 0; sent < frame.Length;)
                        {
                            sent += await _socket.SendAsync(frame.AsMemory(sent), Closing).ConfigureAwait(false);
                        }
                    }

                    _socket.Shutdown(SocketShutdown.Both);
                }
                catch (Exception error) when (error is SocketException or OperationCanceledException)
                {
                    // The game has gone, or we close.
                }
            }
        }
    }
}
