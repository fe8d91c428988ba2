using System.Buffers;
using System.IO.Compression;
using Kesh.Engine.Drawing;

namespace Kesh.Engine.Art;

/// <summary>
/// A sheet's pixels, compressed in blocks. They take their full memory only until they have been copied to a texture.
/// </summary>
internal sealed class PackedPixels(int width, int height, ArtPixels? drawn = null) : IPixelSource
{
    /// <summary>Size of a block before it is compressed, in bytes. The last block of a sheet is smaller.</summary>
    private const int BlockSize = 512 * 1024;

    /// <summary>Higher levels take much longer and save only a few percent.</summary>
    private static readonly ZLibCompressionOptions Level = new() { CompressionLevel = 4 };

    private ArtPixels? _unpacked = drawn;

    public long Length => width * height * 4L;

    /// <summary>The compressed blocks.</summary>
    public byte[][] Blocks { get; } = new byte[((width * height * 4L) + BlockSize - 1) / BlockSize][];

    /// <summary>Compresses a block of a new drawing. Several threads can do this at once.</summary>
    public void Pack(int block)
    {
        var buffer = ArrayPool<byte>.Shared.Rent(BlockSize * 2);
        using var packed = new MemoryStream(buffer);
        using (var deflate = new DeflateStream(packed, Level, leaveOpen: true))
        {
            deflate.Write(PartOf(_unpacked!, block));
        }

        Blocks[block] = buffer[..(int)packed.Position];
        ArrayPool<byte>.Shared.Return(buffer);
    }

    /// <summary>
    /// Decompresses the pixels. Call it on a background thread before the first call of <see cref="Read"/>, which would
    /// otherwise do it on the main thread and take some milliseconds longer.
    /// </summary>
    public void Unpack()
    {
        var pixels = new ArtPixels(width, height);
        Parallel.For(0, Blocks.Length, i =>
        {
            using var packed = new MemoryStream(Blocks[i]);
            using var inflate = new DeflateStream(packed, CompressionMode.Decompress);
            inflate.ReadExactly(PartOf(pixels, i));
        });

        _unpacked = pixels;
    }

    /// <summary>Frees the decompressed pixels. They can still be read.</summary>
    public void Shrink()
    {
        _unpacked?.Dispose();
        _unpacked = null;
    }

    public void Read(long first, Span<byte> target)
    {
        if (_unpacked == null)
        {
            Unpack();
        }

        _unpacked!.Read(first, target);
        if (first + target.Length == Length)
        {
            Shrink();
        }
    }

    private static Span<byte> PartOf(ArtPixels pixels, int block)
    {
        var rest = pixels.Bytes[(block * BlockSize)..];
        return rest[..Math.Min(rest.Length, BlockSize)];
    }
}
