namespace Kesh.Engine.Audio;

/// <summary>
/// Receives the finished mix. Called on the main thread once a frame, or more often on the thread of a
/// <see cref="BackgroundOutput"/>.
/// </summary>
public interface IAudioOutput : IDisposable
{
    int SampleRate { get; }

    /// <summary>
    /// Returns how many sound frames have to be written now, so that the device doesn't run out of them before the
    /// next call. A sound frame is one sample for each ear.
    /// </summary>
    int GetWantedFrames();

    /// <param name="samples">Left and right samples alternate.</param>
    void Write(ReadOnlySpan<float> samples);
}
