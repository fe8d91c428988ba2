/*
 * Times processes between their start and finish events and logs the openings and closings of
 * windows. A start stores a ProcessInfo with the current frame and time; the matching finish
 * removes it, logs its duration and frames and sends it as a metric. Both handlers go through the
 * main thread's queue. Separately, the latest touch count is remembered, so that a shake can be
 * recognized as the request to upload the log.
 */
using System.Globalization;
using Kesh.Client.DevTools.Commands;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Meta.Features.Tutorial;
using Kesh.Client.Platform.Tolv;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User.Commands;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.DevTools.Measuring;

/// <summary>
/// Measures and reports how long battles and loading take. Also uploads the log when a developer shakes the device with
/// five fingers on the screen.
/// </summary>
public sealed class ProfilingController(TolvManager tolvManager, GameOptions options, FrameClock clock, MainThread main) : IInitializable, IDisposable
{
    private const int FingersForLog = 5;

    /// <summary>
    /// Contains the processes that are running now. An entry disappears when its process finishes
    /// or the app's focus or pause state changes.
    /// </summary>
    private readonly Dictionary<Process, ProcessInfo> _dict = [];
    /// <summary>
    /// Counts the starts of each process and, unlike the running measurements, survives changes of
    /// focus and pause.
    /// </summary>
    private readonly Dictionary<Process, int> _processRepeating = [];
    private readonly CompositeDisposable _disposable = [];
    private int _touchesCount;

    private string LocalTime => options.Clock.GetUtcNow().UtcDateTime.ToShortCyrString();

    /// <summary>
    /// Changes of focus or pause discard all running measurements, because time spent outside the
    /// app would otherwise count as part of a process.
    /// </summary>
    public void Initialize() => Streams.AddRange(
        _disposable,
        Streams.Subscribe<ScreenOpeningInfo>(UiEvent.ScreenOpened, info => Log.Info(
            $"#profiler# Screen opened: {info.Screen}, duration: {(int)info.Duration.TotalMilliseconds} ms, frame: {clock.FrameCount}, time: {LocalTime}")),
        Streams.Subscribe<ScreenType>(UiEvent.ScreenClosed, screen => Log.Info(
            $"#profiler# Screen closed: {screen}, frame: {clock.FrameCount}, time: {LocalTime}")),
        Streams.Subscribe<int>(UiEvent.TouchCountChanged, count => _touchesCount = count),
        Streams.Subscribe(UiEvent.DeviceShaken, OnShaken),
        Streams.Subscribe<Process>(ProfilerEvent.ProcessStarted, process => main.InvokeAsync(() => OnProcessStarted(process))),
        Streams.Subscribe<Process>(ProfilerEvent.ProcessFinished, process => main.InvokeAsync(() => OnProcessFinished(process))),
        Streams.Subscribe<bool>(UiEvent.AppFocusChanged, _ => _dict.Clear()),
        Streams.Subscribe<bool>(UiEvent.AppPausedChanged, _ => _dict.Clear()));

    public void Dispose() => _disposable.Dispose();

    private void OnShaken()
    {
        // The shake event carries no touches, so the count comes from the latest touch event and
        // must be exactly five.
        if (options.IsDev && _touchesCount == FingersForLog)
        {
            LogCommands.Upload(LogHistory.GetText()).Forget("#profiler# Sending the log");
        }
    }

    private void OnProcessStarted(Process process)
    {
        // A missing entry counts as 0, so the first start gets number 1 and the next one 2.
        // Starting a process that is still running replaces its measurement.
        var number = _processRepeating[process] = _processRepeating.GetValueOrDefault(process) + 1;
        _dict[process] = new ProcessInfo(process, number, clock.FrameCount, clock.MeasuredTime, clock);
        Log.Info($"#profiler# Process started {process}");
    }

    private void OnProcessFinished(Process process)
    {
        // Without a stored start, for example after a change of focus, there is nothing to measure
        // and the finish is ignored.
        if (!_dict.Remove(process, out var info))
        {
            return;
        }

        // Read once, so that the log and the user event report the same duration.
        var duration = info.RealtimeDuration;
        Log.Info(string.Create(
            CultureInfo.InvariantCulture,
            $"#profiler# Process finished {process}: realtimeDuration {duration:F3}s, "
            + $"renderedFrames {info.TotalRenderedFrames}, missedFrames {info.MissedFrames}"));
        SendMetric(info).Forget("#profiler# A metric");
        // Just these two processes are also sent as user events, with the seconds as text: 3.14159
        // becomes "3.14".
        if (process is Process.Launching or Process.AppLoading)
        {
            new ClientUserEventCommand($"{process}", duration.ToString("F2", CultureInfo.InvariantCulture)).Send();
        }
    }

    private async Task SendMetric(ProcessInfo info)
    {
        // A process can finish before the manager is initialized, so its metric waits here without
        // holding up the caller.
        await tolvManager.WhenTolvInitialized;
        MetricUtils.SendProcessMetric(info);
    }
}
