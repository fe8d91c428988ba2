using System.Globalization;

namespace Kesh.Content;

/// <summary>The text of a countdown in the player's language, such as "2d 5h ", "3h 07m" or "04m 09s ".</summary>
public readonly record struct TimeLeft(Storage Storage, TimeSpan Span) : ISpanFormattable
{
    private const int Longest = 64;

    public override string ToString()
    {
        Span<char> text = stackalloc char[Longest];
        return TryFormat(text, out var length, default, null) ? text[..length].ToString() : "";
    }

    string IFormattable.ToString(string? format, IFormatProvider? provider) => ToString();

    /// <summary>
    /// Formats each number separately, because an interpolated string can allocate an object for each of them.
    /// </summary>
    public bool TryFormat(Span<char> text, out int length, ReadOnlySpan<char> format, IFormatProvider? provider)
    {
        length = 0;
        return Span.Days switch
        {
            > 0 => Add(text, ref length, Span.Days, "", "localized_time_d", " ") && Add(text, ref length, Span.Hours, "", "localized_time_h", " "),
            < 0 => Add(text, ref length, Span.Hours, "", "localized_time_h", " "),
            _ when Span.Hours > 0 => Add(text, ref length, Span.Hours, "", "localized_time_h", " ")
                && Add(text, ref length, Span.Minutes, "00", "localized_time_m", ""),
            _ => Add(text, ref length, Span.Minutes, "00", "localized_time_m", " ") && Add(text, ref length, Span.Seconds, "00", "localized_time_s", " "),
        };
    }

    private bool Add(Span<char> text, ref int length, int number, string form, string unit, string gap)
    {
        var phrase = Storage.GetPhrase(unit);
        if (!number.TryFormat(text[length..], out var digits, form, CultureInfo.InvariantCulture)
            || !phrase.TryCopyTo(text[(length + digits)..]) || !gap.TryCopyTo(text[(length + digits + phrase.Length)..]))
        {
            return false;
        }

        length += digits + phrase.Length + gap.Length;
        return true;
    }
}
