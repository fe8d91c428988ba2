namespace Kesh.Core.Text;

/// <summary>Finds words that were typed with the wrong one of the Latin and Russian keyboard layouts.</summary>
public static class KeyboardLayout
{
    private const string Latin = "qwertyuiop[]asdfghjkl;'\\zxcvbnm,./";
    private const string Russian = "йцукенгшщзхъфывапролджэёячсмитьбю/";

    // Where a Russian text means an apostrophe, it is the typographic one.
    private static readonly string Typographic = Latin.Replace('\'', '’');

    /// <summary>The text as the same keys give it in the other layout: typed Latin, and typed Russian.</summary>
    public static (string FromLatin, string FromCyrillic) GetKeyboardMistakes(string toCheck) =>
        (Translate(toCheck, Latin, Russian), Translate(toCheck, Russian, Typographic));

    public static bool ContainsKeys(
        this string? source, string toCheck, StringComparison comp = StringComparison.InvariantCultureIgnoreCase)
    {
        var (fromLatin, fromCyrillic) = GetKeyboardMistakes(toCheck);
        return source.ContainsIgnoreCase(fromLatin, comp) || source.ContainsIgnoreCase(fromCyrillic, comp);
    }

    private static string Translate(string text, string from, string to) =>
        string.Concat(text.Select(c => from.IndexOf(c) is >= 0 and var key ? to[key] : c));
}
