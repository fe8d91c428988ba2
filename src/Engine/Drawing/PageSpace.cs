using System.Numerics;

namespace Kesh.Engine.Drawing;

/// <summary>
/// Hands out room on shared pages. Everything lies on the first page until it is full, so that a screen with its
/// pictures and letters needs few draw calls.
/// </summary>
public sealed class PageSpace(int pageSize = PageSpace.LargestPage)
{
    public const int LargestPage = 4096;

    private readonly List<(TexturePage Page, RectanglePacker Packer)> _pages = [];

    public int PageSize { get; } = Math.Min(pageSize, LargestPage);

    public int PageCount => _pages.Count;

    /// <summary>Gives the textures back, when nothing shows them any more.</summary>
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

        var added = (Page: new TexturePage(PageSize, PageSize), Packer: new RectanglePacker(PageSize, PageSize));
        added.Packer.TryPlace(TexturePage.Corner, TexturePage.Corner, out _, out _);
        _pages.Add(added);
        return added.Packer.TryPlace(width, height, out var left, out var top)
            ? new PageBlock(added.Page, left, top, width, height)
            : throw new ArgumentException($"{width} × {height} pixels don't fit a page of {PageSize} × {PageSize}.");
    }
}

/// <summary>A rectangle of a page that belongs to one owner.</summary>
public readonly record struct PageBlock(TexturePage Page, int X, int Y, int Width, int Height)
{
    /// <summary>A pixel of the block as a coordinate on the page.</summary>
    public Vector2 Uv(float x, float y) => new((X + x) / Page.Width, (Y + y) / Page.Height);
}
