using Kesh.Engine.Audio;

namespace Kesh.Desktop.Audio;

/// <summary>
/// Streams the game's sound to an open device. It calls OpenAL directly, because MonoGame's own streams allocate an
/// object for each buffer.
/// </summary>
/// <remarks>
/// While it plays, it only calls functions that never wait for the system. Those that look at the device itself would
/// wait while another one is opened.
/// </remarks>
internal sealed class DeviceOutput : IAudioOutput
{
    private const int BufferFrames = BackgroundOutput.BlockFrames;

    /// <summary>
    /// Number of starts in a row after which the device counts as gone, because it stops at once. On a busy machine, a
    /// few of them can also mean that the sound has already ended.
    /// </summary>
    private const int MaxStarts = 10;

    private readonly SoundDevices _devices;
    private readonly nint _device;
    private readonly nint _context;
    private readonly uint _source;
    private readonly uint[] _buffers = new uint[SoundLead.Most];
    private readonly Stack<uint> _free = new(SoundLead.Most);
    private readonly SoundLead _lead = new();
    private readonly short[] _samples = new short[BufferFrames * 2];
    private bool _isCurrent;
    private bool _isPlaying;
    private int _starts;

    /// <summary>Prepares an open device. Call it on the thread that has opened it.</summary>
    public DeviceOutput(SoundDevices devices, nint device, nint context)
    {
        (_devices, _device, _context) = (devices, device, context);
        OpenAl.SetThreadContext(context);
        OpenAl.CreateSources(1, out _source);
        OpenAl.CreateBuffers(_buffers.Length, _buffers);
        OpenAl.SetThreadContext(0);
        Array.ForEach(_buffers, _free.Push);
    }

    public int SampleRate => DefaultOutput.Rate;

    public int GetWantedFrames()
    {
        if (!_isCurrent)
        {
            _isCurrent = true;
            OpenAl.MakeContextCurrent(_context);
        }

        OpenAl.GetSourceValue(_source, OpenAl.SourceState, out var state);
        if (state == OpenAl.Playing)
        {
            _starts = 0;
        }
        else if (_starts >= MaxStarts)
        {
            throw new IOException("The sound device is gone");
        }
        else if (_isPlaying)
        {
            // The source stops by itself when it has played all buffers.
            _isPlaying = false;
            _lead.CountGap();
        }

        // Remove the played buffers before the source starts again, because they would be heard again.
        OpenAl.GetSourceValue(_source, OpenAl.BuffersProcessed, out var played);
        _lead.CountPlayed(played);
        for (; played > 0; played--)
        {
            OpenAl.Unqueue(_source, 1, out var buffer);
            _free.Push(buffer);
        }

        return Math.Max(_lead.Blocks - Queued, 0) * BufferFrames;
    }

    public void Write(ReadOnlySpan<float> samples)
    {
        for (var i = 0; i < samples.Length; i++)
        {
            _samples[i] = (short)(samples[i] * short.MaxValue);
        }

        var buffer = _free.Pop();
        OpenAl.FillBuffer(buffer, OpenAl.Stereo16, _samples, samples.Length * sizeof(short), SampleRate);
        OpenAl.Queue(_source, 1, buffer);
        if (!_isPlaying && Queued >= _lead.Blocks)
        {
            _isPlaying = true;
            _starts++;
            OpenAl.Play(_source);
        }
    }

    public void Dispose() => _devices.Close(this);

    /// <summary>Lets the sound fade out. Can be called on any thread.</summary>
    public void Stop()
    {
        OpenAl.SetThreadContext(_context);
        OpenAl.Stop(_source);
        OpenAl.SetThreadContext(0);
    }

    /// <summary>Closes the device, which can take seconds. Can be called on any thread.</summary>
    public void Close()
    {
        OpenAl.SetThreadContext(_context);
        OpenAl.DeleteSources(1, _source);
        OpenAl.DeleteBuffers(_buffers.Length, _buffers);
        OpenAl.SetThreadContext(0);
        OpenAl.DestroyContext(_context);
        OpenAl.CloseDevice(_device);
    }

    private int Queued => _buffers.Length - _free.Count;
}
