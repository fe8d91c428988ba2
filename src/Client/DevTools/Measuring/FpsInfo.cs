namespace Kesh.Client.DevTools.Measuring;

/// <summary>The lowest, highest and average frame rate of some time.</summary>
public class FpsInfo
{
    private const int FramesPerProbe = 60;

    public float MinValue { get; private set; } = float.MaxValue;

    public float MaxValue { get; private set; } = float.MinValue;

    public float AverageBuffer { get; private set; }

    public int AverageProbes { get; private set; }

    public float AverageValue => AverageProbes > 0 ? AverageBuffer / AverageProbes : (MinValue + MaxValue) / 2f;

    /// <param name="fps">Of now.</param>
    /// <param name="frameCount">Displayed so far: the average takes one of sixty.</param>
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
