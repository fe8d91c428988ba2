using Kesh.Engine.Audio;

namespace Kesh.Desktop.Audio;

/// <summary>
/// Streams the game's sound to an open device. It calls OpenAL directly, because MonoGame's own streams allocate an
/// object for each buffer.
/// </summary>
/// <remarks>
/// On the main thread, it only calls functions that never wait for the system. Those that look at the device itself
/// would wait while another one is opened.
/// </remarks>
internal sealed class DeviceOutput : IAudioOutput
{
    private const int BufferFrames = 512;

    /// <summary>
    /// Number of buffers that are filled in advance. They last about 80 ms. A longer frame leaves a gap in the sound.
    /// </summary>
    private const int BuffersAhead = 7;

    /// <summary>
    /// Number of starts in a row after which the device counts as gone, because it stops at once. On a busy machine, a
    /// few of them can also mean that the sound has already ended.
    /// </summary>
    private const int MaxStarts = 10;

    private readonly SoundDevices _devices;
    private readonly nint _device;
    private readonly nint _context;
    private readonly uint _source;
    private readonly uint[] _buffers = new uint[BuffersAhead];
    private readonly Stack<uint> _free = new(BuffersAhead);
    private readonly short[] _samples = new short[BufferFrames * 2];
    private bool _isCurrent;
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

        if (_starts >= MaxStarts)
        {
            throw new IOException("The sound device is gone");
        }

        TakePlayed();
        return _free.Count * BufferFrames;
    }

    public void Write(ReadOnlySpan<float> samples)
    {
        for (var i = 0; i < samples.Length; i++)
        {
            _samples[i] = (short)(samples[i] * short.MaxValue);
        }

        OpenAl.GetSourceValue(_source, OpenAl.SourceState, out var state);
        if (state == OpenAl.Playing)
        {
            _starts = 0;
            Queue(samples.Length);
            return;
        }

        // The source stops by itself when it has played all buffers, so start it again. Remove the played buffers
        // first, because they would be heard again.
        _starts++;
        TakePlayed();
        Queue(samples.Length);
        OpenAl.Play(_source);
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

    private void TakePlayed()
    {
        OpenAl.GetSourceValue(_source, OpenAl.BuffersProcessed, out var played);
        for (; played > 0; played--)
        {
            OpenAl.Unqueue(_source, 1, out var buffer);
            _free.Push(buffer);
        }
    }

    private void Queue(int length)
    {
        var buffer = _free.Pop();
        OpenAl.FillBuffer(buffer, OpenAl.Stereo16, _samples, length * sizeof(short), SampleRate);
        OpenAl.Queue(_source, 1, buffer);
    }
}
