/*
 * Draws one small checkerboard page and shares it among all placeholders. Create returns a new
 * sprite that shows it, while PlaceFor stretches the whole checkerboard over any requested size.
 */
using System.Numerics;
using Kesh.Engine.Drawing;

namespace Kesh.Engine.Art;

/// <summary>Placeholder for a missing or broken picture: bright squares that are hard to overlook.</summary>
internal static class StandIn
{
    private const int Pixels = 32;
    private const int Square = 8;

    private static readonly TexturePage Page = Draw();

    public static Sprite Create(string name)
    {
        var sprite = new Sprite { Name = name, Size = new Vector2(2 * Pixels) };
        PlaceFor(sprite.Size).Give(sprite);
        return sprite;
    }

    public static ArtPlace PlaceFor(Vector2 size)
    {
        // The squares fill the page from Corner to its far edges, so they span this fraction to 1.
        // V starts at 1 because pieces have y pointing up.
        var first = (float)TexturePage.Corner / Page.Width;
        return new ArtPlace(Page, new Vector2(first, 1f), new Vector2(1f, first), Vector2.Zero, size);
    }

    private static TexturePage Draw()
    {
        var page = new TexturePage(Pixels + TexturePage.Corner, Pixels + TexturePage.Corner);
        var pixels = new byte[Pixels * Pixels * 4];
        for (var i = 0; i < Pixels * Pixels; i++)
        {
            // For example, pixel 40 is in column 8 of row 0, so the sum is 1 + 0, which is odd and
            // gives the dark colour.
            var isLight = ((i % Pixels / Square) + (i / Pixels / Square)) % 2 == 0;
            ReadOnlySpan<byte> color = isLight ? [255, 0, 200, 255] : [40, 0, 50, 255];
            color.CopyTo(pixels.AsSpan(i * 4));
        }

        page.Write(TexturePage.Corner, TexturePage.Corner, Pixels, Pixels, new PixelArray(pixels));
        return page;
    }
}
