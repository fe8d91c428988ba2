namespace Kesh.Engine.Audio;

/// <summary>Where the finished mix goes. Called on the main thread only.</summary>
public interface IAudioOutput : IDisposable
{
    int SampleRate { get; }

    /// <summary>How many more frames it takes now, so that it doesn't run dry before the next frame of the game.</summary>
    int GetWantedFrames();

    /// <param name="samples">Left and right, alternating.</param>
    void Write(ReadOnlySpan<float> samples);
}
