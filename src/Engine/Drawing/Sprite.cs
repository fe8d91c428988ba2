using System.Numerics;

namespace Kesh.Engine.Drawing;

/// <summary>
/// A picture on a texture page. Its size is in drawing units, whatever scale it was rasterised at.
/// </summary>
public sealed class Sprite
{
    public required string Name { get; init; }

    public required TexturePage Page { get; init; }

    /// <summary>Left bottom corner on the page; v grows downwards, as in the page's rows.</summary>
    public required Vector2 UvMin { get; init; }

    /// <summary>Right top corner on the page.</summary>
    public required Vector2 UvMax { get; init; }

    public required Vector2 Size { get; init; }

    /// <summary>The point that stands on the node, as a share of the size; 0,0 is left bottom.</summary>
    public Vector2 Pivot { get; init; } = new(0.5f, 0.5f);

    /// <summary>Widths of the parts that a stretched picture keeps: left, bottom, right, top.</summary>
    public Vector4 Border { get; init; }

    public bool IsSliced => Border != Vector4.Zero;

    public override string ToString() => Name;
}
