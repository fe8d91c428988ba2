namespace Kesh.Content;

/// <summary>A time as countdowns write it, in the player's language: "2d 5h ", "3h 07m" or "04m 09s ".</summary>
public readonly record struct TimeLeft(Storage Storage, TimeSpan Span) : ISpanFormattable
{
    private const int Longest = 64;

    public override string ToString()
    {
        Span<char> text = stackalloc char[Longest];
        return TryFormat(text, out var length, default, null) ? text[..length].ToString() : "";
    }

    string IFormattable.ToString(string? format, IFormatProvider? provider) => ToString();

    public bool TryFormat(Span<char> text, out int length, ReadOnlySpan<char> format, IFormatProvider? provider)
    {
        var (days, hours, minutes) = (Span.Days, Span.Hours, Span.Minutes);
        var (d, h, m) = (Phrase("localized_time_d"), Phrase("localized_time_h"), Phrase("localized_time_m"));
        return days > 0 ? text.TryWrite(null, $"{days}{d} {hours}{h} ", out length)
            : days < 0 ? text.TryWrite(null, $"{hours}{h} ", out length)
            : hours > 0 ? text.TryWrite(null, $"{hours}{h} {minutes:00}{m}", out length)
            : text.TryWrite(null, $"{minutes:00}{m} {Span.Seconds:00}{Phrase("localized_time_s")} ", out length);
    }

    private string Phrase(string code) => Storage.GetPhrase(code);
}
