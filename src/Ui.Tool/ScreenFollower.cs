using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Tools;
using Kesh.Desktop;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Ui.Tool;

/// <summary>Shows a screen in the window, and reloads it whenever a file of a screen is saved.</summary>
/// <param name="screen">Path of its file below assets/screens, without the extension.</param>
internal sealed class ScreenFollower(string screen) : Component
{
    /// <summary>Time to wait after a change, in seconds, because editors save files in several steps.</summary>
    private const double QuietSeconds = 0.1;

    private readonly FileSystemWatcher _watcher = new(AssetFolder.Path("screens")) { IncludeSubdirectories = true };
    private IDisposable? _step;
    private ScreenPreview? _preview;
    private volatile bool _isChanged;
    private double _showsAt;

    protected override void Awake()
    {
        _watcher.Changed += (_, _) => _isChanged = true;
        _watcher.Created += (_, _) => _isChanged = true;
        _watcher.Renamed += (_, _) => _isChanged = true;
        _watcher.EnableRaisingEvents = true;
        _step = Stage.Loop.Every(FramePhase.Update, Look);
        Show();
    }

    protected override void OnDestroy()
    {
        _step?.Dispose();
        _watcher.Dispose();
        _preview?.Dispose();
    }

    private void Look()
    {
        var now = Stage.Loop.Clock.RealTime;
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

    private void Show()
    {
        _preview?.Canvas.Destroy();
        _preview?.Dispose();
        _preview = new ScreenPreview(Stage, new ScreenFiles(), RealGame.ContentFolder);
        _preview.Show(screen);
    }
}
