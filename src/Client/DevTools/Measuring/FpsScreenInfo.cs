/*
 * Adds a window's type and open state to the inherited values; FpsPhaseInfo passes on frame rates
 * only while Active is set.
 */
using System.Globalization;

namespace Kesh.Client.DevTools.Measuring;

/// <summary>The frame rates while a window was open.</summary>
public sealed class FpsScreenInfo(ScreenType screenType) : FpsInfo
{
    public ScreenType ScreenType => screenType;

    public bool Active { get; set; }

    public override string ToString() => string.Create(
        CultureInfo.InvariantCulture, $"{ScreenType}, min: {MinValue:F1}, max: {MaxValue:F1}, avg: {AverageValue:F1}");
}
