using System.Globalization;

namespace Kesh.Client.Ui.Views;

/// <summary>
/// An amount with spaces between the thousands, such as "12 450". Don't use it for ids, levels, names or timers.
/// </summary>
public readonly record struct Amount(long Value) : ISpanFormattable
{
    /// <summary>
    /// Format with a no-break space between the thousands, so that lines don't break inside an amount.
    /// </summary>
    private static readonly NumberFormatInfo Format = new() { NumberGroupSeparator = "\u00a0" };

    public override string ToString() => Value.ToString("#,0", Format);

    string IFormattable.ToString(string? format, IFormatProvider? provider) => ToString();

    public bool TryFormat(Span<char> text, out int length, ReadOnlySpan<char> format, IFormatProvider? provider) =>
        Value.TryFormat(text, out length, "#,0", Format);
}
