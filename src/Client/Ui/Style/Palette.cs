/*
 * Finds the colour of a role by searching a list of swatches in order; StyleSheet builds the list,
 * and ColorRef asks for colours here.
 */
using Kesh.Client.Ui.Roles;
using Kesh.Engine.Drawing;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Style;

/// <summary>The colour of each role. If a role has several colours, the first one counts.</summary>
public sealed class Palette(IReadOnlyList<Palette.Swatch> colors)
{
    private static readonly Rgba Magenta = new(255, 0, 255);

    public IReadOnlyList<Swatch> Colors => colors;

    public IEnumerable<ColorRole> Roles => colors.Select(swatch => swatch.Role);

    public Rgba GetColor(ColorRole role)
    {
        foreach (var swatch in colors)
        {
            if (swatch.Role == role)
            {
                return swatch.Color;
            }
        }

        // A missing role is logged and drawn in magenta rather than thrown, so the window still
        // works and the gap shows.
        Log.Error($"Can't find color in palette {role}");
        return Magenta;
    }

    public readonly record struct Swatch(ColorRole Role, Rgba Color);
}
