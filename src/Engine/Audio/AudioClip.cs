namespace Kesh.Engine.Audio;

/// <summary>A sound in memory, with one or two channels.</summary>
public sealed class AudioClip
{
    private readonly float[] _samples;

    /// <param name="samples">From -1 to 1; left and right alternate when there are two channels.</param>
    public AudioClip(string name, float[] samples, int channels, int sampleRate)
    {
        ArgumentOutOfRangeException.ThrowIfNotEqual(channels is 1 or 2, true, nameof(channels));
        ArgumentOutOfRangeException.ThrowIfLessThan(sampleRate, 1);
        Name = name;
        _samples = samples;
        Channels = channels;
        SampleRate = sampleRate;
        FrameCount = samples.Length / channels;
    }

    public string Name { get; }

    public int Channels { get; }

    public int SampleRate { get; }

    /// <summary>In seconds.</summary>
    public float Length => (float)FrameCount / SampleRate;

    /// <summary>From -1 to 1; left and right alternate when there are two channels.</summary>
    public ReadOnlySpan<float> Samples => _samples;

    internal int FrameCount { get; }

    /// <summary>A moment of nothing, in place of a sound that can't be loaded.</summary>
    public static AudioClip Silence(string name) => new(name, [], 1, 44100);

    public override string ToString() => Name;
}
