using System.Drawing;
using System.Text;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Desktop;

/// <summary>
/// Opens the game's window where the player left it. If that isn't possible, it opens in the middle of the main screen.
/// </summary>
internal sealed class KeptWindow
{
    /// <summary>
    /// Time after which an unchanged position and size count as settled, in seconds. When the window is maximised, the
    /// latest settled ones are remembered, because it grows a little before the system reports the change.
    /// </summary>
    private const double QuietTime = 0.3;

    private readonly string _file;
    private readonly ScaledArea _first;
    private ScaledArea _latest;
    private ScaledArea _settled;
    private double _changedAt;

    /// <param name="file">File in which the window's place is stored.</param>
    /// <param name="screens">All screens; at least one.</param>
    public KeptWindow(string file, IReadOnlyList<ScaledArea> screens)
    {
        _file = file;
        _first = _latest = _settled = WindowPlace.Choose(ReadFile(), screens, wasStretched: OperatingSystem.IsWindows());
    }

    public Size Size => _first.Area.Size;

    /// <summary>Scale of the screen on which the window opens.</summary>
    public float Scale => _first.Scale;

    public void Place(nint window) => Sdl.SetWindowPosition(window, _first.Area.X, _first.Area.Y);

    /// <summary>
    /// Remembers the window's position and size. Call it in each frame, because the window may already be gone when the
    /// game ends.
    /// </summary>
    /// <param name="scale">Scale of the screen that shows the window.</param>
    public void Follow(nint window, float scale, double now)
    {
        if (!Sdl.HasOwnSize(window))
        {
            _latest = _settled;
            return;
        }

        var place = new ScaledArea(Sdl.GetPlace(window), scale);
        if (place != _latest)
        {
            (_latest, _changedAt) = (place, now);
        }
        else if (now - _changedAt > QuietTime)
        {
            _settled = place;
        }
    }

    public void Save()
    {
        try
        {
            PatientFile.Write(_file, Encoding.UTF8.GetBytes(WindowPlace.Write(_latest)));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"#app# The window's place can't be kept: {error.Message}");
        }
    }

    private string ReadFile()
    {
        try
        {
            return File.Exists(_file) ? File.ReadAllText(_file) : "";
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"#app# The window's place can't be read: {error.Message}");
            return "";
        }
    }
}
