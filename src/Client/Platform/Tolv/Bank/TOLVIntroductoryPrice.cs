using System.Globalization;
using System.Text.RegularExpressions;

namespace Kesh.Client.Platform.Tolv.Bank;

/// <summary>What a subscription costs at first.</summary>
/// <param name="Price">As the store writes it.</param>
/// <param name="PriceMicros">The same in millionths.</param>
/// <param name="PeriodUnits">How many days, weeks or months one period has.</param>
/// <param name="PeriodUnit">"D", "W" or "M".</param>
/// <param name="Cycles">How many periods it lasts.</param>
public sealed partial record TOLVIntroductoryPrice(string Price, long PriceMicros, int PeriodUnits, char PeriodUnit, int Cycles)
{
    /// <param name="period">"P2W" are two weeks. Without one that can be read there is no such price.</param>
    public static TOLVIntroductoryPrice? Read(string? price, long micros, string? period, int cycles) =>
        !string.IsNullOrEmpty(price) && Period().Match(period ?? "") is { Success: true } match
            && int.TryParse(match.Groups[1].ValueSpan, NumberStyles.None, CultureInfo.InvariantCulture, out var units)
            ? new TOLVIntroductoryPrice(price, micros, units, match.Groups[2].Value[0], cycles)
            : null;

    [GeneratedRegex("P([0-9]+)([DMW])")]
    private static partial Regex Period();
}
