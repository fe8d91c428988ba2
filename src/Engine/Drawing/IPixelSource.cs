namespace Kesh.Engine.Drawing;

/// <summary>Pixels as premultiplied RGBA with the top row first.</summary>
public interface IPixelSource
{
    /// <summary>Size in bytes.</summary>
    long Length { get; }

    /// <param name="first">Offset of the first byte to copy.</param>
    void Read(long first, Span<byte> target);

    /// <summary>Frees memory that isn't needed while nothing is read. The pixels can still be read.</summary>
    void Shrink()
    {
    }
}
