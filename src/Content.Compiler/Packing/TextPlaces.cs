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

    public static bool HasWords(string text) => Place().Replace(text, "").Any(char.IsLetter);

    /// <summary>The numbers that a text says, places left out.</summary>
    public static HashSet<string> NumbersOf(string text) => [.. Number().Matches(Place().Replace(text, "")).Select(match => match.Value)];

    [GeneratedRegex(@"\{([^{}:,]*)[^{}]*\}")]
    private static partial Regex Place();

    [GeneratedRegex(@"\d+")]
    private static partial Regex Number();
}
