using Kesh.Engine.Audio;
using Kesh.Runtime;

namespace Kesh.Desktop.Audio;

/// <summary>
/// Streams the game's sound to the sound device. It calls OpenAL directly, because MonoGame's own streams allocate an
/// object for each buffer.
/// </summary>
internal sealed class DeviceOutput : IAudioOutput
{
    private const int Rate = 44100;
    private const int BufferFrames = 512;

    /// <summary>
    /// Number of buffers that are filled in advance. They last about 80 ms. A longer frame leaves a gap in the sound.
    /// </summary>
    private const int BuffersAhead = 7;

    private readonly short[] _samples = new short[BufferFrames * 2];
    private readonly uint[] _buffers = new uint[BuffersAhead];
    private readonly Stack<uint> _free = new(BuffersAhead);
    private nint _device;
    private nint _context;
    private uint _source;

    public int SampleRate => Rate;

    /// <summary>
    /// Opens the sound device. Returns null and logs a line if there is none. Only one can be open at a time.
    /// </summary>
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
            // The device is gone, for example because headphones were unplugged. Open the system's new default device
            // instead.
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

        // The source stops by itself when it has played all buffers, so start it again.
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
