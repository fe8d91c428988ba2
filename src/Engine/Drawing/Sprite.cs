using System.Numerics;

namespace Kesh.Engine.Drawing;

/// <summary>
/// A picture on a texture page. Its size is in drawing units, whatever scale it was rasterised at, and is known before
/// the pixels are: until they arrive it shows nothing.
/// </summary>
public sealed class Sprite
{
    private Vector2? _pieceMax;

    public required string Name { get; init; }

    public TexturePage Page { get; set; } = TexturePage.Empty;

    /// <summary>Left bottom corner on the page; v grows downwards, as in the page's rows.</summary>
    public Vector2 UvMin { get; set; } = Vector2.One;

    /// <summary>Right top corner on the page.</summary>
    public Vector2 UvMax { get; set; } = Vector2.One;

    public required Vector2 Size { get; init; }

    /// <summary>The point that stands on the node, as a share of the size; 0,0 is left bottom.</summary>
    public Vector2 Pivot { get; init; } = new(0.5f, 0.5f);

    /// <summary>Widths of the parts that a stretched picture keeps: left, bottom, right, top.</summary>
    public Vector4 Border { get; init; }

    /// <summary>Whether it is light or shadow without clear edges. It looks the same however large it is shown.</summary>
    public bool IsSoft { get; init; }

    /// <summary>Copy of the picture with more pixels, for places that show it large; null if there is only one copy.</summary>
    public Sprite? Large { get; init; }

    /// <summary>The pixels of its page that it takes up.</summary>
    public Vector2 PixelSize => Vector2.Abs(UvMax - UvMin) * new Vector2(Page.Width, Page.Height);

    /// <summary>
    /// The piece of the picture that the page holds, in drawing units from its left bottom corner. The parts of a
    /// figure all have the whole drawing's size and pivot, and each only its own piece.
    /// </summary>
    public Vector2 PieceMin { get; set; }

    public Vector2 PieceMax
    {
        get => _pieceMax ?? Size;
        set => _pieceMax = value;
    }

    public bool IsSliced => Border != Vector4.Zero;

    public override string ToString() => Name;
}
