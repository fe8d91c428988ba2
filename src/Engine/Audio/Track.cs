using System.Numerics;

namespace Kesh.Engine.Audio;

/// <summary>
/// The half of a <see cref="Voice"/> that is mixed, perhaps on another thread than the game's. The two halves only
/// share <see cref="Ordered"/> and <see cref="Reported"/>.
/// </summary>
internal sealed class Track
{
    /// <summary>
    /// Maximum time that a sound waits for its clip to be loaded, in seconds. After that, it is skipped. Loops wait as
    /// long as necessary.
    /// </summary>
    private const float LongestWait = 0.25f;

    private VoiceOrder _order;
    private VoiceReport _report;
    private Playback _playback;
    private AudioClip? _take;
    private long _delay;
    private int _waited;
    private bool _isFresh;

    /// <summary>The latest order. Use it only under the lock of the <see cref="SoundStream"/>.</summary>
    public VoiceOrder Ordered { get; set; }

    /// <summary>The latest report. Use it only under the lock of the <see cref="SoundStream"/>.</summary>
    public VoiceReport Reported { get; private set; }

    public bool HasEnded => _report.HasEnded;

    /// <summary>Takes over the latest order.</summary>
    public void TakeOrder()
    {
        _order = Ordered;
        if (_report.Start != _order.Start)
        {
            _report = new VoiceReport { Start = _order.Start };
            _playback = default;
            _take = null;
            _delay = _order.Delay;
            _waited = 0;
            _isFresh = true;
        }

        if (_report.Moved != _order.Moved)
        {
            _playback.Cursor = Playback.Wrap(
                _playback.Cursor + _order.Moved - _report.Moved, _order.Clip!.FrameCount, _order.IsLooping);
            _report.Moved = _order.Moved;
        }
    }

    public void Report()
    {
        _report.Cursor = _playback.Cursor;
        Reported = _report;
    }

    /// <summary>Silences the track. Returns false if it already was.</summary>
    /// <param name="rest">Continues the sound, so that it can fade out. A sudden end would click.</param>
    public bool BreakOff(out (AudioClip Clip, Playback Playback) rest)
    {
        rest = (_take!, _playback);
        _playback.Gain = Vector2.Zero;
        return rest.Playback.Gain != Vector2.Zero;
    }

    /// <summary>
    /// Adds the next part of the clip to the output. A track that isn't audible becomes silent, but its position
    /// advances.
    /// </summary>
    public void Mix(Span<float> output, bool isAudible)
    {
        if (_order.IsPaused || _order.Clip is not { } clip)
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

        if (!clip.IsReady)
        {
            // A loop starts as soon as its clip is loaded. Any other sound is skipped if it would come far too late.
            _waited += output.Length / 2;
            _report.HasEnded = !_order.IsLooping && _waited > LongestWait * _order.SampleRate;
            return;
        }

        _take ??= clip.NextTake();
        var gain = isAudible ? _order.Gain : Vector2.Zero;
        if (_isFresh)
        {
            // Start at full volume, because the first moment matters most. Only later changes are smoothed.
            _isFresh = false;
            _playback.Gain = gain;
        }

        _playback.Step = Math.Clamp(_order.Pitch, 0f, 8f) * (double)_take.SampleRate / _order.SampleRate;
        if (!_playback.Mix(_take, output, gain, _order.IsLooping))
        {
            _report.HasEnded = true;
            _playback.Gain = Vector2.Zero;
        }
    }
}
