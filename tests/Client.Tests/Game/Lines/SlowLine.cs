using Kesh.Testing;

namespace Kesh.Client.Tests.Game.Lines;

/// <summary>
/// Simulated line between one game and the rooms. A test sets its delay and how many packets get lost. A lost packet is
/// sent again, and all later ones wait for it, so messages always arrive in order.
/// </summary>
public sealed class SlowLine(SlowRooms rooms, Random random) : IRoomLine
{
    /// <summary>Time without a connection after which the game and the room give up the line, in seconds.</summary>
    public const double Timeout = 10;

    private readonly Way _up = new();
    private readonly Way _down = new();
    private double _downSince = double.MaxValue;

    /// <summary>Time that a packet needs in one direction, in seconds.</summary>
    public double Delay { get; set; } = 0.02;

    /// <summary>Percentage of packets that get lost.</summary>
    public int Loss { get; set; }

    public bool IsCut { get; set; }

    public int RoundTrip => (int)(Delay * 2000);

    public bool IsUp { get; private set; }

    public void Open()
    {
        _up.Clear();
        _down.Clear();
        (IsUp, _downSince) = (true, double.MaxValue);
        Send("hello");
    }

    /// <summary>Closes the line as if the game had ended. The room learns at once that the player has left.</summary>
    public void Close()
    {
        IsUp = false;
        rooms.Lose(this);
    }

    public void Send(params object[] request) => _up.Add(request, rooms.Now);

    public object[]? Receive() => _down.Take(rooms.Now);

    public void Tell(params object[] notice) => _down.Add(notice, rooms.Now);

    /// <summary>Delivers the packets that are due. If the line has been cut for too long, gives it up.</summary>
    public void Tick()
    {
        if (!IsUp)
        {
            return;
        }

        _downSince = !IsCut ? double.MaxValue : Math.Min(_downSince, rooms.Now);
        if (rooms.Now - _downSince > Timeout)
        {
            IsUp = false;
            rooms.Lose(this);
            return;
        }

        // Time until a lost packet is sent again, in seconds. The library behind the real lines uses the same formula.
        var patience = 0.025 + (Delay * 2 * 2.1);
        _up.Carry(rooms.Now, Delay, patience, GetsThrough);
        _down.Carry(rooms.Now, Delay, patience, GetsThrough);
        while (IsUp && _up.Take(rooms.Now) is { } request)
        {
            rooms.Take(this, request);
        }
    }

    private bool GetsThrough() => !IsCut && random.Next(100) >= Loss;

    private sealed class Way
    {
        private readonly LinkedList<Packet> _packets = [];

        public void Clear() => _packets.Clear();

        public void Add(object[] content, double now) => _packets.AddLast(new Packet(content, now));

        public void Carry(double now, double delay, double patience, Func<bool> getsThrough)
        {
            foreach (var packet in _packets)
            {
                while (packet.ArrivesAt == double.MaxValue && packet.SentAt <= now)
                {
                    if (getsThrough())
                    {
                        packet.ArrivesAt = packet.SentAt + delay;
                    }
                    else
                    {
                        packet.SentAt += patience;
                    }
                }
            }
        }

        public object[]? Take(double now)
        {
            if (_packets.First is not { } first || first.Value.ArrivesAt > now)
            {
                return null;
            }

            _packets.RemoveFirst();
            return first.Value.Content;
        }

        private sealed class Packet(object[] content, double sentAt)
        {
            public object[] Content => content;

            public double SentAt { get; set; } = sentAt;

            public double ArrivesAt { get; set; } = double.MaxValue;
        }
    }
}
