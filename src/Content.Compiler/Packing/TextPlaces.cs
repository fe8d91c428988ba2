using System.Text.RegularExpressions;

namespace Kesh.Content.Compiler.Packing;

/// <summary>The places in a text that the game fills in, such as {0}.</summary>
internal static partial class TextPlaces
{
    public static HashSet<string> Of(string text) => [.. Place().Matches(text).Select(match => match.Groups[1].Value)];

    /// <summary>Filling in a text fails where a brace stands alone.</summary>
    public static bool AreWhole(string text) => !Place().Replace(text, "").AsSpan().ContainsAny('{', '}');

    public static string Describe(HashSet<string> places) =>
        places.Count == 0 ? "none" : string.Join(", ", places.Order(StringComparer.Ordinal).Select(place => $"{{{place}}}"));

    /// <summary>Whether there is something to translate: signs, capitals such as OK and an x before a number are the same everywhere.</summary>
    public static bool HasWords(string text) => Word().IsMatch(Unsaid().Replace(text, ""));

    /// <summary>The numbers that a text says, without what groups their digits.</summary>
    public static HashSet<string> NumbersOf(string text) =>
        [.. Number().Matches(Unsaid().Replace(text, "")).Select(match => string.Concat(match.Value.Where(char.IsDigit)))];

    [GeneratedRegex(@"\{([^{}:,]*)[^{}]*\}")]
    private static partial Regex Place();

    /// <summary>Places and marks, such as that of an icon.</summary>
    [GeneratedRegex(@"\{[^{}]*\}|<[^<>]*>")]
    private static partial Regex Unsaid();

    [GeneratedRegex(@"\p{L}\p{Ll}")]
    private static partial Regex Word();

    [GeneratedRegex(@"\d{1,3}([,\s]\d{3})+(?!\d)|\d+")]
    private static partial Regex Number();
}
