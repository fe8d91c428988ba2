namespace Kesh.Engine.Audio;

/// <summary>A sound in memory, with one or two channels. It may still be in the making; then it is silent.</summary>
public sealed class AudioClip
{
    private const float Loudest = 32767f;

    private short[] _samples = [];
    private AudioClip[] _otherTakes = [];
    private int _take;
    private volatile bool _isReady;

    /// <param name="name">What the log calls it.</param>
    /// <param name="samples">From -1 to 1; left and right alternate when there are two channels.</param>
    /// <param name="channels">1 or 2.</param>
    /// <param name="sampleRate">Frames a second.</param>
    public AudioClip(string name, ReadOnlySpan<float> samples, int channels, int sampleRate)
        : this(name)
    {
        var whole = new short[samples.Length];
        for (var i = 0; i < whole.Length; i++)
        {
            whole[i] = (short)MathF.Round(Math.Clamp(samples[i], -1f, 1f) * Loudest);
        }

        Set(whole, channels, sampleRate);
    }

    internal AudioClip(string name, short[] samples, int channels, int sampleRate)
        : this(name) => Set(samples, channels, sampleRate);

    /// <summary>One that is still in the making.</summary>
    internal AudioClip(string name) => Name = name;

    public string Name { get; }

    public int Channels { get; private set; } = 1;

    public int SampleRate { get; private set; } = 44100;

    /// <summary>False while it is in the making: it has no length yet, and who plays it waits for it.</summary>
    public bool IsReady => _isReady;

    /// <summary>In seconds.</summary>
    public float Length => (float)FrameCount / SampleRate;

    /// <summary>Left and right alternate when there are two channels; 32767 is the loudest.</summary>
    public ReadOnlySpan<short> Samples => _samples;

    internal int FrameCount { get; private set; }

    /// <summary>A moment of nothing, in place of a sound that can't be loaded.</summary>
    public static AudioClip Silence(string name) => new(name, Array.Empty<short>(), 1, 44100);

    public override string ToString() => Name;

    /// <summary>The clip itself, or another take of the same sound: never the same twice in a row.</summary>
    internal AudioClip NextTake()
    {
        _take = _take >= _otherTakes.Length ? 0 : _take + 1;
        return _take == 0 ? this : _otherTakes[_take - 1];
    }

    /// <summary>Called on the worker that made the sound; nobody looks at it before.</summary>
    internal void Finish(ReadOnlySpan<AudioClip> takes)
    {
        _otherTakes = takes[1..].ToArray();
        Set(takes[0]._samples, takes[0].Channels, takes[0].SampleRate);
    }

    private void Set(short[] samples, int channels, int sampleRate)
    {
        ArgumentOutOfRangeException.ThrowIfNotEqual(channels is 1 or 2, true, nameof(channels));
        ArgumentOutOfRangeException.ThrowIfLessThan(sampleRate, 1);
        (_samples, Channels, SampleRate, FrameCount) = (samples, channels, sampleRate, samples.Length / channels);
        _isReady = true;
    }
}
