using System.Drawing;
using System.Globalization;

namespace Kesh.Engine.Ui;

/// <summary>A screen or a part of it, with the scale at which the player's system shows everything there.</summary>
/// <param name="Area">Position and size in pixels. y points down.</param>
/// <param name="Scale">1 for an ordinary screen; 1.5 if everything is 150 % as large as there.</param>
public readonly record struct ScaledArea(Rectangle Area, float Scale = 1f)
{
    /// <summary>Maximum scale. Higher ones are mistakes in the settings, and no window would fit the screen.</summary>
    public const float LargestScale = 4f;

    private const float UsualDensity = 96f;

    /// <summary>Returns the scale of a screen.</summary>
    /// <param name="density">
    /// Number of pixels that the system counts as an inch. If it is missing or senseless, the result is 1.
    /// </param>
    public static float FindScale(string? density) =>
        float.TryParse(density, NumberStyles.Float, CultureInfo.InvariantCulture, out var number) ? FindScale(number) : 1f;

    /// <inheritdoc cref="FindScale(string?)"/>
    public static float FindScale(float density) => density > UsualDensity ? Math.Min(density / UsualDensity, LargestScale) : 1f;
}
