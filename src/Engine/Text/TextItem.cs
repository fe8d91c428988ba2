using System.Numerics;
using Kesh.Engine.Drawing;

namespace Kesh.Engine.Text;

/// <summary>A character or picture of a text, with the settings of the tags around it.</summary>
internal struct TextItem
{
    public int Character;
    public Font Font;
    public Sprite? Icon;

    /// <summary>Colour from a tag; null for the text's own colour.</summary>
    public Rgba? Color;

    /// <summary>Factor for the text's font size.</summary>
    public float Scale;

    /// <summary>Height above the baseline, in the node's units.</summary>
    public float Rise;

    /// <summary>Distance to the next item, as a share of the text's font size.</summary>
    public float Advance;

    /// <summary>Index in the original text, which includes the tags.</summary>
    public int Source;

    /// <summary>Left end of the item's own baseline, relative to the bottom left corner of the box.</summary>
    public Vector2 Pen;

    /// <summary>Number of half pixels by which the shapes are moved to the right: 0 or 1.</summary>
    public int Halves;

    public Glyph Shape;
    public Glyph OutlineShape;

    public readonly bool IsSpace => Character is ' ' or '\t' or '\n';
}
