namespace Kesh.Engine.Audio;

/// <summary>Receives the finished mix. Called only on the main thread.</summary>
public interface IAudioOutput : IDisposable
{
    int SampleRate { get; }

    /// <summary>
    /// Returns how many sound frames the device needs now to have enough until the next frame of the game. A sound
    /// frame is one sample for each ear.
    /// </summary>
    int GetWantedFrames();

    /// <param name="samples">Left and right samples alternate.</param>
    void Write(ReadOnlySpan<float> samples);
}
