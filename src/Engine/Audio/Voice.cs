using System.Numerics;

namespace Kesh.Engine.Audio;

/// <summary>
/// Plays one clip at a time. Create it with <see cref="AudioEngine.CreateVoice"/> and use it again for other clips.
/// </summary>
public sealed class Voice : IDisposable
{
    /// <summary>
    /// Maximum time that a sound waits for its clip to be loaded, in seconds. After that, it is skipped. Loops wait as
    /// long as necessary.
    /// </summary>
    private const float LongestWait = 0.25f;

    private readonly AudioEngine _engine;
    private AudioClip? _clip;
    private AudioClip? _take;
    private Playback _playback;
    private long _delay;
    private int _waited;
    private bool _isPaused;
    private bool _isFresh;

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

    /// <summary>Position in the clip, in seconds.</summary>
    public float Position
    {
        get => _clip == null ? 0f : (float)(_playback.Cursor / _clip.SampleRate);
        set => _playback.Cursor = _clip == null ? 0 : Math.Clamp(value * (double)_clip.SampleRate, 0, _clip.FrameCount);
    }

    public bool IsPaused
    {
        get => _isPaused;
        set
        {
            if (_isPaused != value)
            {
                _isPaused = value;
                if (value)
                {
                    FadeAway();
                }
                else
                {
                    _playback.Gain = Vector2.Zero;
                }
            }
        }
    }

    /// <summary>Plays the clip from its start, after a delay in seconds.</summary>
    public void Play(float delay = 0f)
    {
        Stop();
        if (_clip == null)
        {
            return;
        }

        _delay = (long)Math.Round(Math.Max(delay, 0f) * (double)_engine.SampleRate);
        _playback = default;
        _take = null;
        _waited = 0;
        _isFresh = true;
        IsPlaying = true;
        _engine.Start(this);
    }

    public void Stop()
    {
        if (IsPlaying)
        {
            FadeAway();
            End();
        }
    }

    public void Dispose() => Stop();

    /// <summary>
    /// Adds the next part of the clip to the output. A voice that isn't audible becomes silent, but its position
    /// advances.
    /// </summary>
    internal void Mix(Span<float> output, bool isAudible)
    {
        if (_isPaused || _clip == null)
        {
            return;
        }

        if (_delay > 0)
        {
            var waited = (int)Math.Min(_delay, output.Length / 2);
            _delay -= waited;
            output = output[(waited * 2)..];
        }

        if (output.IsEmpty)
        {
            return;
        }

        if (!_clip.IsReady)
        {
            // A loop starts as soon as its clip is loaded. Any other sound is skipped if it would come far too late.
            _waited += output.Length / 2;
            if (!IsLooping && _waited > LongestWait * _engine.SampleRate)
            {
                End();
            }

            return;
        }

        _take ??= _clip.NextTake();
        var gain = isAudible && !IsMuted ? Loudness() : Vector2.Zero;
        if (_isFresh)
        {
            // Start at full volume, because the first moment matters most. Only later changes are smoothed.
            _isFresh = false;
            _playback.Gain = gain;
        }

        _playback.Step = Math.Clamp(Pitch, 0f, 8f) * (double)_take.SampleRate / _engine.SampleRate;
        _take.CountPlayed((int)(output.Length / 2 * _playback.Step));
        if (!_playback.Mix(_take, output, gain, IsLooping))
        {
            End();
        }
    }

    private Vector2 Loudness() =>
        (Space?.Hear(Place - _engine.ListenerPlace) ?? Vector2.One) * (Math.Max(Volume, 0f) * (Group?.Gain ?? 1f));

    /// <summary>Fades out briefly, because a sudden end would click.</summary>
    private void FadeAway()
    {
        if (_take != null && _delay == 0 && IsPlaying && !_isFresh)
        {
            _engine.FadeAway(_take, _playback);
        }
    }

    private void End()
    {
        IsPlaying = false;
        _playback = default;
        _delay = 0;
        _engine.Leave(this);
    }
}
