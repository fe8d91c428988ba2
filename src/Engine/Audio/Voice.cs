using System.Numerics;

namespace Kesh.Engine.Audio;

/// <summary>
/// Plays one clip at a time. Create it with <see cref="AudioEngine.CreateVoice"/> and use it again for other clips. All
/// changes that are made in a frame are heard together.
/// </summary>
public sealed class Voice : IDisposable
{
    private readonly AudioEngine _engine;
    private AudioClip? _clip;
    private VoiceReport _report;
    private int _start;
    private long _delay;
    private double _moved;
    private bool _isPaused;

    internal Voice(AudioEngine engine) => _engine = engine;

    /// <summary>The clip to play. Setting another one stops the current sound.</summary>
    public AudioClip? Clip
    {
        get => _clip;
        set
        {
            if (_clip != value)
            {
                Stop();
                _clip = value;
            }
        }
    }

    public float Volume { get; set; } = 1f;

    /// <summary>Factor for speed and pitch: 2 is twice as fast and an octave higher.</summary>
    public float Pitch { get; set; } = 1f;

    public bool IsLooping { get; set; }

    public bool IsMuted { get; set; }

    /// <summary>
    /// Importance of the voice, from 0 (most important) to 256. If too many voices play, the least important ones are
    /// silent.
    /// </summary>
    public int Priority { get; set; } = 128;

    /// <summary>The group whose volume applies, or null for full volume.</summary>
    public MixerGroup? Group { get; set; }

    /// <summary>Position of the sound in world units. Ignored if <see cref="Space"/> is null.</summary>
    public Vector2 Place { get; set; }

    /// <summary>How the sound depends on its position. If null, it sounds the same everywhere.</summary>
    public SoundSpace? Space { get; set; }

    /// <summary>
    /// Whether the voice was started and has neither ended nor been stopped. Also true during the delay and while
    /// paused.
    /// </summary>
    public bool IsPlaying { get; private set; }

    /// <summary>
    /// Position in the clip at the end of the previous frame, in seconds. Setting it has no effect while nothing plays.
    /// </summary>
    public float Position
    {
        get => _clip == null ? 0f : (float)(Cursor / _clip.SampleRate);
        set
        {
            if (IsPlaying)
            {
                _moved += Math.Clamp(value * (double)_clip!.SampleRate, 0, _clip.FrameCount) - Cursor;
            }
        }
    }

    public bool IsPaused
    {
        get => _isPaused;
        set
        {
            if (_isPaused != value)
            {
                _isPaused = value;
                if (value && IsPlaying)
                {
                    _engine.BreakOff(this);
                }
            }
        }
    }

    /// <summary>The half of the voice that is mixed.</summary>
    internal Track Track { get; } = new();

    /// <summary>Position in the clip, in frames.</summary>
    private double Cursor => Playback.Wrap(_report.Cursor + _moved - _report.Moved, _clip!.FrameCount, IsLooping);

    /// <summary>Plays the clip from its start, after a delay in seconds.</summary>
    public void Play(float delay = 0f)
    {
        Stop();
        if (_clip == null)
        {
            return;
        }

        _start++;
        _delay = (long)Math.Round(Math.Max(delay, 0f) * (double)_engine.SampleRate);
        IsPlaying = true;
        _engine.Start(this);
    }

    public void Stop()
    {
        if (IsPlaying)
        {
            _engine.BreakOff(this);
            _engine.Leave(this);
            End();
        }
    }

    public void Dispose() => Stop();

    internal VoiceOrder GetOrder() => new()
    {
        Start = _start,
        Clip = _clip,
        Delay = _delay,
        Gain = IsMuted ? Vector2.Zero : Loudness(),
        Pitch = Pitch,
        IsLooping = IsLooping,
        IsPaused = _isPaused,
        Moved = _moved,
        SampleRate = _engine.SampleRate,
    };

    /// <summary>Takes note of how far the mix is. Ignores a report about an earlier start.</summary>
    internal void Take(in VoiceReport report)
    {
        if (report.Start == _start)
        {
            _report = report;
            if (report.HasEnded)
            {
                End();
            }
        }
    }

    private Vector2 Loudness() =>
        (Space?.Hear(Place - _engine.ListenerPlace) ?? Vector2.One) * (Math.Max(Volume, 0f) * (Group?.Gain ?? 1f));

    private void End()
    {
        IsPlaying = false;
        _report = default;
        _moved = 0;
    }
}
