using System.Numerics;

namespace Kesh.Engine.Drawing;

/// <summary>
/// A picture on a texture page. Its size is in the units of the drawing and doesn't depend on the number of pixels. The
/// size is known before the pixels are loaded; until then, the sprite shows nothing.
/// </summary>
public sealed class Sprite
{
    private Vector2? _pieceMax;

    public required string Name { get; init; }

    public TexturePage Page { get; set; } = TexturePage.Empty;

    /// <summary>Bottom left corner in texture coordinates, whose y points down.</summary>
    public Vector2 UvMin { get; set; } = Vector2.One;

    /// <summary>Top right corner in texture coordinates.</summary>
    public Vector2 UvMax { get; set; } = Vector2.One;

    public required Vector2 Size { get; init; }

    /// <summary>
    /// The point of the picture that is at the node's position, as a share of the size. (0, 0) is the bottom left. UI
    /// elements ignore it and use the pivot of their rectangle.
    /// </summary>
    public Vector2 Pivot { get; init; } = new(0.5f, 0.5f);

    /// <summary>
    /// Widths of the edges that keep their size when the picture is stretched: left, bottom, right, top.
    /// </summary>
    public Vector4 Border { get; init; }

    /// <summary>
    /// Whether the picture is only a glow or a shadow, without clear edges. Such a picture can be enlarged without
    /// looking blurred.
    /// </summary>
    public bool IsSoft { get; init; }

    /// <summary>
    /// Copy with more pixels, for places that show the picture large; null if there is only one copy.
    /// </summary>
    public Sprite? Large { get; init; }

    /// <summary>Size of the sprite's part of the page, in pixels.</summary>
    public Vector2 PixelSize => Vector2.Abs(UvMax - UvMin) * new Vector2(Page.Width, Page.Height);

    /// <summary>Bottom left corner of the piece of the picture that is on the page, in drawing units.</summary>
    /// <remarks>
    /// Usually the page holds the whole picture. The parts of a skeleton all have the size and pivot of the whole
    /// drawing, but the page holds only the visible piece of each.
    /// </remarks>
    public Vector2 PieceMin { get; set; }

    public Vector2 PieceMax
    {
        get => _pieceMax ?? Size;
        set => _pieceMax = value;
    }

    public bool IsSliced => Border != Vector4.Zero;

    public override string ToString() => Name;
}
