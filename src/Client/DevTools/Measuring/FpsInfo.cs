namespace Kesh.Client.DevTools.Measuring;

/// <summary>The lowest, highest and average frame rate over a period.</summary>
public class FpsInfo
{
    private const int FramesPerProbe = 60;

    public float MinValue { get; private set; } = float.MaxValue;

    public float MaxValue { get; private set; } = float.MinValue;

    public float AverageBuffer { get; private set; }

    public int AverageProbes { get; private set; }

    public float AverageValue => AverageProbes > 0 ? AverageBuffer / AverageProbes : (MinValue + MaxValue) / 2f;

    /// <param name="fps">Current frame rate, in frames per second.</param>
    /// <param name="frameCount">
    /// Number of frames displayed so far. Only every 60th frame counts for the average.
    /// </param>
    public virtual void ApplyFps(float fps, int frameCount)
    {
        MaxValue = Math.Max(MaxValue, fps);
        MinValue = Math.Min(MinValue, fps);
        if (frameCount % FramesPerProbe == 0)
        {
            AverageBuffer += fps;
            AverageProbes++;
        }
    }
}
