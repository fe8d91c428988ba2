using System.Globalization;
using Kesh.Client.Foundation.Assets;
using Kesh.Core.Text;

namespace Kesh.Client.Ui.Views;

/// <summary>
/// An amount with separators between the thousands, such as "12,450" or "12 450", depending on the player's language.
/// Don't use it for ids, levels, names or timers.
/// </summary>
public readonly record struct Amount(long Value) : ISpanFormattable
{
    /// <summary>Describes how much of a goal has been reached, such as "12,450/200,000".</summary>
    public static string OfGoal(long value, long goal) => $"{new Amount(value)}/{new Amount(goal)}";

    private static NumberFormatInfo Format => PlayerNumbers.Of(BuiltinStorage.GetLanguageCode());

    public override string ToString() => Value.ToString("#,0", Format);

    string IFormattable.ToString(string? format, IFormatProvider? provider) => ToString();

    public bool TryFormat(Span<char> text, out int length, ReadOnlySpan<char> format, IFormatProvider? provider) =>
        Value.TryFormat(text, out length, "#,0", Format);
}
