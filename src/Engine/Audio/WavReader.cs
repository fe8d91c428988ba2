using System.Buffers.Binary;

namespace Kesh.Engine.Audio;

/// <summary>
/// Reads WAV files whose samples are integers of 8 to 32 bits or 32-bit floats. Of several channels, it keeps only the
/// first two.
/// </summary>
public static class WavReader
{
    private const int Pcm = 1;
    private const int Float = 3;
    private const int Extensible = 0xFFFE;

    /// <exception cref="FormatException">
    /// The file is invalid or has an encoding that can't be played. The message says why.
    /// </exception>
    /// <param name="file">
    /// Content of the file. The clip may keep this memory and read its samples from there.
    /// </param>
    public static AudioClip Read(string name, ReadOnlyMemory<byte> file)
    {
        var start = file.Span;
        if (start.Length < 12 || !start[..4].SequenceEqual("RIFF"u8) || !start[8..12].SequenceEqual("WAVE"u8))
        {
            throw new FormatException("is no WAV file");
        }

        var format = default(Format);
        for (var rest = file[12..]; rest.Length >= 8;)
        {
            var head = rest.Span[..8];
            var size = (int)Math.Min(BinaryPrimitives.ReadUInt32LittleEndian(head[4..]), (uint)rest.Length - 8);
            var chunk = rest.Slice(8, size);
            if (head[..4].SequenceEqual("fmt "u8))
            {
                format = ReadFormat(chunk.Span);
            }
            else if (head[..4].SequenceEqual("data"u8))
            {
                return ReadSamples(name, chunk, format);
            }

            // Skip the padding byte after a chunk of odd size, because chunks start at even offsets.
            rest = rest[Math.Min(8 + size + (size & 1), rest.Length)..];
        }

        throw new FormatException("has no sound data");
    }

    private static Format ReadFormat(ReadOnlySpan<byte> chunk)
    {
        if (chunk.Length < 16)
        {
            throw new FormatException("has a format chunk that is too short");
        }

        int kind = BinaryPrimitives.ReadUInt16LittleEndian(chunk);
        if (kind == Extensible && chunk.Length >= 26)
        {
            kind = BinaryPrimitives.ReadUInt16LittleEndian(chunk[24..]);
        }

        var format = new Format(
            kind == Float,
            BinaryPrimitives.ReadUInt16LittleEndian(chunk[2..]),
            BinaryPrimitives.ReadInt32LittleEndian(chunk[4..]),
            BinaryPrimitives.ReadUInt16LittleEndian(chunk[14..]));
        var isKnown = kind == Pcm ? format.Bits is 8 or 16 or 24 or 32 : kind == Float && format.Bits == 32;
        return isKnown && format.Channels > 0 && format.SampleRate is >= 1000 and <= 384000
            ? format
            : throw new FormatException(
                $"has an encoding that can't be played (kind {kind}, {format.Bits} bits, {format.Channels} channels, {format.SampleRate} Hz)");
    }

    private static AudioClip ReadSamples(string name, ReadOnlyMemory<byte> data, Format format)
    {
        if (format.Channels == 0)
        {
            throw new FormatException("has sound data before its format");
        }

        // The game's own files have this format, so their samples can be used as they are.
        var width = format.Bits / 8;
        var frames = data.Length / (width * format.Channels);
        if (format is { Bits: 16, Channels: <= 2 } && BitConverter.IsLittleEndian)
        {
            return new AudioClip(name, data[..(frames * width * format.Channels)], format.Channels, format.SampleRate);
        }

        var channels = Math.Min(format.Channels, 2);
        var samples = new float[frames * channels];
        for (var frame = 0; frame < frames; frame++)
        {
            // Read only the left and right channels, because the others are for surround sound.
            for (var channel = 0; channel < channels; channel++)
            {
                var at = ((frame * format.Channels) + channel) * width;
                samples[(frame * channels) + channel] = ReadSample(data.Span.Slice(at, width), format.IsFloat);
            }
        }

        return new AudioClip(name, samples, channels, format.SampleRate);
    }

    private static float ReadSample(ReadOnlySpan<byte> bytes, bool isFloat) => bytes.Length switch
    {
        1 => (bytes[0] - 128) / 128f,
        2 => BinaryPrimitives.ReadInt16LittleEndian(bytes) / 32768f,
        3 => ((bytes[0] << 8) | (bytes[1] << 16) | (bytes[2] << 24)) / 2147483648f,
        _ when isFloat => BinaryPrimitives.ReadSingleLittleEndian(bytes) is var value && float.IsFinite(value) ? value : 0f,
        _ => BinaryPrimitives.ReadInt32LittleEndian(bytes) / 2147483648f,
    };

    private readonly record struct Format(bool IsFloat, int Channels, int SampleRate, int Bits);
}
