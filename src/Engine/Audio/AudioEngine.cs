using System.Numerics;
using Kesh.Runtime;

namespace Kesh.Engine.Audio;

/// <summary>
/// Plays sounds. Its voices belong to the main thread, while an output may mix them on another one; see
/// <see cref="BackgroundOutput"/>.
/// </summary>
public sealed class AudioEngine : IDisposable
{
    /// <summary>
    /// Maximum number of voices that are heard at the same time. The least important ones continue silently.
    /// </summary>
    public const int MaxAudible = 32;

    private const int UnheardRate = 44100;

    private static readonly byte[] Unheard = new byte[UnheardRate * sizeof(short)];

    private readonly float[] _block = new float[SoundStream.BlockFrames * 2];
    private readonly List<Voice> _playing = [];
    private readonly List<Voice> _brokenOff = [];
    private readonly SoundWorkshop _workshop = new();
    private readonly FrameClock _clock;
    private readonly IDisposable _pump;
    private IAudioOutput _output;
    private bool _hasOutputChanged;

    /// <param name="output">Null plays without sound.</param>
    public AudioEngine(FrameLoop loop, IAudioOutput? output = null)
    {
        _clock = loop.Clock;
        Clips = new Library<AudioClip>("sound", Order, AudioClip.Silence);
        _output = output ?? CreateSilence();
        _pump = loop.Every(FramePhase.LateUpdate, Pump);
    }

    /// <summary>
    /// Raised in the frame after the sound has moved to another device or <see cref="Output"/> was replaced, for
    /// example because it failed.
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
            _output = value ?? CreateSilence();
            old.Dispose();
            TellOutputChanged();
        }
    }

    /// <summary>All voices that play or wait for their delay, the most important ones first.</summary>
    internal IReadOnlyList<Voice> Playing => _playing;

    internal int SampleRate => _output.SampleRate;

    internal SoundStream Stream { get; } = new();

    public Voice CreateVoice() => new(this);

    /// <summary>Plays a sound effect once, for callers that don't need to control it.</summary>
    public void Play(string name) => new Voice(this) { Clip = Clips.Get(name), Group = Mixer.Effects }.Play();

    /// <summary>Mixes the next part of the stream. Left and right samples alternate and are from -1 to 1.</summary>
    internal void Mix(Span<float> output)
    {
        Exchange();
        Stream.Mix(output);
        Exchange();
    }

    public void Dispose()
    {
        _pump.Dispose();
        _output.Dispose();
    }

    /// <summary>Lets the next frame raise <see cref="OutputChanged"/>. Can be called on any thread.</summary>
    internal void TellOutputChanged() => Volatile.Write(ref _hasOutputChanged, true);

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

    /// <summary>Lets the sound that was heard until now fade out.</summary>
    internal void BreakOff(Voice voice) => _brokenOff.Add(voice);

    private AudioClip Order(string name) =>
        IsUnheard && HasClip(name) ? new AudioClip(name, Unheard, 1, UnheardRate) : _workshop.Order(name);

    private SilentOutput CreateSilence() => new(() => _clock.RealTime);

    private void Pump()
    {
        Exchange();
        try
        {
            for (var wanted = _output.GetWantedFrames(); wanted > 0; wanted -= SoundStream.BlockFrames)
            {
                var block = _block.AsSpan(0, Math.Min(wanted, SoundStream.BlockFrames) * 2);
                Mix(block);
                _output.Write(block);
            }
        }
        catch (Exception error) when (_output is not SilentOutput)
        {
            Log.Error("#sound# The sound device failed; the game goes on without sound", error);
            Output = null;
        }

        if (Interlocked.Exchange(ref _hasOutputChanged, false))
        {
            OutputChanged?.Invoke();
        }
    }

    /// <summary>
    /// Passes all changes since the previous call on to the mix, and takes note of the sounds that have ended.
    /// </summary>
    private void Exchange()
    {
        Stream.Exchange(_playing, _brokenOff);
        _brokenOff.Clear();
        _playing.RemoveAll(static voice => !voice.IsPlaying);
    }
}
