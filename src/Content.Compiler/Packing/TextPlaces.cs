using System.Globalization;
using System.Text.RegularExpressions;
using Kesh.Core.Text;

namespace Kesh.Content.Compiler.Packing;

/// <summary>Finds placeholders such as {0}, words and numbers in a text.</summary>
internal static partial class TextPlaces
{
    public static HashSet<string> Of(string text) => [.. Place().Matches(text).Select(match => match.Groups[1].Value)];

    /// <summary>
    /// Whether all braces in the text belong to placeholders. Otherwise, the game couldn't fill in the text.
    /// </summary>
    public static bool AreWhole(string text) => !Place().Replace(text, "").AsSpan().ContainsAny('{', '}');

    public static string Describe(HashSet<string> places) =>
        places.Count == 0 ? "none" : string.Join(", ", places.Order(StringComparer.Ordinal).Select(place => $"{{{place}}}"));

    /// <summary>
    /// Whether the text contains something to translate. Symbols, words in capitals such as OK and the x before a
    /// number don't count.
    /// </summary>
    public static bool HasWords(string text) => Word().IsMatch(Unsaid().Replace(text, ""));

    /// <summary>
    /// Whether the text has more than two words. Shorter ones, such as "Bank", can be the same in several languages.
    /// </summary>
    public static bool HasSentence(string text) => Word().Count(Unsaid().Replace(text, "")) > 2;

    /// <summary>
    /// Returns the numbers in a text, without thousands separators. A decimal number counts as two: 1.5 gives 1 and 5.
    /// </summary>
    public static HashSet<string> NumbersOf(string text) =>
        [.. Number().Matches(Unsaid().Replace(text, "")).Select(match => string.Concat(match.Value.Where(char.IsDigit)))];

    /// <summary>
    /// Adds separators between the thousands of all numbers, because the game writes its own numbers like this, too.
    /// </summary>
    /// <param name="language">Code of the text's language. It decides how the separator looks.</param>
    public static string GroupThousands(string text, string language) => Ungrouped().Replace(text, match =>
        long.TryParse(match.Value, NumberStyles.None, CultureInfo.InvariantCulture, out var number)
            ? number.ToString("#,0", PlayerNumbers.Of(language))
            : match.Value);

    [GeneratedRegex(@"\{([^{}:,]*)[^{}]*\}")]
    private static partial Regex Place();

    /// <summary>Matches placeholders and tags, such as the tag for an icon.</summary>
    [GeneratedRegex(@"\{[^{}]*\}|<[^<>]*>")]
    private static partial Regex Unsaid();

    [GeneratedRegex(@"\p{L}\p{Ll}+")]
    private static partial Regex Word();

    /// <summary>
    /// Matches whole numbers of four and more digits. Also matches placeholders and tags, so that the numbers inside
    /// them aren't matched.
    /// </summary>
    [GeneratedRegex(@"\{[^{}]*\}|<[^<>]*>|(?<![\w.,])[1-9]\d{3,}(?!\w)")]
    private static partial Regex Ungrouped();

    [GeneratedRegex(@"\d{1,3}([,\s]\d{3})+(?!\d)|\d+")]
    private static partial Regex Number();
}
