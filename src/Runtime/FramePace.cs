namespace Kesh.Runtime;

/// <summary>
/// Decides how long a window waits for the screen with each frame, and how much time passes in the game meanwhile.
/// Otherwise, some frames would be shown for longer than others, and movements would stutter.
/// </summary>
/// <remarks>
/// For each frame, call <see cref="Begin"/>, <see cref="Drawn"/> and <see cref="Shown"/>. All times are in seconds.
/// </remarks>
public sealed class FramePace
{
    /// <summary>Wanted number of frames per second.</summary>
    private const double Target = 60;

    /// <summary>
    /// Number of frames per second below which a faster rate is chosen, even if it is further from the target.
    /// </summary>
    private const double Least = 49;

    /// <summary>
    /// How much faster than its reported rate a screen is taken to be at most, in refreshes per second. Systems round
    /// the rate down.
    /// </summary>
    private const double MaxRounding = 1.5;

    /// <summary>
    /// How much faster than its reported rate a screen usually is, in refreshes per second. Without it, game time would
    /// jump once a second on a television with 29.97 Hz.
    /// </summary>
    private const double UsualRounding = 0.5;

    /// <summary>Share of the difference between game time and real time that each frame makes up for.</summary>
    private const double Correction = 0.05;

    /// <summary>A frame is long if it takes this many times the usual length.</summary>
    private const double LongFrame = 1.5;

    /// <summary>Number of long frames in a row after which the window waits for fewer refreshes.</summary>
    private const int MaxLongFrames = 11;

    /// <summary>Time after which the window tries to wait for all refreshes again.</summary>
    private const double FirstPause = 30;

    /// <summary>
    /// If the frames are long again within this time after a new try, the pause before the next try is doubled.
    /// </summary>
    private const double Trial = 2;

    /// <summary>Wait for the screen after which a window without focus counts as hidden.</summary>
    private const double HiddenWait = 0.1;

    private int _screenRate;
    private int _wanted;
    private int _possible;
    private double _begun;
    private double _drawn;
    private double _time;
    private double _work;
    private bool _isBusy;
    private bool _isHidden;
    private int _longFrames;
    private double _pause;
    private double _nextTry = double.NegativeInfinity;

    /// <summary>
    /// Number of times per second that the screen refreshes its picture, rounded down; 0 if the window can't wait for
    /// the screen.
    /// </summary>
    public int ScreenRate
    {
        get => _screenRate;
        set
        {
            if (value != _screenRate)
            {
                _screenRate = value;
                _wanted = _possible = value == 0 ? 0 : ChooseRefreshes(value);
                _nextTry = double.NegativeInfinity;
            }
        }
    }

    /// <summary>
    /// Number of the screen's refreshes for which each frame is shown; 0 if the window shouldn't wait for the screen.
    /// </summary>
    public int Refreshes => _isHidden || _isBusy ? 0 : _possible;

    /// <summary>
    /// Minimum time from one frame to the next. It is slightly shorter than the frames of the screen, so that it only
    /// matters if nothing waits for the screen.
    /// </summary>
    public double LeastLength => Refreshes == 0 ? 1 / Target : _wanted / (_screenRate + MaxRounding);

    /// <summary>Usual length of a frame that waits for the screen.</summary>
    private double Length => _wanted / (_screenRate + UsualRounding);

    /// <summary>Stops waiting for the screen until the player uses the window.</summary>
    public void Hide() => _isHidden = true;

    /// <summary>Begins a frame. Returns how much time has passed in the game since the previous one.</summary>
    public double Begin(double now)
    {
        var before = _time;
        _begun = now;
        _time = Math.Max(before, Refreshes == 0 ? now : Even(now));
        return _time - before;
    }

    /// <summary>Call this when the frame is drawn and will be handed over to the screen.</summary>
    public void Drawn(double now) => _drawn = now;

    /// <summary>Call this when the window has handed the frame over and has waited for the screen.</summary>
    /// <param name="hasFocus">Whether the player uses the window.</param>
    public void Shown(double now, bool hasFocus)
    {
        if (_wanted == 0)
        {
            return;
        }

        // Some systems let a hidden window wait for a long time, because nobody sees its frames.
        _isHidden = !hasFocus && (_isHidden || now - _drawn > HiddenWait);

        // If drawing takes longer than a frame, waiting for the next refresh would cost even more time.
        _work += (Math.Min(_drawn - _begun, 2 * Length) - _work) / 10;
        _isBusy = _work > (_isBusy ? 0.8 : 1) * Length;

        if (_possible < _wanted && now >= _nextTry)
        {
            _possible = _wanted;
        }

        _longFrames = Refreshes > 0 && now - _begun > LongFrame * Length ? _longFrames + 1 : 0;
        if (_longFrames == MaxLongFrames)
        {
            // The screen is slower than reported, or the graphics card is. The latter often passes.
            _longFrames = 0;
            _possible /= 2;
            _pause = now < _nextTry + Trial ? 2 * _pause : FirstPause;
            _nextTry = now + _pause;
        }
    }

    private static int ChooseRefreshes(int screenRate)
    {
        var closest = Math.Max((int)Math.Round(screenRate / Target), 1);
        return closest > 1 && screenRate < Least * closest ? closest - 1 : closest;
    }

    /// <summary>
    /// Returns the time in the game if this frame takes as long as all others. If that is far from real time, for
    /// example after a hitch, returns real time.
    /// </summary>
    private double Even(double now)
    {
        var expected = _time + Length;
        var late = now - expected;
        return Math.Abs(late) > Length / 2 ? now : expected + (Correction * late);
    }
}
