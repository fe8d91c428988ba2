using System.Runtime.InteropServices;

namespace Kesh.Engine.Audio;

/// <summary>
/// A sound in memory with one or two channels. While it is still being loaded in the background, it is silent.
/// </summary>
public sealed class AudioClip
{
    private const float Loudest = 32767f;

    private ReadOnlyMemory<byte> _data;
    private AudioClip[] _otherTakes = [];
    private int _take;
    private volatile bool _isReady;

    /// <param name="name">Name for log messages.</param>
    /// <param name="samples">Samples from -1 to 1. With two channels, left and right samples alternate.</param>
    /// <param name="sampleRate">Samples per second of each channel.</param>
    public AudioClip(string name, ReadOnlySpan<float> samples, int channels, int sampleRate)
        : this(name)
    {
        var data = new byte[samples.Length * sizeof(short)];
        var whole = MemoryMarshal.Cast<byte, short>(data.AsSpan());
        for (var i = 0; i < whole.Length; i++)
        {
            whole[i] = (short)MathF.Round(Math.Clamp(samples[i], -1f, 1f) * Loudest);
        }

        Set(data, channels, sampleRate);
    }

    /// <param name="data">The samples as <see cref="Samples"/> returns them. The clip keeps this memory.</param>
    internal AudioClip(string name, ReadOnlyMemory<byte> data, int channels, int sampleRate)
        : this(name) => Set(data, channels, sampleRate);

    /// <summary>Creates a clip that is still loading.</summary>
    internal AudioClip(string name) => Name = name;

    public string Name { get; }

    public int Channels { get; private set; } = 1;

    public int SampleRate { get; private set; } = 44100;

    /// <summary>Whether loading is over, even if it failed. Until then, the clip's length is 0.</summary>
    public bool IsReady => _isReady;

    /// <summary>Length in seconds.</summary>
    public float Length => (float)FrameCount / SampleRate;

    /// <summary>The samples as whole numbers of 16 bits. With two channels, left and right samples alternate.</summary>
    public ReadOnlySpan<short> Samples => MemoryMarshal.Cast<byte, short>(_data.Span);

    internal int FrameCount { get; private set; }

    /// <summary>Returns an empty sound, to replace one that can't be loaded.</summary>
    public static AudioClip Silence(string name) => new(name, ReadOnlyMemory<byte>.Empty, 1, 44100);

    public override string ToString() => Name;

    /// <summary>
    /// Returns the version of the sound to play next. A sound can have several takes, which differ slightly and are
    /// played in turn.
    /// </summary>
    internal AudioClip NextTake()
    {
        _take = _take >= _otherTakes.Length ? 0 : _take + 1;
        return _take == 0 ? this : _otherTakes[_take - 1];
    }

    /// <summary>
    /// Sets the samples of all takes and marks the clip as ready. Called on the background thread that has loaded the
    /// sound. Other threads don't read the samples before the clip is ready.
    /// </summary>
    internal void Finish(ReadOnlySpan<AudioClip> takes)
    {
        _otherTakes = takes[1..].ToArray();
        Set(takes[0]._data, takes[0].Channels, takes[0].SampleRate);
    }

    private void Set(ReadOnlyMemory<byte> data, int channels, int sampleRate)
    {
        ArgumentOutOfRangeException.ThrowIfNotEqual(channels is 1 or 2, true, nameof(channels));
        ArgumentOutOfRangeException.ThrowIfLessThan(sampleRate, 1);
        (_data, Channels, SampleRate, FrameCount) = (data, channels, sampleRate, data.Length / sizeof(short) / channels);
        _isReady = true;
    }
}
