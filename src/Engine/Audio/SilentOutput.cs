using Kesh.Runtime;

namespace Kesh.Engine.Audio;

/// <summary>
/// Replaces a missing sound device. Nothing is heard, but each sound lasts as long as on a real device.
/// </summary>
public sealed class SilentOutput(FrameClock clock) : IAudioOutput
{
    private double _played = clock.RealTime;

    public int SampleRate => 44100;

    public int GetWantedFrames()
    {
        // After a long stop, catch up at most one second. A real device skips missed time, too.
        _played = Math.Max(_played, clock.RealTime - 1.0);
        return (int)((clock.RealTime - _played) * SampleRate);
    }

    public void Write(ReadOnlySpan<float> samples) => _played += samples.Length / 2.0 / SampleRate;

    public void Dispose()
    {
    }
}
