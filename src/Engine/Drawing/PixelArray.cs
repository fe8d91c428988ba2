namespace Kesh.Engine.Drawing;

/// <summary>Pixels in memory. Don't change the array afterwards.</summary>
public sealed class PixelArray(byte[] pixels) : IPixelSource
{
    public long Length => pixels.Length;

    public void Read(long first, Span<byte> target) => pixels.AsSpan((int)first, target.Length).CopyTo(target);
}
