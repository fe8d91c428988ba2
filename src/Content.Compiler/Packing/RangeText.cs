using System.Globalization;
using Kesh.Content.Records;

namespace Kesh.Content.Compiler.Packing;

/// <summary>Describes the allowed range of a field for messages.</summary>
internal static class RangeText
{
    public static string Of(FieldSchema field)
    {
        var parts = new List<string>();
        if (double.IsFinite(field.Above))
        {
            parts.Add($"above {Write(field.Above)}");
        }

        if (double.IsFinite(field.Lowest))
        {
            parts.Add($"{Write(field.Lowest)} at least");
        }

        if (double.IsFinite(field.Highest))
        {
            parts.Add($"{Write(field.Highest)} at most");
        }

        return string.Join(" and ", parts);
    }

    private static string Write(double number) => number.ToString(CultureInfo.InvariantCulture);
}
