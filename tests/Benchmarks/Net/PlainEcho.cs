using System.Diagnostics;
using System.Net;
using System.Net.Sockets;

namespace Kesh.Benchmarks.Net;

/// <summary>
/// Measures the minimum round-trip time on this machine at this moment, with a plain packet that is sent back at once.
/// </summary>
internal sealed class PlainEcho : IDisposable
{
    private const double MillisecondsBetween = 5;

    private readonly Socket _socket = Open();
    private readonly byte[] _packet = new byte[sizeof(double)];
    private double _next;

    public PlainEcho(int port) => _socket.Connect(IPAddress.Loopback, port);

    public List<double> Delays { get; private set; } = [];

    private static double Now => Stopwatch.GetElapsedTime(0).TotalMilliseconds;

    /// <summary>Sends all packets back in the background until the process ends. Returns the port.</summary>
    public static int Serve()
    {
        var socket = Open();
        new Thread(() =>
        {
            EndPoint from = new IPEndPoint(IPAddress.Loopback, 0);
            for (var packet = new byte[sizeof(double)]; ;)
            {
                socket.SendTo(packet.AsSpan(0, socket.ReceiveFrom(packet, ref from)), from);
            }
        })
        { IsBackground = true }.Start();
        return ((IPEndPoint)socket.LocalEndPoint!).Port;
    }

    public void Forget() => Delays = new List<double>(10_000);

    public void Update()
    {
        if (_socket.Available > 0)
        {
            _socket.Receive(_packet);
            Delays.Add(Now - BitConverter.ToDouble(_packet));
        }

        if (Now >= _next)
        {
            _next = Now + MillisecondsBetween;
            BitConverter.TryWriteBytes(_packet, Now);
            _socket.Send(_packet);
        }
    }

    public void Dispose() => _socket.Dispose();

    private static Socket Open()
    {
        var socket = new Socket(AddressFamily.InterNetwork, SocketType.Dgram, ProtocolType.Udp);
        socket.Bind(new IPEndPoint(IPAddress.Loopback, 0));
        return socket;
    }
}
