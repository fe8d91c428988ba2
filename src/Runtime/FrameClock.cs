namespace Kesh.Runtime;

/// <summary>Measures real time and scaled game time. The loop advances it at the start of each frame.</summary>
public sealed class FrameClock
{
    /// <summary>
    /// Maximum real time that counts as game time in a single frame, in seconds, so that the game doesn't jump ahead
    /// after a hitch.
    /// </summary>
    public const double LongestScaledFrame = 1.0 / 3.0;

    private float _timeScale = 1f;

    /// <summary>
    /// Real time between the loop's start and the beginning of this frame, in seconds. Frames that the player hasn't
    /// seen don't count; see <see cref="IsUnseen"/>.
    /// </summary>
    public double RealTime { get; private set; }

    /// <summary>
    /// Like <see cref="RealTime"/>, but also counts the frames that the player hasn't seen. Use it only for measuring.
    /// </summary>
    public double MeasuredTime { get; private set; }

    /// <summary>Scaled game time since the start, in seconds.</summary>
    public double Time { get; private set; }

    /// <summary>Real length of the previous frame, in seconds.</summary>
    public float RealDelta { get; private set; }

    /// <summary>Scaled length of the previous frame, in seconds.</summary>
    public float Delta { get; private set; }

    /// <summary>Number of frames that have begun, including the current one.</summary>
    public int FrameCount { get; private set; }

    /// <summary>Speed of game time; 0 stops it, while real time continues.</summary>
    public float TimeScale
    {
        get => _timeScale;
        set => _timeScale = value >= 0f ? value : throw new ArgumentOutOfRangeException(nameof(value));
    }

    /// <summary>Whether the player neither sees nor hears this frame, because the window isn't ready yet.</summary>
    public bool IsUnseen { get; private set; }

    internal void Advance(double realSeconds)
    {
        IsUnseen = false;
        RealDelta = (float)realSeconds;
        RealTime += realSeconds;
        MeasuredTime += realSeconds;
        var scaled = Math.Min(realSeconds, LongestScaledFrame) * _timeScale;
        Delta = (float)scaled;
        Time += scaled;
        FrameCount++;
    }

    internal void AdvanceUnseen(double realSeconds)
    {
        Advance(0);
        IsUnseen = true;
        MeasuredTime += realSeconds;
    }
}
