using Kesh.Engine.Drawing;
using SkiaSharp;

namespace Kesh.Engine.Art;

/// <summary>
/// Pixels that aren't in the managed heap. They can be freed as soon as they are compressed or copied to a
/// texture, without a garbage collection that would interrupt the game.
/// </summary>
internal sealed class ArtPixels(int width, int height) : IPixelSource, IDisposable
{
    private readonly SKBitmap _bitmap =
        new(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul), SKBitmapAllocFlags.ZeroPixels);

    public long Length => _bitmap.ByteCount;

    /// <summary>The pixels. Don't use them after <see cref="Dispose"/>.</summary>
    public Span<byte> Bytes => _bitmap.GetPixelSpan();

    public void Read(long first, Span<byte> target)
    {
        Bytes.Slice((int)first, target.Length).CopyTo(target);

        // Otherwise, the pixels could be freed while they are being copied.
        GC.KeepAlive(this);
    }

    public void Draw(SKPicture picture, in SKMatrix toPixels)
    {
        using var canvas = new SKCanvas(_bitmap);
        canvas.SetMatrix(toPixels);
        canvas.DrawPicture(picture);
        canvas.Flush();
    }

    public void Dispose() => _bitmap.Dispose();
}
