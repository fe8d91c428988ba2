namespace Kesh.Engine.Audio;

/// <summary>
/// Replaces a missing sound device. Nothing is heard, but each sound lasts as long as on a real device.
/// </summary>
/// <param name="clock">Returns the real time, in seconds.</param>
public sealed class SilentOutput(Func<double> clock) : IAudioOutput
{
    private double _played = clock();

    public int SampleRate => 44100;

    public int GetWantedFrames()
    {
        // After a long stop, catch up at most one second. A real device skips missed time, too.
        var now = clock();
        _played = Math.Max(_played, now - 1.0);
        return (int)((now - _played) * SampleRate);
    }

    public void Write(ReadOnlySpan<float> samples) => _played += samples.Length / 2.0 / SampleRate;

    public void Dispose()
    {
    }
}
