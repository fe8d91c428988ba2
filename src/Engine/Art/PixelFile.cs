using System.Buffers;
using Kesh.Engine.Drawing;
using Kesh.Runtime;
using Microsoft.Win32.SafeHandles;

namespace Kesh.Engine.Art;

/// <summary>Pixels that stay in an open file, so that they take no memory until a texture needs them.</summary>
/// <param name="start">Offset of the pixels in the file, in bytes.</param>
internal sealed class PixelFile(SafeFileHandle file, long start, long length) : IPixelSource
{
    public long Length => length;

    /// <summary>If the file can't be read any more, logs an error and returns transparent pixels.</summary>
    public void Read(long first, Span<byte> target)
    {
        try
        {
            while (target.Length > 0)
            {
                var count = RandomAccess.Read(file, target, start + first);
                if (count == 0)
                {
                    throw new EndOfStreamException("the file was cut off");
                }

                first += count;
                target = target[count..];
            }
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Error($"#art# Pictures on disk can't be read any more: {error.Message}");
            target.Clear();
        }
    }

    /// <summary>
    /// Reads all pixels once, so that the system has them in its cache when the main thread needs them.
    /// </summary>
    /// <param name="stream">The same file at the start of the pixels. This method moves it to their end.</param>
    /// <exception cref="EndOfStreamException">The file is too short.</exception>
    public void Skim(Stream stream)
    {
        var buffer = ArrayPool<byte>.Shared.Rent(1 << 16);
        try
        {
            for (var left = length; left > 0;)
            {
                var count = (int)Math.Min(left, buffer.Length);
                stream.ReadExactly(buffer, 0, count);
                left -= count;
            }
        }
        finally
        {
            ArrayPool<byte>.Shared.Return(buffer);
        }
    }
}
