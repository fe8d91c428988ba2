using Kesh.Runtime;

namespace Kesh.Core.Events;

/// <summary>
/// Delivers queued events once per displayed frame. Large numbers of events are spread over several frames.
/// </summary>
public sealed class StreamsController(TimeProvider? clock = null) : ITickable
{
    public const int FrameLimitMilliseconds = 2;

    private readonly TimeProvider _clock = clock ?? TimeProvider.System;

    /// <summary>Processes all channels at least once, however slow the machine is.</summary>
    public void Tick()
    {
        var start = _clock.GetTimestamp();
        for (var isFirst = true; !Streams.IsQueueEmpty(); isFirst = false)
        {
            if (!isFirst && _clock.GetElapsedTime(start).TotalMilliseconds >= FrameLimitMilliseconds)
            {
                return;
            }

            Streams.ProcessQueue();
        }
    }
}
