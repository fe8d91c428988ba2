namespace Kesh.Engine.Drawing;

/// <summary>Pixels that still have to be copied to a texture.</summary>
/// <param name="First">Offset of the first pixel's first byte in the source.</param>
public readonly record struct PageUpload(int X, int Y, int Width, int Height, IPixelSource Pixels, long First)
{
    /// <summary>Copies whole rows, as many as the target can hold.</summary>
    /// <param name="row">The first row to copy.</param>
    public void Read(int row, Span<byte> target) => Pixels.Read(First + (row * Width * 4L), target);
}
