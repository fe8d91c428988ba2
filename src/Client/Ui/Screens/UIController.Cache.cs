/*
 * Creates the windows of screens and keeps them for the controller's lifetime. Unless screens load
 * lazily, Initialize starts FillCache, which has BuildAhead go through the rows and give up the
 * frame whenever its time is used up. AddToCache stores each result in _cache, where OpenNew looks
 * first; on a miss, OpenNew calls BuildWindows itself. _windowCache holds one window per template,
 * so screens that list the same template share it. The next change of scene is held back by a task
 * until FillCache ends.
 */
using System.Diagnostics;
using System.Text;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Scene;
using Kesh.Core.App;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Screens;

/// <content>
/// The building of screens. Most of them are built in advance, over several frames, and the others when they first
/// open.
/// </content>
public sealed partial class UIController
{
    /// <summary>
    /// Checked only after a whole row, so one slow screen can exceed it. With rows of 3 ms each,
    /// the elapsed times are 3, 6 and 9, and the wait comes after the third.
    /// </summary>
    private const double MillisecondsPerFrame = 8;

    /// <summary>
    /// Screens that are opened once behind the splash screen when the player returns from a battle, so that they open
    /// quickly later.
    /// </summary>
    private static readonly ScreenType[] PreOpened = [ScreenType.Deck, ScreenType.Bank];

    private Node CanvasNode => _canvas.Node;

    /// <summary>
    /// Initialize calls this before it subscribes to requests, and the code runs at once up to its
    /// first wait. Therefore it calls Open and Close directly: an event raised here wouldn't reach
    /// this controller yet.
    /// </summary>
    private async Task FillCache()
    {
        var done = new TaskCompletionSource();
        Streams.Raise<Task>(UiEvent.DelaySceneChanging, done.Task);
        try
        {
            LogFillCache("started");
            var times = new Dictionary<ScreenType, double>();
            if (_appContext.AppPhase.Value == AppPhase.Battle)
            {
                // Show the splash screen first, because building the other screens can take several frames.
                Open(new ScreenQuery(null, ScreenType.LoadingSplashScreen), unique: true);
                var heavy = _screens.Where(row => row.PreloadUnderSplash).ToList();
                await BuildAhead(heavy, times, row =>
                {
                    if (PreOpened.Contains(row.Screen))
                    {
                        // Reopening the splash screen puts it last on the stack, so that it is
                        // drawn over the new screen: [splash] becomes [Deck, splash]. There is no
                        // wait between these calls, so no frame shows the screen uncovered.
                        Close(ScreenType.LoadingSplashScreen);
                        Open(new ScreenQuery(null, row.Screen), unique: false);
                        Open(new ScreenQuery(null, ScreenType.LoadingSplashScreen), unique: false);
                    }
                });
                LogFillCache("finished heavy");
                foreach (var screen in PreOpened)
                {
                    // BuildAhead ends with a wait, so these screens have been open for at least
                    // one frame. Their windows stay in _cache after closing.
                    Close(screen);
                }
            }

            Close(ScreenType.LoadingSplashScreen);
            // This pass covers all rows. AddToCache skips those that the first pass has built, so
            // their times stay as measured.
            await BuildAhead(_screens, times);
            // The scene can end during the waits. The finally block still ends the task on this
            // path.
            if (CanvasNode.IsDestroyed)
            {
                return;
            }

            // Building has added windows to the same canvas, so put the open screens back in their
            // order.
            RestoreSiblings();
            done.TrySetResult();
            LogFillCache("finished");
            Report(times);
        }
        catch
        {
            // Close the splash screen here, too, so that the player isn't stuck behind it. Screens that haven't been
            // built yet are built when they first open.
            Close(ScreenType.LoadingSplashScreen);
            throw;
        }
        finally
        {
            // End the task even if building failed, because the next change of scene waits for it.
            done.TrySetResult();
        }
    }

    private async Task BuildAhead(List<ScreenData> rows, Dictionary<ScreenType, double> times, Action<ScreenData>? built = null)
    {
        var frameStart = Stopwatch.GetTimestamp();
        // Rows marked IsBuiltLater are left to OpenNew. The list is read across several frames and
        // must not change meanwhile, or the enumeration throws.
        foreach (var row in rows.Where(static row => !row.IsBuiltLater))
        {
            if (CanvasNode.IsDestroyed)
            {
                return;
            }

            AddToCache(row, times);
            // Also called for a row that was already in the cache.
            built?.Invoke(row);
            if (Stopwatch.GetElapsedTime(frameStart).TotalMilliseconds >= MillisecondsPerFrame)
            {
                await Waits.WaitOneFrame(_disposed.Token);
                frameStart = Stopwatch.GetTimestamp();
            }
        }

        await Waits.WaitOneFrame(_disposed.Token);
    }

    private void AddToCache(ScreenData row, Dictionary<ScreenType, double> times)
    {
        // An earlier pass, or a player who opened the screen during a wait, may have built it
        // already.
        if (_cache.ContainsKey(row.Screen))
        {
            return;
        }

        // True only during this build, which has no wait inside. Builds that OpenNew starts don't
        // set it.
        _appContext.IsUiPreloading.Value = true;
        try
        {
            var start = Stopwatch.GetTimestamp();
            // Stored only after all windows exist. If one fails, the screen gets no entry, and its
            // next opening tries again with the windows that _windowCache already holds.
            _cache[row.Screen] = BuildWindows(row.Screen, row);
            times[row.Screen] = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        }
        catch (Exception error)
        {
            Streams.Raise(
                UiEvent.DevCriticalError,
                $"#ui# Exception while AddToCache! \nScreen: {row.Screen}, \ninstaller: {_screenInstaller.Name}, \n" +
                $"canvas: {CanvasNode.GetScenePath()}, \nException: {error}");
            throw;
        }
        finally
        {
            _appContext.IsUiPreloading.Value = false;
        }
    }

    private List<Window> BuildWindows(ScreenType type, ScreenData? row)
    {
        row ??= _screens.Find(r => r.Screen == type) ??
            throw new InvalidOperationException($"#ui# Screen {type} not found in _screens");
        var windows = new List<Window>();
        foreach (var template in row.Elements)
        {
            // Screens with the templates [A, B] and [B, C] get three windows in total, not four.
            if (!_windowCache.TryGetValue(template, out var window))
            {
                window = template.Create(CanvasNode, active: false).Get<Window>() ??
                    throw new InvalidOperationException($"#ui# {template} has no window");
                _windowCache[template] = window;
            }

            // Keep the order of the row's elements, because the WindowIndex of a link is a
            // position in this list.
            windows.Add(window);
        }

        return windows;
    }

    private void LogFillCache(string state) => Log.Info(
        $"#ui# fill cache {state}, installer: {_screenInstaller.Name}, canvas: {CanvasNode.GetScenePath()}, " +
        $"Time: {FrameLoop.Current.Clock.RealTime}");

    private static void Report(Dictionary<ScreenType, double> times)
    {
        if (!BuildConfig.IsDebugEnabled())
        {
            return;
        }

        var lines = new StringBuilder("Screens instantiate times\n");
        foreach (var (screen, milliseconds) in times.OrderByDescending(pair => pair.Value))
        {
            // The name is padded to 40 characters, so that the times line up. A null provider
            // means the current culture, which decides the decimal separator.
            lines.Append(null, $"{screen,-40} {milliseconds:F2} ms\n");
        }

        Log.Info(lines.ToString());
    }
}
