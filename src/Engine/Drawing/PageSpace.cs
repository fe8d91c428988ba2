using System.Numerics;

namespace Kesh.Engine.Drawing;

/// <summary>
/// Allocates space on shared texture pages. It uses the first page until that is full, so that a screen with its
/// pictures and texts needs few draw calls. A picture larger than a page gets a page of its own size, up to
/// <see cref="LargestPage"/>.
/// </summary>
/// <param name="furtherWidth">
/// Width of the pages after the first, in pixels. These pages usually hold less, so they can be smaller than the first.
/// A value above the width of the first page has no effect.
/// </param>
/// <param name="furtherHeight">
/// Height of the pages after the first, in pixels. A value above the height of the first page has no effect.
/// </param>
public sealed class PageSpace(
    int pageWidth, int pageHeight, int furtherWidth = PageSpace.LargestPage, int furtherHeight = PageSpace.LargestPage)
{
    public const int LargestPage = 4096;

    private readonly List<(TexturePage Page, RectanglePacker Packer)> _pages = [];

    /// <summary>Releases the textures. Call it when nothing shows them any more.</summary>
    public void Release()
    {
        foreach (var (page, _) in _pages)
        {
            page.Release();
        }
    }

    public PageBlock Take(int width, int height)
    {
        foreach (var (page, packer) in _pages)
        {
            if (packer.TryPlace(width, height, out var x, out var y))
            {
                return new PageBlock(page, x, y, width, height);
            }
        }

        var usual = _pages.Count == 0
            ? (Width: pageWidth, Height: pageHeight)
            : (Width: Math.Min(pageWidth, furtherWidth), Height: Math.Min(pageHeight, furtherHeight));
        var (wide, high) = (Math.Max(usual.Width, width + TexturePage.Corner), Math.Max(usual.Height, height + TexturePage.Corner));
        if (width + TexturePage.Corner > LargestPage || height + TexturePage.Corner > LargestPage)
        {
            throw new ArgumentException($"{width} × {height} pixels don't fit a page of {LargestPage} × {LargestPage}.");
        }

        var added = (Page: new TexturePage(wide, high), Packer: new RectanglePacker(wide, high));
        added.Packer.TryPlace(TexturePage.Corner, TexturePage.Corner, out _, out _);
        added.Packer.TryPlace(width, height, out var left, out var top);
        _pages.Add(added);
        return new PageBlock(added.Page, left, top, width, height);
    }
}

/// <summary>A rectangle on a page, reserved for one owner.</summary>
public readonly record struct PageBlock(TexturePage Page, int X, int Y, int Width, int Height)
{
    /// <summary>Converts a pixel position in the block to texture coordinates of the page.</summary>
    public Vector2 Uv(float x, float y) => new((X + x) / Page.Width, (Y + y) / Page.Height);
}
