using System.Globalization;
using Kesh.Content.Records;

namespace Kesh.Content.Compiler.Packing;

/// <summary>Describes the allowed range of a field for messages.</summary>
internal static class RangeText
{
    public static string Of(FieldSchema field) => Of(field.Above, field.Lowest, field.Highest);

    /// <param name="above">Limit that the number must exceed. Infinite limits aren't mentioned.</param>
    public static string Of(double above, double lowest, double highest)
    {
        var parts = new List<string>();
        if (double.IsFinite(above))
        {
            parts.Add($"above {Write(above)}");
        }

        if (double.IsFinite(lowest))
        {
            parts.Add($"{Write(lowest)} at least");
        }

        if (double.IsFinite(highest))
        {
            parts.Add($"{Write(highest)} at most");
        }

        return string.Join(" and ", parts);
    }

    private static string Write(double number) => number.ToString(CultureInfo.InvariantCulture);
}
