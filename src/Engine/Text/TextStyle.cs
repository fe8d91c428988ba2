using System.Numerics;
using Kesh.Engine.Drawing;

namespace Kesh.Engine.Text;

public enum TextAlign : byte { Left, Center, Right }

public enum TextAnchor : byte { Top, Middle, Bottom }

/// <summary>How a text looks and fills its box. Lengths are in the units of its node.</summary>
public readonly record struct TextStyle()
{
    public string Font { get; init; } = FontLibrary.Regular;

    /// <summary>The font size; with <see cref="AutoSize"/> the one that counts as the text's natural size.</summary>
    public float Size { get; init; } = 36f;

    /// <summary>Takes the largest size from <see cref="MinSize"/> to <see cref="MaxSize"/> at which all fits the box.</summary>
    public bool AutoSize { get; init; }

    public float MinSize { get; init; } = 10f;

    public float MaxSize { get; init; } = 72f;

    public TextAlign Align { get; init; } = TextAlign.Center;

    public TextAnchor Anchor { get; init; } = TextAnchor.Middle;

    /// <summary>Breaks lines at the box's width.</summary>
    public bool Wraps { get; init; } = true;

    /// <summary>Reads tags; without it they stand in the text as typed.</summary>
    public bool IsRich { get; init; } = true;

    /// <summary>
    /// For texts that always move or grow: they never snap to pixels and share a few sizes of each letter, which
    /// <see cref="TextLayout.PrepareGliding"/> can make before they are needed.
    /// </summary>
    public bool Glides { get; init; }

    public float LineSpacing { get; init; } = 1f;

    /// <summary>Width of the outline as a share of the font size; 0 draws none.</summary>
    public float Outline { get; init; }

    public Rgba OutlineColor { get; init; } = Rgba.Black;

    /// <summary>Where the shadow falls, as shares of the font size; zero draws none.</summary>
    public Vector2 Shadow { get; init; }

    public Rgba ShadowColor { get; init; } = new(0, 0, 0, 128);
}
