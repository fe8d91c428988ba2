using Kesh.Core.Amf3;

namespace Kesh.Server.Game;

/// <summary>
/// Connects games over HTTP. Each command comes in a request of its own. The server's messages are sent one at a time,
/// as answers to a request that waits for them.
/// </summary>
public sealed class PollingDoor(GameServer server, TimeProvider clock)
{
    /// <summary>Maximum time for which a request waits for a message. The game's own time-out is longer.</summary>
    private static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(20);

    /// <summary>
    /// Time without requests after which a game counts as gone. Over HTTP there is no lasting connection that would
    /// break.
    /// </summary>
    private static readonly TimeSpan LongestSilence = TimeSpan.FromMinutes(2);

    private readonly Dictionary<string, PollingLink> _links = [];

    /// <summary>Returns the answer's body; null if the key is unknown or the command isn't accepted.</summary>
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
        private const int MaxWaiting = 1000;

        private readonly Lock _gate = new();
        private readonly Queue<byte[]> _frames = [];
        private TaskCompletionSource<byte[]>? _waiting;

        /// <summary>Timestamp of the last request.</summary>
        public long LastAsked { get; set; }

        /// <summary>
        /// Drops messages that were waiting before this login, because the game gets them again in other ways. Also
        /// ends the request that waits for a message, because it may belong to a lost connection. A game that still
        /// needs the request repeats it.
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
                if (_frames.Count > MaxWaiting)
                {
                    _frames.Dequeue();
                }
            }
        }

        public override void Close()
        {
            // There is no lasting connection to close. The game's next command is refused, because the player no longer
            // uses this link.
            lock (_gate)
            {
                EndWaiting();
            }
        }

        /// <summary>
        /// Returns the next message; empty if none comes in time. A game waits with one request at a time, so a new
        /// request ends the previous one.
        /// </summary>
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
