using System.Numerics;
using Kesh.Runtime;

namespace Kesh.Engine.Audio;

/// <summary>Mixes all voices into one stream, a little ahead of what is being heard.</summary>
public sealed class AudioEngine : IDisposable
{
    /// <summary>
    /// Maximum number of voices that are heard at the same time. The least important ones continue silently.
    /// </summary>
    public const int MaxAudible = 32;

    /// <summary>Maximum level of a mixed sample that the limiter leaves unchanged. 1 is the loudest possible.</summary>
    internal const float FreeLevel = 0.8f;

    private const int BlockFrames = 512;
    private const int MaxFading = 16;
    private const int FadeFrames = 256;

    private const int UnheardRate = 44100;

    private static readonly byte[] Unheard = new byte[UnheardRate * sizeof(short)];

    private readonly float[] _block = new float[BlockFrames * 2];
    private readonly List<Voice> _playing = [];
    private readonly (AudioClip Clip, Playback Playback)[] _fading = new (AudioClip, Playback)[MaxFading];
    private readonly SoundWorkshop _workshop = new();
    private readonly FrameClock _clock;
    private readonly IDisposable _pump;
    private IAudioOutput _output;
    private int _fadingCount;

    /// <param name="output">Null plays without sound.</param>
    public AudioEngine(FrameLoop loop, IAudioOutput? output = null)
    {
        _clock = loop.Clock;
        Clips = new Library<AudioClip>("sound", Order, AudioClip.Silence);
        _output = output ?? new SilentOutput(_clock);
        _pump = loop.Every(FramePhase.LateUpdate, Pump);
    }

    /// <summary>
    /// Raised after the sound has moved to another device or <see cref="Output"/> was replaced, for example because it
    /// failed.
    /// </summary>
    public event Action? OutputChanged;

    /// <summary>Raised when a voice starts, even if its sound only follows after a delay.</summary>
    public event Action<Voice>? Started;

    public AudioMixer Mixer { get; } = new();

    /// <summary>
    /// All sounds by the path of their file in the sounds folder, without extension. A sound is a recording (.wav) or a
    /// recipe (.json).
    /// </summary>
    /// <remarks>Sounds are loaded in the background. Until a sound is loaded, it is silent.</remarks>
    public Library<AudioClip> Clips { get; }

    /// <summary>Folder that keeps finished sounds. If it is null, they are created again in every session.</summary>
    public string? CacheFolder
    {
        get => _workshop.CacheFolder;
        set => _workshop.CacheFolder = value;
    }

    /// <summary>
    /// Whether to replace every sound with a second of silence. Games without a window use this to save the time of
    /// creating sounds.
    /// </summary>
    public bool IsUnheard { get; set; }

    /// <summary>Whether there is a sound with this name.</summary>
    public static bool HasClip(string name)
    {
        var path = AssetFolder.Path("sounds", name);
        return File.Exists(path + ".json") || File.Exists(path + ".wav");
    }

    /// <summary>Position of the listener, in world units.</summary>
    public Vector2 ListenerPlace { get; set; }

    /// <summary>
    /// The device that plays the mix. Setting another one disposes the old one; null continues without sound.
    /// </summary>
    public IAudioOutput? Output
    {
        get => _output;
        set
        {
            var old = _output;
            _output = value ?? new SilentOutput(_clock);
            old.Dispose();
            TellOutputChanged();
        }
    }

    /// <summary>All voices that play or wait for their delay, the most important ones first.</summary>
    internal IReadOnlyList<Voice> Playing => _playing;

    internal int SampleRate => _output.SampleRate;

    public Voice CreateVoice() => new(this);

    /// <summary>Plays a sound effect once, for callers that don't need to control it.</summary>
    public void Play(string name) => new Voice(this) { Clip = Clips.Get(name), Group = Mixer.Effects }.Play();

    /// <summary>Mixes the next part of the stream. Left and right samples alternate and are from -1 to 1.</summary>
    public void Mix(Span<float> output)
    {
        output.Clear();
        for (; output.Length > 0; output = output[Math.Min(output.Length, BlockFrames * 2)..])
        {
            MixBlock(output[..Math.Min(output.Length, BlockFrames * 2)]);
        }
    }

    public void Dispose()
    {
        _pump.Dispose();
        _output.Dispose();
    }

    internal void TellOutputChanged() => OutputChanged?.Invoke();

    internal void Start(Voice voice)
    {
        // The most important voices come first. Among equal ones, the newest comes first, because the player has just
        // caused it.
        var at = 0;
        while (at < _playing.Count && _playing[at].Priority < voice.Priority)
        {
            at++;
        }

        _playing.Insert(at, voice);
        Started?.Invoke(voice);
    }

    internal void Leave(Voice voice) => _playing.Remove(voice);

    internal void FadeAway(AudioClip clip, in Playback playback)
    {
        if (_fadingCount < MaxFading && playback.Gain != Vector2.Zero)
        {
            _fading[_fadingCount++] = (clip, playback);
        }
    }

    private AudioClip Order(string name) =>
        IsUnheard && HasClip(name) ? new AudioClip(name, Unheard, 1, UnheardRate) : _workshop.Order(name);

    private void Pump()
    {
        try
        {
            for (var wanted = _output.GetWantedFrames(); wanted > 0; wanted -= BlockFrames)
            {
                var block = _block.AsSpan(0, Math.Min(wanted, BlockFrames) * 2);
                Mix(block);
                _output.Write(block);
            }
        }
        catch (Exception error) when (_output is not SilentOutput)
        {
            Log.Error("#sound# The sound device failed; the game goes on without sound", error);
            Output = null;
        }
    }

    private void MixBlock(Span<float> block)
    {
        if (_playing.Count == 0 && _fadingCount == 0)
        {
            return;
        }

        // Go backwards, because a voice that ends is removed from the list.
        for (var i = _playing.Count - 1; i >= 0; i--)
        {
            _playing[i].Mix(block, i < MaxAudible);
        }

        var fade = block[..Math.Min(block.Length, FadeFrames * 2)];
        for (var i = 0; i < _fadingCount; i++)
        {
            _fading[i].Playback.Mix(_fading[i].Clip, fade, Vector2.Zero, isLooping: false);
        }

        _fadingCount = 0;
        foreach (ref var sample in block)
        {
            sample = Limit(sample);
        }
    }

    /// <summary>Compresses loud samples instead of cutting them off. Quieter ones stay unchanged.</summary>
    private static float Limit(float sample)
    {
        var size = MathF.Abs(sample);
        return size <= FreeLevel
            ? sample
            : MathF.CopySign(FreeLevel + ((1f - FreeLevel) * MathF.Tanh((size - FreeLevel) / (1f - FreeLevel))), sample);
    }
}
