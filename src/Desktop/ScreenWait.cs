using System.Diagnostics;
using Kesh.Runtime;
using Microsoft.Xna.Framework;

namespace Kesh.Desktop;

/// <summary>
/// Lets the window wait for its screen with each frame, so that all frames are shown for the same time. It follows the
/// window to other screens.
/// </summary>
/// <param name="clock">Measures the time since the window was opened.</param>
/// <param name="isWanted">False to let all frames follow real time and never wait.</param>
internal sealed class ScreenWait(Game game, Stopwatch clock, bool isWanted)
{
    /// <summary>Rate that a screen is taken to have if the system doesn't know it, in refreshes per second.</summary>
    private const int UsualRate = 60;

    private readonly FramePace _pace = new();
    private bool _isPossible = isWanted;
    private int _refreshes;

    /// <summary>Begins a frame. Returns how much time passes in the game, in seconds.</summary>
    public double Begin(double now) => _pace.Begin(now);

    /// <summary>Call this before the window hands the frame over to the screen.</summary>
    public void BeforeShowing() => _pace.Drawn(clock.Elapsed.TotalSeconds);

    /// <summary>Call this after the window has handed the frame over to the screen.</summary>
    public void AfterShowing()
    {
        if (!_isPossible)
        {
            return;
        }

        if (_refreshes > 0)
        {
            // Some systems wait only when the next picture is begun. Begin it now, so that the next frame knows what
            // the player does during the wait.
            game.GraphicsDevice.Clear(Color.Black);
        }

        _pace.Shown(clock.Elapsed.TotalSeconds, game.IsActive);
        _pace.ScreenRate = Sdl.GetScreenRate(game.Window.Handle) is > 0 and var rate ? rate : UsualRate;
        Apply();
    }

    /// <summary>Call this when the window is minimised. It doesn't wait until the player returns.</summary>
    public void Pause()
    {
        _pace.Hide();
        Apply();
    }

    private void Apply()
    {
        if (_refreshes != _pace.Refreshes)
        {
            _refreshes = _pace.Refreshes;
            _isPossible = Sdl.TryWaitForScreen(_refreshes);
            if (!_isPossible)
            {
                _pace.ScreenRate = _refreshes = 0;
            }
        }

        game.TargetElapsedTime = TimeSpan.FromSeconds(_pace.LeastLength);
    }
}
