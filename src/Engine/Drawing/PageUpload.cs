namespace Kesh.Engine.Drawing;

/// <summary>Pixels that still have to be copied to a texture.</summary>
/// <param name="First">Offset of the first pixel's first byte in the source.</param>
public readonly record struct PageUpload(int X, int Y, int Width, int Height, IPixelSource Pixels, long First)
{
    /// <summary>Copies whole rows, as many as the target can hold.</summary>
    /// <param name="row">The first row to copy.</param>
    public void Read(int row, Span<byte> target) => Pixels.Read(First + (row * Width * 4L), target);

    /// <summary>
    /// Returns a part that contains both parts and the rows between them, or null if they don't belong to the same
    /// picture.
    /// </summary>
    public PageUpload? Join(in PageUpload other)
    {
        var down = other.Y - Y;
        if (other.Pixels != Pixels || other.X != X || other.Width != Width || other.First != First + (down * Width * 4L))
        {
            return null;
        }

        var (top, bottom) = (Math.Min(Y, other.Y), Math.Max(Y + Height, other.Y + other.Height));
        return this with { Y = top, Height = bottom - top, First = Math.Min(First, other.First) };
    }
}
