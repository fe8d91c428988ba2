using System.Numerics;
using Kesh.Engine.Drawing;

namespace Kesh.Engine.Art;

/// <summary>Where a picture's pixels are on a page, and which piece of the drawing they show.</summary>
internal readonly record struct ArtPlace(TexturePage Page, Vector2 UvMin, Vector2 UvMax, Vector2 PieceMin, Vector2 PieceMax)
{
    public void Give(Sprite sprite)
    {
        sprite.Page = Page;
        sprite.UvMin = UvMin;
        sprite.UvMax = UvMax;
        sprite.PieceMin = PieceMin;
        sprite.PieceMax = PieceMax;
    }
}
