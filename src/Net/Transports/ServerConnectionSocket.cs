/*
 * Connects on a pool task, then runs two workers on one socket: SendFrames writes and Listen
 * reads. Send puts a frame into a one-place slot and releases _frameWaits, which wakes SendFrames.
 * Listen passes received bytes to the message reader and then releases _heard, the sign of life
 * for which SendFrames waits after each frame. The end of the connection travels the same way, as
 * _closedByServer followed by a release.
 */
using System.Net;
using System.Net.Sockets;
using Kesh.Net.Frames;
using Kesh.Runtime;

namespace Kesh.Net.Transports;

/// <summary>
/// Exchanges frames over TCP. After each frame that it sends, it waits for any message from the server. If nothing
/// arrives within the time-out, the transport has failed, because TCP can take minutes to notice a dead connection.
/// </summary>
public sealed class ServerConnectionSocket : ServerConnection2ThreadsBase
{
    public const int BUFFER_SIZE = 65536;

    private readonly TimeSpan _timeout;
    private readonly SemaphoreSlim _frameWaits = new(0);
    private readonly SemaphoreSlim _heard = new(0);
    private readonly MessageReader _messageReader;
    private readonly Task _connecting;
    /// <summary>
    /// The frame that waits to be sent. _frameWaits is released only when this goes from null to a
    /// frame, so each wake-up of SendFrames finds one here.
    /// </summary>
    private byte[]? _requestBytes;
    private Socket? _socket;
    private volatile bool _closedByServer;

    public ServerConnectionSocket(
        MainThread main, string host, int port, TimeSpan sendTimeout, Action onSuccess, Action<Exception> onError)
        : base(main)
    {
        _timeout = sendTimeout;
        _messageReader = new MessageReader((bytes, length) => OnDataReceived?.Invoke(bytes, length));
        _connecting = Task.Run(() => Connect(host, port));
        _connecting.ContinueWith(
            connected => OnMainThread(() =>
            {
                // Cancellation needs no branch: only Close causes it, and then OnMainThread drops
                // this action. The workers start here because both need the connected _socket; a
                // frame sent earlier waits in its slot.
                if (connected.IsFaulted)
                {
                    onError(connected.Exception.InnerException!);
                    return;
                }

                Start(SendFrames);
                Start(Listen);
                onSuccess();
            }),
            TaskScheduler.Default);
    }

    public override Task WhenConnected => _connecting;

    public override void Send(byte[] bytes)
    {
        // A frame that still waits is replaced and never sent. The release made for it serves the
        // new one.
        if (Interlocked.Exchange(ref _requestBytes, bytes) != null)
        {
            Log.Error("There is unsent data");
            return;
        }

        _frameWaits.Release();
    }

    public override void Close()
    {
        // Cancel first, so that Start ignores the errors that disposing the socket causes in the
        // workers.
        base.Close();
        _socket?.Dispose();
    }

    private async Task Connect(string host, int port)
    {
        // Each step has its own limit: with a time-out of 5 seconds, failing can take about 10.
        var addresses = await Limit(stop => Dns.GetHostAddressesAsync(host, stop), "Get host address");
        await Limit(stop => ConnectToAny(addresses, port, stop), "Connect socket");
    }

    private async Task<Socket> ConnectToAny(IPAddress[] addresses, int port, CancellationToken stop)
    {
        for (var i = 0; ; i++)
        {
            var socket = new Socket(addresses[i].AddressFamily, SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
            try
            {
                await socket.ConnectAsync(addresses[i], port, stop);
                _socket = socket;
                // Close may have run before _socket was set and found nothing to dispose. This
                // check then throws, and the catch disposes the socket.
                stop.ThrowIfCancellationRequested();
                return socket;
            }
            catch (Exception error)
            {
                socket.Dispose();
                // Only a socket error leads to the next address. One limit covers all addresses,
                // so running out of time ends the search.
                if (error is not SocketException || i == addresses.Length - 1)
                {
                    throw;
                }
            }
        }
    }

    private async Task<T> Limit<T>(Func<CancellationToken, Task<T>> step, string what)
    {
        using var limit = CancellationTokenSource.CreateLinkedTokenSource(Closing);
        limit.CancelAfter(_timeout);
        try
        {
            return await step(limit.Token);
        }
        catch (OperationCanceledException) when (!Closing.IsCancellationRequested)
        {
            throw new TimeoutException(what);
        }
    }

    private async Task SendFrames()
    {
        while (true)
        {
            await _frameWaits.WaitAsync(Closing);
            try
            {
                await SendFrame(Interlocked.Exchange(ref _requestBytes, null)!);
            }
            catch (Exception error) when (!Closing.IsCancellationRequested)
            {
                Log.Error("Socket send error " + error.Message);
                ReportError(error.Message);
                return;
            }

            OnSendSuccess?.Invoke();
        }
    }

    private async Task SendFrame(byte[] frame)
    {
        while (_heard.Wait(0))
        {
            // Ignore messages that arrived before this frame is sent. Only later ones show that the connection still
            // works.
        }

        // Check after the loop, which may have consumed the release that announced the closure.
        // Otherwise, the frame could wait for the whole time-out.
        ThrowIfClosed();
        // One call may take only part of the frame: if 65,536 of 100,000 bytes go first, the next
        // call sends 34,464. The time-out applies to each call.
        for (var sent = 0; sent < frame.Length;)
        {
            sent += await _socket!.SendAsync(frame.AsMemory(sent), Closing).AsTask().WaitAsync(_timeout, Closing);
        }

        if (!await _heard.WaitAsync(_timeout, Closing))
        {
            throw new TimeoutException("The server doesn't answer");
        }

        ThrowIfClosed();
    }

    private void ThrowIfClosed()
    {
        if (_closedByServer)
        {
            throw new IOException("The server closed the connection");
        }
    }

    private async Task Listen()
    {
        var buffer = new byte[BUFFER_SIZE];
        while (!_closedByServer)
        {
            var received = 0;
            try
            {
                received = await _socket!.ReceiveAsync(buffer, Closing);
            }
            catch (SocketException error)
            {
                Log.Warning("SOCKET RECEIVE ERROR " + error.Message);
            }

            // A closed connection is reported only when a command is sent. A game that only waits for messages has to
            // ping the server to notice it.
            _closedByServer = received == 0;
            // The flag is set before the release, so the woken sender sees it. Even part of a
            // message counts as a sign of life.
            _messageReader.ContinueRead(buffer.AsSpan(0, received));
            _heard.Release();
        }
    }
}
