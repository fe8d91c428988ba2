using System.Buffers;
using System.IO.Compression;
using Kesh.Engine.Drawing;

namespace Kesh.Engine.Art;

/// <summary>
/// A sheet's pixels, compressed in blocks. They take their full memory only from <see cref="Unpack"/> until they have
/// been copied to a texture, or until <see cref="Shrink"/> is called.
/// </summary>
internal sealed class PackedPixels(int width, int height, ArtPixels? drawn = null) : IPixelSource
{
    /// <summary>Size of a block before it is compressed, in bytes. The last block of a sheet is smaller.</summary>
    private const int BlockSize = 512 * 1024;

    /// <summary>Higher levels take much longer and save only a few percent.</summary>
    private static readonly ZLibCompressionOptions Level = new() { CompressionLevel = 4 };

    private ArtPixels? _unpacked = drawn;

    public long Length => width * height * 4L;

    public bool IsUnpacked => _unpacked != null;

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
    /// Decompresses the pixels, unless they already are. Call it on a background thread before <see cref="Read"/>,
    /// which would otherwise do it on the main thread and take some milliseconds longer.
    /// </summary>
    public void Unpack()
    {
        lock (Blocks)
        {
            if (!IsUnpacked)
            {
                var pixels = new ArtPixels(width, height);
                UnpackTo(pixels);
                _unpacked = pixels;
            }
        }
    }

    /// <summary>Frees the decompressed pixels. They can still be read.</summary>
    public void Shrink()
    {
        _unpacked?.Dispose();
        _unpacked = null;
    }

    public void Read(long first, Span<byte> target)
    {
        Unpack();
        _unpacked!.Read(first, target);
        if (first + target.Length == Length)
        {
            Shrink();
        }
    }

    /// <summary>
    /// Decompresses all blocks on this thread and on free threads of the pool. Doesn't use Parallel.For, because that
    /// waits for a thread of the pool even if all blocks are finished, and the pool may be busy for long.
    /// </summary>
    private void UnpackTo(ArtPixels pixels)
    {
        var (next, left) = (-1, Blocks.Length);
        var all = new TaskCompletionSource();
        for (var i = 1; i < Math.Min(Blocks.Length, Environment.ProcessorCount); i++)
        {
            Task.Run(Work);
        }

        Work();
        all.Task.GetAwaiter().GetResult();

        void Work()
        {
            try
            {
                for (int i; (i = Interlocked.Increment(ref next)) < Blocks.Length;)
                {
                    using var packed = new MemoryStream(Blocks[i]);
                    using var inflate = new DeflateStream(packed, CompressionMode.Decompress);
                    inflate.ReadExactly(PartOf(pixels, i));
                    if (Interlocked.Decrement(ref left) == 0)
                    {
                        all.SetResult();
                    }
                }
            }
            catch (Exception error)
            {
                all.TrySetException(error);
            }
        }
    }

    private static Span<byte> PartOf(ArtPixels pixels, int block)
    {
        var rest = pixels.Bytes[(block * BlockSize)..];
        return rest[..Math.Min(rest.Length, BlockSize)];
    }
}
