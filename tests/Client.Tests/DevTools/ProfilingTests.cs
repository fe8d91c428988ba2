/*
 * Closes a window while ProfilingController listens, and checks the time in the line that it logs.
 * The controller takes its time from the clock in GameOptions, which lets the test choose a time
 * zone that differs from UTC.
 */
using Kesh.Client.DevTools.Measuring;
using Kesh.Client.Foundation;
using Kesh.Client.Platform.Tolv;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using Kesh.Testing;

namespace Kesh.Client.Tests.DevTools;

public sealed class ProfilingTests
{
    [Fact]
    public void The_time_at_which_a_window_closed_is_converted_to_local_time_only_once()
    {
        using var log = new CapturedLog();
        using var loop = new FrameLoop();
        using var tolv = new TolvManager(DB.Load(DB.PackedFolder));
        var clock = new DistantClock();
        var options = new GameOptions { ContentFolder = "", DataFolder = "", FindAuthUrl = static () => Task.FromResult(""), Clock = clock };
        using var profiler = new ProfilingController(tolv, options, loop.Clock, loop.Main);
        profiler.Initialize();
        // No frame is stepped afterwards, so the line has to be written while the event is raised.
        Streams.Raise(UiEvent.ScreenClosed, ScreenType.Home);
        // The expected ending is formatted from 12:00 UTC, not from the 15:00 of the clock's own
        // zone. Single also fails if the set-up logs anything.
        Assert.EndsWith($"time: {clock.GetUtcNow().UtcDateTime.ToShortCyrString()}", Assert.Single(log.Lines), StringComparison.Ordinal);
    }

    /// <summary>
    /// A clock whose local time differs from UTC. Otherwise, the test would miss a second conversion on a machine in
    /// UTC.
    /// </summary>
    private sealed class DistantClock : TimeProvider
    {
        public override TimeZoneInfo LocalTimeZone { get; } =
            TimeZoneInfo.CreateCustomTimeZone("there", TimeSpan.FromHours(3), null, null);

        /// <summary>
        /// The time is fixed because the test reads it again after the controller has.
        /// </summary>
        public override DateTimeOffset GetUtcNow() => new(2027, 1, 1, 12, 0, 0, TimeSpan.Zero);
    }
}
