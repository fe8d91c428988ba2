using Kesh.Engine.Audio;
using Kesh.Runtime;

namespace Kesh.Desktop.Audio;

/// <summary>
/// Streams the mix to the machine's sound device. Talks to the sound library itself: the window library's own stream
/// makes a new object for every buffer.
/// </summary>
internal sealed class DeviceOutput : IAudioOutput
{
    private const int Rate = 44100;
    private const int BufferFrames = 512;

    /// <summary>About 80 ms ahead: a frame may take that long without a gap in the sound.</summary>
    private const int BuffersAhead = 7;

    private readonly short[] _samples = new short[BufferFrames * 2];
    private readonly uint[] _buffers = new uint[BuffersAhead];
    private readonly Stack<uint> _free = new(BuffersAhead);
    private nint _device;
    private nint _context;
    private uint _source;

    public int SampleRate => Rate;

    /// <summary>The device, or none with one line in the log. One can be open at a time.</summary>
    public static DeviceOutput? TryOpen()
    {
        try
        {
            var output = new DeviceOutput();
            if (output.Open())
            {
                return output;
            }

            Log.Info("#sound# There is no sound device");
        }
        catch (Exception error) when (error is DllNotFoundException or EntryPointNotFoundException or BadImageFormatException)
        {
            Log.Info($"#sound# There is no sound library: {error.Message}");
        }

        return null;
    }

    public int GetWantedFrames()
    {
        OpenAl.GetDeviceValue(_device, OpenAl.IsConnected, 1, out var isConnected);
        if (isConnected == 0)
        {
            // Unplugged headphones: the system has chosen another device by now, if there is one.
            Dispose();
            if (!Open())
            {
                throw new IOException("The device is gone.");
            }
        }

        OpenAl.GetSourceValue(_source, OpenAl.BuffersProcessed, out var played);
        for (; played > 0; played--)
        {
            OpenAl.Unqueue(_source, 1, out var buffer);
            _free.Push(buffer);
        }

        return _free.Count * BufferFrames;
    }

    public void Write(ReadOnlySpan<float> samples)
    {
        for (var i = 0; i < samples.Length; i++)
        {
            _samples[i] = (short)(samples[i] * short.MaxValue);
        }

        var buffer = _free.Pop();
        OpenAl.FillBuffer(buffer, OpenAl.Stereo16, _samples, samples.Length * sizeof(short), Rate);
        OpenAl.Queue(_source, 1, buffer);

        // It stops when it has run dry.
        OpenAl.GetSourceValue(_source, OpenAl.SourceState, out var state);
        if (state != OpenAl.Playing)
        {
            OpenAl.Play(_source);
        }
    }

    public void Dispose()
    {
        if (_device != 0)
        {
            OpenAl.DeleteSources(1, _source);
            OpenAl.DeleteBuffers(_buffers.Length, _buffers);
            OpenAl.MakeContextCurrent(0);
            OpenAl.DestroyContext(_context);
            OpenAl.CloseDevice(_device);
            _device = 0;
        }
    }

    private bool Open()
    {
        _device = OpenAl.OpenDevice(null);
        if (_device == 0)
        {
            return false;
        }

        _context = OpenAl.CreateContext(_device, 0);
        OpenAl.MakeContextCurrent(_context);
        OpenAl.CreateSources(1, out _source);
        OpenAl.CreateBuffers(_buffers.Length, _buffers);
        _free.Clear();
        Array.ForEach(_buffers, _free.Push);
        return true;
    }
}
