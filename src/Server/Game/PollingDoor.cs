using Kesh.Core.Amf3;

namespace Kesh.Server.Game;

/// <summary>
/// Lets games in over HTTP. Commands come one a request; what the server has to say goes out through a request that
/// waits for it, one message at a time.
/// </summary>
public sealed class PollingDoor(GameServer server, TimeProvider clock)
{
    /// <summary>Shorter than the game's own patience.</summary>
    private static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(20);

    /// <summary>A game asks all the time. One that doesn't has gone: no connection of its own breaks to tell so.</summary>
    private static readonly TimeSpan LongestSilence = TimeSpan.FromMinutes(2);

    private readonly Dictionary<string, PollingLink> _links = [];

    /// <summary>The body of the answer, or null if the key belongs to no login.</summary>
    /// <param name="key">The key that the game received when it logged in.</param>
    /// <param name="body">A command, or empty for a request that waits for a message.</param>
    /// <param name="gone">Cancelled when the game no longer waits.</param>
    public async Task<byte[]?> Answer(string key, byte[] body, CancellationToken gone)
    {
        if (!server.IsKey(key))
        {
            return null;
        }

        var link = LinkOf(key);
        if (body.Length == 0)
        {
            return await link.NextFrame(LongestWait, gone);
        }

        var message = new Amf();
        if (message.DecodeTree(body) > 0 && server.Receive(link, message))
        {
            return [];
        }

        Drop(key, link);
        return null;
    }

    public void DropSilent()
    {
        KeyValuePair<string, PollingLink>[] silent;
        lock (_links)
        {
            silent = [.. _links.Where(entry => clock.GetElapsedTime(entry.Value.LastAsked) > LongestSilence)];
        }

        foreach (var (key, link) in silent)
        {
            Drop(key, link);
        }
    }

    private void Drop(string key, PollingLink link)
    {
        server.Leave(link);
        lock (_links)
        {
            _links.Remove(key);
        }
    }

    private PollingLink LinkOf(string key)
    {
        lock (_links)
        {
            if (!_links.TryGetValue(key, out var link))
            {
                _links.Add(key, link = new PollingLink());
            }

            link.LastAsked = clock.GetTimestamp();

            return link;
        }
    }

    private sealed class PollingLink : ClientLink
    {
        private const int MostWaiting = 1000;

        private readonly Lock _gate = new();
        private readonly Queue<byte[]> _frames = [];
        private TaskCompletionSource<byte[]>? _waiting;

        /// <summary>A timestamp.</summary>
        public long LastAsked { get; set; }

        /// <summary>
        /// What an earlier connection didn't fetch comes again by other ways, and its request, which may still wait, must
        /// not take what is meant for this one. If it was this one's, the game asks again.
        /// </summary>
        public override void Begin()
        {
            base.Begin();
            lock (_gate)
            {
                _frames.Clear();
                EndWaiting();
            }
        }

        public override void SendFrame(byte[] frame)
        {
            lock (_gate)
            {
                if (_waiting is { } waiting)
                {
                    _waiting = null;
                    waiting.SetResult(frame);
                    return;
                }

                _frames.Enqueue(frame);
                if (_frames.Count > MostWaiting)
                {
                    _frames.Dequeue();
                }
            }
        }

        public override void Close()
        {
            // The next command of the other game finds that it has no account.
            lock (_gate)
            {
                EndWaiting();
            }
        }

        /// <summary>A game waits with one request: a new one means that the last was given up.</summary>
        public async Task<byte[]> NextFrame(TimeSpan wait, CancellationToken gone)
        {
            var waiting = new TaskCompletionSource<byte[]>(TaskCreationOptions.RunContinuationsAsynchronously);
            lock (_gate)
            {
                EndWaiting();
                if (_frames.TryDequeue(out var frame))
                {
                    return frame;
                }

                _waiting = waiting;
            }

            await Task.WhenAny(waiting.Task, Task.Delay(wait, gone));
            lock (_gate)
            {
                if (_waiting == waiting)
                {
                    EndWaiting();
                }
            }

            return await waiting.Task;
        }

        private void EndWaiting()
        {
            _waiting?.SetResult([]);
            _waiting = null;
        }
    }
}
