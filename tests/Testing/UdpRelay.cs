using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;

namespace Kesh.Testing;

/// <summary>
/// Passes UDP packets on between games and a server. It can delay or drop them, and interrupt the connection.
/// </summary>
public sealed class UdpRelay : IDisposable
{
    private readonly ConcurrentDictionary<IPEndPoint, Socket> _ways = [];
    private readonly CancellationTokenSource _end = new();
    private readonly Socket _front = Open();
    private readonly IPEndPoint _server;

    public UdpRelay(int serverPort)
    {
        _server = new IPEndPoint(IPAddress.Loopback, serverPort);
        Port = ((IPEndPoint)_front.LocalEndPoint!).Port;
        _ = Copy(_front, null);
    }

    public int Port { get; }

    /// <summary>Delay in each direction, in milliseconds.</summary>
    public volatile int Delay;

    /// <summary>Percentage of packets that are dropped.</summary>
    public volatile int Loss;

    /// <summary>Whether all packets are dropped.</summary>
    public volatile bool IsCut;

    public void Dispose()
    {
        _end.Cancel();
        _front.Dispose();
        foreach (var way in _ways.Values)
        {
            way.Dispose();
        }
    }

    private static Socket Open()
    {
        var socket = new Socket(AddressFamily.InterNetwork, SocketType.Dgram, ProtocolType.Udp) { ReceiveBufferSize = 1 << 20 };
        socket.Bind(new IPEndPoint(IPAddress.Loopback, 0));
        return socket;
    }

    /// <param name="from">Socket on which packets arrive.</param>
    /// <param name="game">Game to which the server's answers go; null for packets from games.</param>
    private async Task Copy(Socket from, IPEndPoint? game)
    {
        var buffer = new byte[64 * 1024];
        while (!_end.IsCancellationRequested)
        {
            try
            {
                var received = await from.ReceiveFromAsync(buffer, SocketFlags.None, _server, _end.Token).ConfigureAwait(false);
                if (IsCut || Random.Shared.Next(100) < Loss)
                {
                    continue;
                }

                var packet = buffer[..received.ReceivedBytes];
                var (way, target) = game == null ? (FindWay((IPEndPoint)received.RemoteEndPoint), _server) : (_front, game);
                _ = Pass(packet, way, target);
            }
            catch (SocketException)
            {
                // The other end has closed its port.
            }
            catch (Exception error) when (error is OperationCanceledException or ObjectDisposedException)
            {
                return;
            }
        }
    }

    private Socket FindWay(IPEndPoint game) => _ways.GetOrAdd(game, end =>
    {
        var way = Open();
        _ = Copy(way, end);
        return way;
    });

    private async Task Pass(byte[] packet, Socket way, IPEndPoint target)
    {
        try
        {
            if (Delay > 0)
            {
                await Task.Delay(Delay, _end.Token).ConfigureAwait(false);
            }

            await way.SendToAsync(packet, SocketFlags.None, target, _end.Token).ConfigureAwait(false);
        }
        catch (Exception error) when (error is SocketException or OperationCanceledException or ObjectDisposedException)
        {
            // The test is over.
        }
    }
}
