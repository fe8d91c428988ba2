using System.Runtime.InteropServices;
using Kesh.Engine.Audio;
using Kesh.Runtime;
using Microsoft.Xna.Framework.Audio;

namespace Kesh.Desktop.Audio;

/// <summary>Streams the mix to the machine's sound device.</summary>
internal sealed class DeviceOutput : IAudioOutput
{
    private const int Rate = 44100;
    private const int BufferFrames = 512;

    /// <summary>About 80 ms ahead: a frame may take that long without a gap in the sound.</summary>
    private const int BuffersAhead = 7;

    private readonly DynamicSoundEffectInstance _stream = new(Rate, AudioChannels.Stereo);
    private readonly short[] _samples = new short[BufferFrames * 2];
    private readonly byte[] _bytes = new byte[BufferFrames * 2 * sizeof(short)];

    public int SampleRate => Rate;

    /// <summary>The device, or none with one line in the log.</summary>
    public static DeviceOutput? TryOpen()
    {
        try
        {
            return new DeviceOutput();
        }
        catch (Exception error) when (error is NoAudioHardwareException or DllNotFoundException or TypeInitializationException)
        {
            Log.Info($"#sound# There is no sound device: {(error.InnerException ?? error).Message}");
            return null;
        }
    }

    public int GetWantedFrames() => Math.Max(BuffersAhead - _stream.PendingBufferCount, 0) * BufferFrames;

    public void Write(ReadOnlySpan<float> samples)
    {
        for (var i = 0; i < samples.Length; i++)
        {
            _samples[i] = (short)(samples[i] * short.MaxValue);
        }

        var bytes = MemoryMarshal.AsBytes(_samples.AsSpan(0, samples.Length));
        bytes.CopyTo(_bytes);
        _stream.SubmitBuffer(_bytes, 0, bytes.Length);
        if (_stream.State != SoundState.Playing)
        {
            _stream.Play();
        }
    }

    public void Dispose() => _stream.Dispose();
}
