using Kesh.Runtime;

namespace Kesh.Engine.Audio;

/// <summary>
/// Plays on the system's default sound device and follows when the player connects, removes or chooses another one.
/// While there is no device, nothing is heard, but each sound lasts as long as usual.
/// </summary>
/// <param name="engine">Reports every change of the device.</param>
/// <param name="clock">
/// Returns the real time, in seconds. The time of a <see cref="FrameClock"/> stands still in long frames.
/// </param>
/// <param name="devices">The devices of the player's system.</param>
public sealed class DefaultOutput(AudioEngine engine, Func<double> clock, IAudioDevices devices) : IAudioOutput
{
    /// <summary>Sample rate of all devices. The sound library converts it if necessary.</summary>
    public const int Rate = 44100;

    /// <summary>
    /// Shortest time between two attempts to open a device while nothing is heard, in seconds. Not every system reports
    /// a new device. The time doubles with each attempt up to <see cref="LongestRetryTime"/>, because some sound
    /// libraries write several lines into the terminal each time.
    /// </summary>
    private const double ShortestRetryTime = 5.0;

    private const double LongestRetryTime = 60.0;

    /// <summary>
    /// Time after which a device that accepts no more sound counts as silent, in seconds. Wireless devices need some
    /// time to start, and some systems only stop a device when it is removed.
    /// </summary>
    private const double LongestPause = 0.25;

    private IAudioOutput? _device;

    /// <summary>Plays while no device does; otherwise null.</summary>
    private SilentOutput? _silence = new(clock);

    private Task<IAudioOutput?>? _opening;
    private bool _isChanged = true;
    private double _triedAt;
    private double _retryTime;
    private double _acceptedAt;
    private bool _hasToldOfNone;
    private bool _fadesIn;

    public int SampleRate => Rate;

    public int GetWantedFrames()
    {
        Follow();
        if (_device != null)
        {
            try
            {
                var wanted = _device.GetWantedFrames();
                if (wanted > 0)
                {
                    _fadesIn |= _silence != null;
                    _silence = null;
                    _acceptedAt = clock();
                    return wanted;
                }

                if (_silence == null && clock() - _acceptedAt <= LongestPause)
                {
                    return 0;
                }
            }
            catch (IOException error)
            {
                Log.Info($"#sound# {error.Message}");
                _device.Dispose();
                _device = null;

                // If the device fails soon after it was opened, the next attempt would probably end in the same way.
                _isChanged |= clock() - _triedAt > _retryTime;
            }
        }

        _silence ??= new SilentOutput(clock);
        return _silence.GetWantedFrames();
    }

    public void Write(ReadOnlySpan<float> samples)
    {
        if (_silence != null)
        {
            _silence.Write(samples);
        }
        else if (_fadesIn)
        {
            // The device joins in the middle of the music, which would click.
            _fadesIn = false;
            Span<float> faded = stackalloc float[samples.Length];
            for (var i = 0; i < samples.Length; i++)
            {
                faded[i] = samples[i] * i / samples.Length;
            }

            _device!.Write(faded);
        }
        else
        {
            _device!.Write(samples);
        }
    }

    public void Dispose()
    {
        _device?.Dispose();
        devices.Dispose();
    }

    /// <summary>
    /// Tries to open the default device when it has changed, and now and then while nothing is heard. The current
    /// device plays until the new one is open.
    /// </summary>
    private void Follow()
    {
        _isChanged |= devices.TakeChange();
        if (_opening is { IsCompleted: true })
        {
            Take(_opening.Result);
            _opening = null;
        }

        if (_opening == null && (_isChanged || (_silence != null && clock() - _triedAt > _retryTime)))
        {
            _retryTime = _isChanged ? ShortestRetryTime : Math.Min(_retryTime * 2.0, LongestRetryTime);
            (_isChanged, _triedAt) = (false, clock());
            _opening = devices.Open();
        }
    }

    private void Take(IAudioOutput? opened)
    {
        if (opened != null)
        {
            _device?.Dispose();
            _device = opened;
            _silence ??= new SilentOutput(clock);
            _hasToldOfNone = false;
            engine.TellOutputChanged();
        }
        else if (!_hasToldOfNone && _device == null)
        {
            _hasToldOfNone = true;
            Log.Info("#sound# There is no sound device");
        }
    }
}
