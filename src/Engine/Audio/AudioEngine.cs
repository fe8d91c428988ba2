using System.Numerics;
using Kesh.Runtime;

namespace Kesh.Engine.Audio;

/// <summary>Mixes all voices into one stream, a little ahead of what is heard.</summary>
public sealed class AudioEngine : IDisposable
{
    /// <summary>More at once is only noise; the least important ones go on unheard.</summary>
    public const int MostAudible = 32;

    /// <summary>Size of a mixed sample above which the limiter bends it.</summary>
    internal const float FreeLevel = 0.8f;

    private const int BlockFrames = 512;
    private const int MostFading = 16;
    private const int FadeFrames = 256;

    private static readonly short[] Unheard = new short[44100];

    private readonly float[] _block = new float[BlockFrames * 2];
    private readonly List<Voice> _playing = [];
    private readonly (AudioClip Clip, Playback Playback)[] _fading = new (AudioClip, Playback)[MostFading];
    private readonly SoundWorkshop _workshop = new();
    private readonly FrameClock _clock;
    private readonly IDisposable _pump;
    private IAudioOutput _output;
    private int _fadingCount;

    /// <param name="output">None for silence.</param>
    public AudioEngine(FrameLoop loop, IAudioOutput? output = null)
    {
        _clock = loop.Clock;
        Clips = new Library<AudioClip>("sound", Order, AudioClip.Silence);
        _output = output ?? new SilentOutput(_clock);
        _pump = loop.Every(FramePhase.LateUpdate, Pump);
    }

    /// <summary>The sound goes to another device from now on, or to none.</summary>
    public event Action? OutputChanged;

    /// <summary>Raised when a sound starts, or begins to wait for its delay.</summary>
    public event Action<Voice>? Started;

    public AudioMixer Mixer { get; } = new();

    /// <summary>Every sound by its name below the folder of sounds: a recorded .wav or a written .json.</summary>
    /// <remarks>They are read or made in the background, and are silent until then.</remarks>
    public Library<AudioClip> Clips { get; }

    /// <summary>Where sounds are kept once they are made; without a folder they are made each time.</summary>
    public string? CacheFolder
    {
        get => _workshop.CacheFolder;
        set => _workshop.CacheFolder = value;
    }

    /// <summary>
    /// For games that nobody will ever hear: making all the music takes far longer than such a game. Each sound that there
    /// is lasts a silent second.
    /// </summary>
    public bool IsUnheard { get; set; }

    /// <summary>Whether there is such a sound.</summary>
    public static bool HasClip(string name)
    {
        var path = AssetFolder.Path("sounds", name);
        return File.Exists(path + ".json") || File.Exists(path + ".wav");
    }

    /// <summary>Where the ears are, in world units.</summary>
    public Vector2 ListenerPlace { get; set; }

    /// <summary>Replaces the device; none for silence. Everything plays on.</summary>
    public IAudioOutput? Output
    {
        get => _output;
        set
        {
            var old = _output;
            _output = value ?? new SilentOutput(_clock);
            old.Dispose();
            OutputChanged?.Invoke();
        }
    }

    internal int SampleRate => _output.SampleRate;

    public Voice CreateVoice() => new(this);

    /// <summary>Plays a sound once, for who doesn't need to steer it.</summary>
    public void Play(string name) => new Voice(this) { Clip = Clips.Get(name), Group = Mixer.Effects }.Play();

    /// <summary>Mixes the next stretch: left and right, alternating, from -1 to 1.</summary>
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

    internal void Start(Voice voice)
    {
        // The most important first; of equals the newest, since that is what the player just caused.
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
        if (_fadingCount < MostFading && playback.Gain != Vector2.Zero)
        {
            _fading[_fadingCount++] = (clip, playback);
        }
    }

    private AudioClip Order(string name) =>
        IsUnheard && HasClip(name) ? new AudioClip(name, Unheard, 1, Unheard.Length) : _workshop.Order(name);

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

        // Backwards, since a voice that ends leaves the list.
        for (var i = _playing.Count - 1; i >= 0; i--)
        {
            _playing[i].Mix(block, i < MostAudible);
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

    /// <summary>Leaves quiet sounds alone and bends loud sums instead of cutting them off.</summary>
    private static float Limit(float sample)
    {
        var size = MathF.Abs(sample);
        return size <= FreeLevel
            ? sample
            : MathF.CopySign(FreeLevel + ((1f - FreeLevel) * MathF.Tanh((size - FreeLevel) / (1f - FreeLevel))), sample);
    }
}
