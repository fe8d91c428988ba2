using System.Numerics;
using Kesh.Engine.Drawing;

namespace Kesh.Engine.Text;

/// <summary>One character or picture of a text, with what the tags before it say.</summary>
internal struct TextItem
{
    public int Character;
    public Font Font;
    public Sprite? Icon;

    /// <summary>None takes the text's own colour.</summary>
    public Rgba? Color;

    /// <summary>Size as a share of the text's font size.</summary>
    public float Scale;

    /// <summary>Above the baseline, in the node's units.</summary>
    public float Rise;

    /// <summary>How far it moves the pen, as a share of the text's font size.</summary>
    public float Advance;

    /// <summary>Where it begins in the text as written.</summary>
    public int Source;

    /// <summary>Left end on the baseline, from the box's left bottom corner.</summary>
    public Vector2 Pen;

    /// <summary>Half pixels between the pen and the shapes' own origin.</summary>
    public int Halves;

    public Glyph Shape;
    public Glyph OutlineShape;

    public readonly bool IsSpace => Character is ' ' or '\t' or '\n';
}
