using System.Runtime.InteropServices;

namespace Kesh.Engine.Audio;

/// <summary>Writes WAV files with 16-bit samples, which every audio program can play.</summary>
public static class WavWriter
{
    private const int HeaderSize = 44;

    public static void Write(AudioClip clip, Stream stream)
    {
        var bytes = MemoryMarshal.AsBytes(clip.Samples);
        WriteHeader(stream, clip.Channels, clip.SampleRate, bytes.Length);
        stream.Write(bytes);
    }

    /// <summary>Writes everything before the samples.</summary>
    /// <param name="length">Size of all samples, in bytes.</param>
    public static void WriteHeader(Stream stream, int channels, int sampleRate, int length)
    {
        using var writer = new BinaryWriter(stream, System.Text.Encoding.ASCII, leaveOpen: true);
        writer.Write("RIFF"u8);
        writer.Write(HeaderSize - 8 + length);
        writer.Write("WAVEfmt "u8);
        writer.Write(16);
        writer.Write((short)1);
        writer.Write((short)channels);
        writer.Write(sampleRate);
        writer.Write(sampleRate * channels * sizeof(short));
        writer.Write((short)(channels * sizeof(short)));
        writer.Write((short)16);
        writer.Write("data"u8);
        writer.Write(length);
    }
}
