namespace Kesh.Engine.Audio;

/// <summary>
/// Mixes all voices into one stream. The game orders what to play after each frame, and another thread may mix
/// meanwhile. Neither waits for more than a copy of the other's results.
/// </summary>
internal sealed class SoundStream
{
    /// <summary>Maximum level of a mixed sample that the limiter leaves unchanged. 1 is the loudest possible.</summary>
    public const float FreeLevel = 0.8f;

    /// <summary>Maximum number of sound frames that are mixed without a look at new orders.</summary>
    public const int BlockFrames = 512;

    private const int MaxFading = 16;
    private const int FadeFrames = 256;

    /// <summary>Guards the orders and reports: the next three fields, and those of each track.</summary>
    private readonly Lock _exchange = new();

    private readonly List<Track> _ordered = [];
    private readonly List<Track> _brokenOff = [];
    private bool _hasOrders;

    private readonly List<Track> _playing = [];
    private readonly (AudioClip Clip, Playback Playback)[] _fading = new (AudioClip, Playback)[MaxFading];
    private int _fadingCount;

    /// <summary>
    /// Orders what to play from now on, and tells the voices how far they are. All changes are heard together.
    /// </summary>
    /// <param name="playing">The most important voices come first.</param>
    /// <param name="brokenOff">Voices that were stopped or paused since the previous call, in this order.</param>
    public void Exchange(List<Voice> playing, List<Voice> brokenOff)
    {
        lock (_exchange)
        {
            foreach (var voice in brokenOff)
            {
                // There may be older ones, because nothing is mixed while a sound device is busy.
                if (!_brokenOff.Contains(voice.Track))
                {
                    _brokenOff.Add(voice.Track);
                }
            }

            _ordered.Clear();
            foreach (var voice in playing)
            {
                voice.Track.Ordered = voice.GetOrder();
                voice.Take(voice.Track.Reported);
                _ordered.Add(voice.Track);
            }

            _hasOrders = true;
        }
    }

    /// <summary>
    /// Mixes the next part of the stream. Left and right samples alternate and are from -1 to 1. Only one thread may
    /// mix at a time.
    /// </summary>
    public void Mix(Span<float> output)
    {
        output.Clear();
        for (; output.Length > 0; output = output[Math.Min(output.Length, BlockFrames * 2)..])
        {
            MixBlock(output[..Math.Min(output.Length, BlockFrames * 2)]);
        }
    }

    private void MixBlock(Span<float> block)
    {
        TakeOrders();
        if (_playing.Count == 0 && _fadingCount == 0)
        {
            return;
        }

        for (var i = _playing.Count - 1; i >= 0; i--)
        {
            _playing[i].Mix(block, i < AudioEngine.MaxAudible);
        }

        var fade = block[..Math.Min(block.Length, FadeFrames * 2)];
        for (var i = 0; i < _fadingCount; i++)
        {
            _fading[i].Playback.Mix(_fading[i].Clip, fade, default, isLooping: false);
        }

        _fadingCount = 0;
        foreach (ref var sample in block)
        {
            sample = Limit(sample);
        }

        Report();
    }

    private void TakeOrders()
    {
        lock (_exchange)
        {
            if (!_hasOrders)
            {
                return;
            }

            _hasOrders = false;
            foreach (var track in _brokenOff)
            {
                if (track.BreakOff(out var rest) && _fadingCount < MaxFading)
                {
                    _fading[_fadingCount++] = rest;
                }
            }

            _brokenOff.Clear();
            _playing.Clear();
            foreach (var track in _ordered)
            {
                track.TakeOrder();
                if (!track.HasEnded)
                {
                    _playing.Add(track);
                }
            }
        }
    }

    private void Report()
    {
        lock (_exchange)
        {
            foreach (var track in _playing)
            {
                track.Report();
            }
        }

        _playing.RemoveAll(static track => track.HasEnded);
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
