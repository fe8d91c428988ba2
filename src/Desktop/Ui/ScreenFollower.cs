/*
 * Previews one screen on a stage and builds it anew after changes below the screens folder. The
 * watcher's handlers only set a flag. Look, which the stage's loop calls in its update phase,
 * turns the flag into a due time, and calls Show when that has passed, so a reload happens only
 * within a step of the loop.
 */
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Tools;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Desktop.Ui;

/// <summary>Shows a screen in the window, and reloads it whenever a file of a screen is saved.</summary>
internal sealed class ScreenFollower : IDisposable
{
    /// <summary>Time to wait after a change, in seconds, because editors save files in several steps.</summary>
    private const double QuietSeconds = 0.1;

    private readonly Stage _stage;
    private readonly string _screen;
    private readonly FileSystemWatcher _watcher;
    private readonly IDisposable _step;
    private ScreenPreview? _preview;
    /// <summary>
    /// Set on the watcher's threads and read by the loop, hence volatile.
    /// </summary>
    private volatile bool _isChanged;
    /// <summary>
    /// The clock's real time at which the screen is due to be shown again, or 0 if nothing is
    /// waiting.
    /// </summary>
    private double _showsAt;

    public ScreenFollower(Stage stage, string screen)
    {
        (_stage, _screen) = (stage, screen);
        _watcher = new FileSystemWatcher(AssetFolder.Path("screens")) { IncludeSubdirectories = true };
        _watcher.Changed += (_, _) => _isChanged = true;
        _watcher.Created += (_, _) => _isChanged = true;
        _watcher.Renamed += (_, _) => _isChanged = true;
        _watcher.EnableRaisingEvents = true;
        _step = stage.Loop.Every(FramePhase.Update, Look);
        Show();
    }

    /// <summary>
    /// The step ends first, so that Look can't build another preview after this one is gone.
    /// </summary>
    public void Dispose()
    {
        _step.Dispose();
        _watcher.Dispose();
        _preview?.Dispose();
    }

    /// <summary>
    /// Each change moves the due time: with changes seen at 10.00 and 10.05, the screen reloads in
    /// the first update from 10.15 on.
    /// </summary>
    private void Look()
    {
        var now = _stage.Loop.Clock.RealTime;
        if (_isChanged)
        {
            _isChanged = false;
            _showsAt = now + QuietSeconds;
        }
        else if (_showsAt > 0 && now >= _showsAt)
        {
            _showsAt = 0;
            Show();
        }
    }

    /// <summary>
    /// Removes the previous canvas before it builds the next, so that two never lie on top of each
    /// other. At the first call there is none.
    /// </summary>
    private void Show()
    {
        _preview?.Canvas.Destroy();
        _preview?.Dispose();
        _preview = new ScreenPreview(_stage, new ScreenFiles(), UiTool.ContentFolder);
        _preview.Show(_screen);
    }
}
