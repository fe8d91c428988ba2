namespace Kesh.Engine.Drawing;

/// <summary>
/// A texture. Its pixels are premultiplied RGBA with the top row first, and aren't kept in main memory after the
/// renderer has taken them.
/// </summary>
/// <remarks>
/// Every page is white at (0, 0), so that plain colour can be drawn with the same page as pictures. One thread can
/// write while another takes what was written.
/// </remarks>
public sealed class TexturePage
{
    /// <summary>Width and height of the white corner that every page has, in pixels.</summary>
    public const int Corner = 4;

    private readonly List<PageUpload> _uploads = [];

    public TexturePage(int width, int height)
    {
        Width = width;
        Height = height;
        WriteCorner();
    }

    /// <summary>
    /// Page that all pictures use until they are loaded. Meanwhile, their texture coordinates point to its transparent
    /// corner.
    /// </summary>
    public static TexturePage Empty { get; } = new(Corner * 4, Corner * 4);

    public int Width { get; }

    public int Height { get; }

    /// <summary>
    /// The renderer's texture. Null until something on the page is drawn, and after <see cref="Release"/>.
    /// </summary>
    public IDisposable? Device { get; set; }

    /// <summary>
    /// Frees the texture and the memory of pixels that it hasn't received yet. The page is then empty, apart from its
    /// white corner.
    /// </summary>
    public void Release()
    {
        Device?.Dispose();
        Device = null;
        lock (_uploads)
        {
            _uploads.ForEach(static upload => upload.Pixels.Shrink());
            _uploads.Clear();
        }

        WriteCorner();
    }

    /// <summary>
    /// Changes a part of the page the next time that something on the page is drawn. The pixels are read only then.
    /// </summary>
    /// <remarks>
    /// Several parts of the same picture are copied together if nothing else is written between them. This includes all
    /// rows between these parts.
    /// </remarks>
    /// <param name="first">Offset of the part's first byte in the source.</param>
    public void Write(int x, int y, int width, int height, IPixelSource pixels, long first = 0)
    {
        if (x < 0 || y < 0 || x + width > Width || y + height > Height || pixels.Length - first < width * height * 4L)
        {
            throw new ArgumentException($"{width} × {height} pixels at {x}, {y} don't fit a page of {Width} × {Height}.");
        }

        if (width > 0 && height > 0)
        {
            var upload = new PageUpload(x, y, width, height, pixels, first);
            lock (_uploads)
            {
                if (_uploads.Count > 0 && _uploads[^1].Join(upload) is { } both)
                {
                    _uploads[^1] = both;
                }
                else
                {
                    _uploads.Add(upload);
                }
            }
        }
    }

    /// <summary>Discards what was written into a part of the page and hasn't reached the renderer yet.</summary>
    public void Forget(int x, int y, int width, int height)
    {
        lock (_uploads)
        {
            _uploads.RemoveAll(upload =>
                upload.X >= x && upload.Y >= y && upload.X + upload.Width <= x + width && upload.Y + upload.Height <= y + height);
        }
    }

    public bool TryTakeUpload(out PageUpload upload)
    {
        lock (_uploads)
        {
            if (_uploads.Count == 0)
            {
                upload = default;
                return false;
            }

            upload = _uploads[0];
            _uploads.RemoveAt(0);
            return true;
        }
    }

    private void WriteCorner()
    {
        var (width, height) = (Math.Min(Corner, Width), Math.Min(Corner, Height));
        var white = new byte[width * height * 4];
        Array.Fill(white, byte.MaxValue);
        Write(0, 0, width, height, new PixelArray(white));
    }
}
