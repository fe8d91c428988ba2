namespace Kesh.Engine.Drawing;

/// <summary>
/// One texture as pixels in main memory: premultiplied RGBA, first row on top. The renderer copies what changed.
/// </summary>
public sealed class TexturePage(int width, int height, byte[]? pixels = null)
{
    public int Width { get; } = width;

    public int Height { get; } = height;

    public byte[] Pixels { get; } = pixels ?? new byte[width * height * 4];

    /// <summary>Rises with every change of the pixels.</summary>
    public int Version { get; private set; } = 1;

    /// <summary>Rows changed since the renderer last asked.</summary>
    public (int From, int To) ChangedRows { get; private set; } = (0, height);

    /// <summary>The renderer's own texture.</summary>
    public object? Device { get; set; }

    public void MarkChanged(int fromRow, int toRow)
    {
        Version++;
        ChangedRows = ChangedRows.From == ChangedRows.To
            ? (fromRow, toRow)
            : (Math.Min(ChangedRows.From, fromRow), Math.Max(ChangedRows.To, toRow));
    }

    public void MarkUploaded() => ChangedRows = (0, 0);
}
