/*
 * Measures a process over simulated frames and compares the metrics that reach the Java bridge
 * with exact texts. The frame loop supplies the clock, and Counter stands in for the phone and
 * records what would have been sent.
 */
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Meta.Features.Tutorial;
using Kesh.Client.Platform.Phone;
using Kesh.Client.Platform.Tolv;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Runtime;

namespace Kesh.Client.Tests.Meta.Features;

public sealed class MetricTests
{
    [Fact]
    public void A_process_is_reported_with_its_duration_and_the_number_of_missed_frames()
    {
        using var loop = new FrameLoop();
        var phone = new Counter();
        JavaBridge.Use(phone, loop.Main);
        var info = new ProcessInfo(Process.AppReloading, 2, loop.Clock.FrameCount, loop.Clock.MeasuredTime, loop.Clock);
        for (var i = 0; i < 150; i++)
        {
            // One slow frame and 149 normal ones last 0.525 + 149 × 0.02 = 3.505 seconds, reported
            // as 3505. At 60 frames a second this time has room for 210 frames, and 150 were run,
            // which leaves 60 missed.
            loop.Step(i == 0 ? 0.525 : 0.02);
        }

        MetricUtils.SendProcessMetric(info);
        Assert.Equal(["kesh_process_duration 3505 2 7", "kesh_process_missed_frames 60 2 1007"], phone.Metrics);
        // The bridge is set through a static call, so another one replaces the counter before the
        // test ends.
        JavaBridge.Use(new InProcessPhone(new PersistentSettings(), new PersistentSettings(), "", new PhoneShop(), TimeProvider.System), loop.Main);
    }

    private sealed class Counter : IJavaBridge
    {
        public List<string> Metrics { get; } = [];

        public IJavaObject CurrentActivity { get; } = new JavaObject("");

        public IJavaObject? GetStatic(string className, string field) => null;

        public int? GetStaticInt(string className, string field) => null;

        public object? CallStatic(string className, string method, params object?[] arguments)
        {
            // Records the arguments of any static call, whatever its class and method, so an
            // unexpected extra call would also fail the comparison.
            Metrics.Add(string.Join(' ', arguments));
            return null;
        }

        public IJavaObject New(string className, params object?[] arguments) => throw new NotSupportedException();
    }
}
