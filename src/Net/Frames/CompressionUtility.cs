using System.IO.Compression;

namespace Kesh.Net.Frames;

public static class CompressionUtility
{
    /// <summary>
    /// Maximum length of a decompressed message, and of a polling answer, in bytes. Real messages are far shorter. The
    /// limit keeps false lengths from using up the memory.
    /// </summary>
    public const int LongestMessage = 16 * 1024 * 1024;

    /// <summary>
    /// Returns exactly <paramref name="uncompressedLength"/> bytes of a zlib stream. If the stream is shorter, the rest
    /// is 0; if it is longer, the rest is ignored.
    /// </summary>
    public static byte[] DecompressDeflate(ReadOnlyMemory<byte> bytes, int uncompressedLength)
    {
        if (uncompressedLength is < 0 or > LongestMessage)
        {
            throw new InvalidDataException($"A message can't hold {uncompressedLength} bytes.");
        }

        // The array grows with the decompressed data, so that less memory is reserved if decompressing fails.
        using var input = new MemoryStream(bytes.ToArray(), writable: false);
        using var zlib = new ZLibStream(input, CompressionMode.Decompress);
        var result = new byte[Math.Min(uncompressedLength, Math.Max(4096, bytes.Length * 8))];
        var length = 0;
        while (length < uncompressedLength)
        {
            if (length == result.Length)
            {
                Array.Resize(ref result, (int)Math.Min(uncompressedLength, result.Length * 2L));
            }

            var read = zlib.Read(result, length, result.Length - length);
            if (read == 0)
            {
                break;
            }

            length += read;
        }

        Array.Resize(ref result, uncompressedLength);
        return result;
    }
}
