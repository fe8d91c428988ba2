using Kesh.Engine.Drawing;
using Kesh.Engine.Text;

namespace Kesh.Client.Battle.View;

/// <summary>Colours of the numbers that show damage and healing.</summary>
public sealed class NumberLook
{
    public static readonly NumberLook DamageToFoe = new(new Rgba(0xff, 0xf3, 0xdc));

    /// <summary>
    /// Damage to a unit on the player's side or to their castle. The number is on the unit's back, so its outline is
    /// thick enough for units of all colours.
    /// </summary>
    public static readonly NumberLook DamageToFriend = new(new Rgba(0xff, 0xea, 0xe0), new Rgba(0xa3, 0x12, 0x1c), 0.2f);

    public static readonly NumberLook Healing = new(new Rgba(0xa6, 0xe8, 0x6a));

    private NumberLook(Rgba color)
        : this(color, new Rgba(0x2b, 0x1a, 0x30), 0.13f)
    {
    }

    /// <param name="width">Width of the outline, as a share of the font size.</param>
    private NumberLook(Rgba color, Rgba outline, float width)
    {
        Color = color;
        Style = new TextStyle
        {
            Font = FontLibrary.Black, Size = 32f, Outline = width, OutlineColor = outline, IsRich = false, Glides = true,
        };
    }

    public Rgba Color { get; }

    public TextStyle Style { get; }
}
