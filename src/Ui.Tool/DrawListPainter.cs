/*
 * Draws textured and coloured quads with Skia on the processor. Paint walks the items in order,
 * turns each run of quads into a triangle mesh and draws it onto the canvas. For a textured item
 * it asks ShaderOf for a shader, which in turn has PixelsOf bring the page's bitmap up to date.
 * Bitmaps last until Dispose, but shaders only until the end of a Paint call.
 */
using Kesh.Engine.Drawing;
using SkiaSharp;

namespace Kesh.Ui.Tool;

/// <summary>Paints a draw list into a picture without a window or graphics card.</summary>
internal sealed class DrawListPainter : IDisposable
{
    /// <summary>
    /// An upload carries only a rectangle of a page, so the bitmap must survive between calls to
    /// keep what came earlier.
    /// </summary>
    private readonly Dictionary<TexturePage, SKBitmap> _pages = [];

    /// <summary>
    /// Shaders for the texture pages in the current call of <see cref="Paint"/>. They read a page's pixels directly,
    /// because copying them would be slow.
    /// </summary>
    private readonly Dictionary<TexturePage, SKShader> _shaders = [];

    /// <param name="list">What to paint.</param>
    /// <param name="canvas">Where to paint it.</param>
    /// <param name="height">Height of the window, in pixels.</param>
    /// <param name="paintPrevious">Paints the previous frame at its place in the drawing order.</param>
    public void Paint(DrawList list, SKCanvas canvas, float height, Action? paintPrevious = null)
    {
        var vertices = list.Vertices;
        // Finds the last item without quads, which marks the place of the previous frame. With
        // quad counts 3, 0, 2, 0, 5 it stops at index 3, so the callback runs just before the last
        // item. Earlier empty items are skipped.
        var previous = list.Items.Length - 1;
        while (previous >= 0 && list.Items[previous].QuadCount > 0)
        {
            previous--;
        }

        for (var at = 0; at < list.Items.Length; at++)
        {
            ref readonly var item = ref list.Items[at];
            if (item.QuadCount == 0)
            {
                if (at == previous)
                {
                    paintPrevious?.Invoke();
                }

                continue;
            }

            var count = item.QuadCount * 4;
            var (places, uvs, colors) = (new SKPoint[count], new SKPoint[count], new SKColor[count]);
            var fill = 0f;
            for (var i = 0; i < count; i++)
            {
                ref readonly var vertex = ref vertices[(item.FirstQuad * 4) + i];
                // The list's y axis points up and Skia's points down: at height 600, y 50 becomes
                // 550.
                places[i] = new SKPoint(vertex.Position.X, height - vertex.Position.Y);
                uvs[i] = item.Page == null ? default : new SKPoint(vertex.Uv.X * item.Page.Width, vertex.Uv.Y * item.Page.Height);
                colors[i] = Straight(vertex.Color);
                // One filter serves the whole item, so its strongest fill applies to all its
                // quads.
                fill = Math.Max(fill, vertex.Fill);
            }

            var corners = new ushort[item.QuadCount * 6];
            for (var quad = 0; quad < item.QuadCount; quad++)
            {
                // Indices count from the item's own first vertex, so 16 bits reach 16,384 quads
                // per item. Quad 1 gives 4, 5, 6 and 4, 6, 7.
                var first = (ushort)(quad * 4);
                ((ReadOnlySpan<ushort>)[first, (ushort)(first + 1), (ushort)(first + 2), first, (ushort)(first + 2), (ushort)(first + 3)])
                    .CopyTo(corners.AsSpan(quad * 6));
            }

            using var shape = SKVertices.CreateCopy(SKVertexMode.Triangles, places, item.Page == null ? null : uvs, colors, corners);
            using var paint = new SKPaint { IsAntialias = true };
            var shader = item.Page == null ? null : ShaderOf(item.Page);
            using var filter = fill > 0f ? Filled(item.FillColor, fill) : null;
            (paint.Shader, paint.ColorFilter) = (shader, filter);
            // Dst keeps the vertex colours alone; Modulate multiplies them by the texture.
            canvas.DrawVertices(shape, item.Page == null ? SKBlendMode.Dst : SKBlendMode.Modulate, paint);
        }

        if (previous < 0)
        {
            paintPrevious?.Invoke();
        }

        // Dropping the shaders makes the next call go through PixelsOf again and pick up new
        // uploads.
        foreach (var shader in _shaders.Values)
        {
            shader.Dispose();
        }

        _shaders.Clear();
    }

    public void Dispose()
    {
        foreach (var page in _pages.Values)
        {
            page.Dispose();
        }
    }

    /// <summary>
    /// Undoes premultiplication, because SKColor holds straight colours. Red is in the lowest byte:
    /// 64 at alpha 128 becomes 127. Zero alpha returns early to avoid a division by zero.
    /// </summary>
    private static SKColor Straight(uint premultiplied)
    {
        var alpha = premultiplied >> 24;
        return alpha == 0 ? SKColor.Empty : new SKColor(Channel(0), Channel(8), Channel(16), (byte)alpha);

        byte Channel(int shift) => (byte)Math.Min(255, ((premultiplied >> shift) & 255) * 255 / alpha);
    }

    /// <summary>
    /// Returns a filter that blends a picture with the colour. With a share of 1, only the colour is left.
    /// </summary>
    private static SKColorFilter Filled(Rgba color, float share)
    {
        var rest = 1f - share;
        return SKColorFilter.CreateColorMatrix(
        [
            rest, 0, 0, 0, color.R / 255f * share,
            0, rest, 0, 0, color.G / 255f * share,
            0, 0, rest, 0, color.B / 255f * share,
            0, 0, 0, 1, 0,
        ]);
    }

    private SKShader ShaderOf(TexturePage page)
    {
        if (!_shaders.TryGetValue(page, out var shader))
        {
            using var pixels = PixelsOf(page).PeekPixels();
            // The release callback is empty because the bitmap in _pages owns the memory.
            using var image = SKImage.FromPixels(pixels, static (_, _) => { }, null);
            _shaders[page] = shader = image.ToShader(
                SKShaderTileMode.Clamp, SKShaderTileMode.Clamp, new SKSamplingOptions(SKFilterMode.Linear));
        }

        return shader;
    }

    private SKBitmap PixelsOf(TexturePage page)
    {
        if (!_pages.TryGetValue(page, out var bitmap))
        {
            _pages[page] = bitmap = new SKBitmap(new SKImageInfo(page.Width, page.Height, SKColorType.Rgba8888, SKAlphaType.Premul));
        }

        while (page.TryTakeUpload(out var part))
        {
            var pixels = bitmap.GetPixelSpan();
            for (var row = 0; row < part.Height; row++)
            {
                // Rows are packed at four bytes per pixel: on a page 256 wide, row 1 of a part at
                // (8, 2) starts at byte 3104.
                part.Read(row, pixels.Slice((((part.Y + row) * page.Width) + part.X) * 4, part.Width * 4));
            }
        }

        return bitmap;
    }
}
