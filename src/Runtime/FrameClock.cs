namespace Kesh.Runtime;

/// <summary>Real time and scaled game time, stepped once a displayed frame by whoever owns the loop.</summary>
public sealed class FrameClock
{
    /// <summary>A longer frame counts as this much game time, so that a hitch doesn't throw the game ahead.</summary>
    public const double LongestScaledFrame = 1.0 / 3.0;

    private float _timeScale = 1f;

    /// <summary>Real seconds since the start, at the beginning of this frame.</summary>
    public double RealTime { get; private set; }

    /// <summary>Scaled game seconds since the start.</summary>
    public double Time { get; private set; }

    /// <summary>Real length of the last frame in seconds.</summary>
    public float RealDelta { get; private set; }

    /// <summary>Scaled length of the last frame in seconds.</summary>
    public float Delta { get; private set; }

    /// <summary>Number of displayed frames; the first one is 1.</summary>
    public int FrameCount { get; private set; }

    /// <summary>0 stops game time; real time always goes on.</summary>
    public float TimeScale
    {
        get => _timeScale;
        set => _timeScale = value >= 0f ? value : throw new ArgumentOutOfRangeException(nameof(value));
    }

    internal void Advance(double realSeconds)
    {
        RealDelta = (float)realSeconds;
        RealTime += realSeconds;
        var scaled = Math.Min(realSeconds, LongestScaledFrame) * _timeScale;
        Delta = (float)scaled;
        Time += scaled;
        FrameCount++;
    }
}
