using System.Buffers.Binary;

namespace Kesh.Engine.Audio;

/// <summary>Reads WAV files in mono or stereo whose samples have 16 bits.</summary>
public static class WavReader
{
    private const int Pcm = 1;

    /// <summary>Many programs write this for ordinary recordings, too. The real kind then comes later.</summary>
    private const int Extensible = 0xFFFE;

    /// <exception cref="FormatException">
    /// The file is invalid or has an encoding that can't be played. The message says why.
    /// </exception>
    /// <param name="file">Content of the file. The clip keeps this memory and reads its samples from there.</param>
    public static AudioClip Read(string name, ReadOnlyMemory<byte> file)
    {
        var start = file.Span;
        if (start.Length < 12 || !start[..4].SequenceEqual("RIFF"u8) || !start[8..12].SequenceEqual("WAVE"u8))
        {
            throw new FormatException("is no WAV file");
        }

        var (channels, sampleRate) = (0, 0);
        for (var rest = file[12..]; rest.Length >= 8;)
        {
            var head = rest.Span[..8];
            var size = (int)Math.Min(BinaryPrimitives.ReadUInt32LittleEndian(head[4..]), (uint)rest.Length - 8);
            var chunk = rest.Slice(8, size);
            if (head[..4].SequenceEqual("fmt "u8))
            {
                (channels, sampleRate) = ReadFormat(chunk.Span);
            }
            else if (head[..4].SequenceEqual("data"u8))
            {
                return channels > 0
                    ? new AudioClip(name, chunk[..(size - (size % (channels * sizeof(short))))], channels, sampleRate)
                    : throw new FormatException("has sound data before its format");
            }

            // Skip the padding byte after a chunk of odd size, because chunks start at even offsets.
            rest = rest[Math.Min(8 + size + (size & 1), rest.Length)..];
        }

        throw new FormatException("has no sound data");
    }

    private static (int Channels, int SampleRate) ReadFormat(ReadOnlySpan<byte> chunk)
    {
        if (chunk.Length < 16)
        {
            throw new FormatException("has a format chunk that is too short");
        }

        var kind = BinaryPrimitives.ReadUInt16LittleEndian(chunk);
        if (kind == Extensible && chunk.Length >= 26)
        {
            kind = BinaryPrimitives.ReadUInt16LittleEndian(chunk[24..]);
        }

        var channels = BinaryPrimitives.ReadUInt16LittleEndian(chunk[2..]);
        var sampleRate = BinaryPrimitives.ReadInt32LittleEndian(chunk[4..]);
        var bits = BinaryPrimitives.ReadUInt16LittleEndian(chunk[14..]);
        return kind == Pcm && bits == 16 && channels is 1 or 2 && sampleRate is >= 1000 and <= 384000
            ? (channels, sampleRate)
            : throw new FormatException("has an encoding that can't be played: save it as PCM with 16 bits, in mono or stereo"
                + $" (kind {kind}, {bits} bits, {channels} channels, {sampleRate} Hz)");
    }
}
