using System.Threading.Channels;
using Kesh.Core.Amf3;

namespace Kesh.Server.Game;

/// <summary>
/// Lets games in over HTTP. Commands come one a request; what the server has to say goes out through a request that
/// waits for it, one message at a time.
/// </summary>
public sealed class PollingDoor(GameServer server)
{
    /// <summary>Shorter than the game's own patience.</summary>
    private static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(20);

    private readonly Dictionary<string, PollingLink> _links = [];

    /// <summary>The body of the answer, or null for somebody who hasn't logged in.</summary>
    public async Task<byte[]?> Answer(string key, byte[] body)
    {
        if (!server.IsKey(key))
        {
            return null;
        }

        var link = LinkOf(key);
        if (body.Length == 0)
        {
            return await link.NextFrame(LongestWait);
        }

        var message = new Amf();
        if (message.DecodeTree(body) > 0 && server.Receive(link, message))
        {
            return [];
        }

        server.Leave(link);
        lock (_links)
        {
            _links.Remove(key);
        }

        return null;
    }

    private PollingLink LinkOf(string key)
    {
        lock (_links)
        {
            foreach (var old in _links.Keys.Where(k => !server.IsKey(k)).ToList())
            {
                _links.Remove(old);
            }

            if (!_links.TryGetValue(key, out var link))
            {
                _links.Add(key, link = new PollingLink());
            }

            return link;
        }
    }

    private sealed class PollingLink : ClientLink
    {
        private const int MostWaiting = 1000;

        private readonly Channel<byte[]> _frames = Channel.CreateBounded<byte[]>(
            new BoundedChannelOptions(MostWaiting) { FullMode = BoundedChannelFullMode.DropOldest });

        public override void Begin()
        {
            while (_frames.Reader.TryRead(out _))
            {
                // Of the connection before.
            }
        }

        public override void SendFrame(byte[] frame) => _frames.Writer.TryWrite(frame);

        public override void Close()
        {
            // The next command of the other game finds that it has no account.
        }

        public async Task<byte[]> NextFrame(TimeSpan wait)
        {
            using var limit = new CancellationTokenSource(wait);
            try
            {
                return await _frames.Reader.ReadAsync(limit.Token);
            }
            catch (OperationCanceledException)
            {
                return [];
            }
        }
    }
}
