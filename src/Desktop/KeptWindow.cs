using System.Drawing;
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
    private readonly Rectangle _first;
    private Rectangle _latest;
    private Rectangle _settled;
    private double _changedAt;

    /// <param name="file">File in which the window's place is stored.</param>
    /// <param name="screens">All screens; at least one.</param>
    public KeptWindow(string file, IReadOnlyList<Rectangle> screens)
    {
        _file = file;
        _first = _latest = _settled = WindowPlace.Choose(ReadFile(), screens);
    }

    public Size Size => _first.Size;

    public void Place(nint window) => Sdl.SetWindowPosition(window, _first.X, _first.Y);

    /// <summary>
    /// Remembers the window's position and size. Call it in each frame, because the window may already be gone when the
    /// game ends.
    /// </summary>
    public void Follow(nint window, double now)
    {
        if (!Sdl.HasOwnSize(window))
        {
            _latest = _settled;
            return;
        }

        var place = Sdl.GetPlace(window);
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
            File.WriteAllText(_file, WindowPlace.Write(_latest));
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
