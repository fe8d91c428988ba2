namespace Kesh.Core.Text;

/// <summary>
/// Recognises words that were typed with the Latin keyboard layout instead of the Russian one, or the other way round.
/// </summary>
public static class KeyboardLayout
{
    private const string Latin = "qwertyuiop[]asdfghjkl;'\\zxcvbnm,./";
    private const string Russian = "йцукенгшщзхъфывапролджэёячсмитьбю/";

    // Like Latin, but with the typographic apostrophe ’ instead of '.
    private static readonly string Typographic = Latin.Replace('\'', '’');

    /// <summary>
    /// Returns the text that the same keys would have produced in the other layout. The first result assumes that the
    /// text was typed with the Latin layout, the second with the Russian one. Capital letters stay unchanged.
    /// </summary>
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
