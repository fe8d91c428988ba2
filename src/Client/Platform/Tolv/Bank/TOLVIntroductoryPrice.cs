using System.Globalization;
using System.Text.RegularExpressions;

namespace Kesh.Client.Platform.Tolv.Bank;

/// <summary>Price of the first periods of a subscription.</summary>
/// <param name="Price">The price as the store writes it.</param>
/// <param name="PriceMicros">The price in millionths of the currency.</param>
/// <param name="PeriodUnits">Length of a period in days, weeks or months.</param>
/// <param name="PeriodUnit">"D" for days, "W" for weeks or "M" for months.</param>
/// <param name="Cycles">Number of periods with this price.</param>
public sealed partial record TOLVIntroductoryPrice(string Price, long PriceMicros, int PeriodUnits, char PeriodUnit, int Cycles)
{
    /// <param name="period">
    /// Length of a period, such as "P2W" for two weeks. If it can't be read, the result is null.
    /// </param>
    public static TOLVIntroductoryPrice? Read(string? price, long micros, string? period, int cycles) =>
        !string.IsNullOrEmpty(price) && Period().Match(period ?? "") is { Success: true } match
            && int.TryParse(match.Groups[1].ValueSpan, NumberStyles.None, CultureInfo.InvariantCulture, out var units)
            ? new TOLVIntroductoryPrice(price, micros, units, match.Groups[2].Value[0], cycles)
            : null;

    [GeneratedRegex("P([0-9]+)([DMW])")]
    private static partial Regex Period();
}
