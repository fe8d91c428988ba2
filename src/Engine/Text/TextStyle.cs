using System.Numerics;
using Kesh.Engine.Drawing;

namespace Kesh.Engine.Text;

public enum TextAlign : byte { Left, Center, Right }

public enum TextAnchor : byte { Top, Middle, Bottom }

/// <summary>How a text looks and how it fills its box. Lengths are in the node's units.</summary>
public readonly record struct TextStyle()
{
    public string Font { get; init; } = FontLibrary.Regular;

    /// <summary>
    /// The font size. With <see cref="AutoSize"/>, it only determines how much space the text asks for.
    /// </summary>
    public float Size { get; init; } = 36f;

    /// <summary>
    /// Whether to use the largest size between <see cref="MinSize"/> and <see cref="MaxSize"/> at which the text fits
    /// into the box.
    /// </summary>
    public bool AutoSize { get; init; }

    public float MinSize { get; init; } = 10f;

    public float MaxSize { get; init; } = 72f;

    public TextAlign Align { get; init; } = TextAlign.Center;

    public TextAnchor Anchor { get; init; } = TextAnchor.Middle;

    /// <summary>Whether to break lines at the width of the box.</summary>
    public bool Wraps { get; init; } = true;

    /// <summary>Whether to interpret tags. If not, they are shown as typed.</summary>
    public bool IsRich { get; init; } = true;

    /// <summary>
    /// Whether the text moves or grows all the time. Such texts aren't aligned to pixels and use only a few sizes of
    /// each character. <see cref="TextLayout.PrepareGliding"/> can create these in advance.
    /// </summary>
    public bool Glides { get; init; }

    public float LineSpacing { get; init; } = 1f;

    /// <summary>Width of the outline as a share of the font size; 0 draws none.</summary>
    public float Outline { get; init; }

    public Rgba OutlineColor { get; init; } = Rgba.Black;

    /// <summary>Offset of the shadow as shares of the font size; (0, 0) draws none.</summary>
    public Vector2 Shadow { get; init; }

    public Rgba ShadowColor { get; init; } = new(0, 0, 0, 128);
}
