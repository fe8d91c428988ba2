using System.Collections.Frozen;

namespace Kesh.Core.Text;

/// <summary>
/// The rules for player names. The input field, the server and the games of other players all apply them. Combining
/// marks, emoji and the angle brackets of the markup aren't allowed.
/// </summary>
public static class PlayerName
{
    /// <summary>Maximum length of a name, in characters.</summary>
    public const int LongestName = 20;

    /// <summary>
    /// The allowed ranges of characters, each given by its first and last character. The game's fonts have all of these
    /// characters.
    /// </summary>
    private static readonly string[] Ranges =
    [
        " ;", "==", "?~", // Latin, without the brackets of the markup
        "¡¬", "®±", "´¸", "º»", "¿ſ", "ƏƏ", "ƒƒ", "Ơơ", "Ưư", "ǰǰ", "Ǻǿ", "Șț", "ȷȷ", "əə", "ʼʼ",
        "ΆΆ", "ΈΊ", "ΌΌ", "ΎΡ", "Σώ", "ϑϒ", "ϖϖ", "ὍὍ", // Greek
        "Ѐҁ", "Ҋԓ", // Cyrillic
        "Ḁḁ", "Ḿḿ", "Ẁẅ", "ẞẞ", "Ạỹ", // more Latin, such as Welsh and Vietnamese
        "–—", "‘„", "†•", "……", "€€", "₽₽", "№№", "™™",
    ];

    private static readonly FrozenSet<char> Signs = Ranges
        .SelectMany(static range => Enumerable.Range(range[0], range[1] - range[0] + 1)).Select(static sign => (char)sign).ToFrozenSet();

    /// <summary>Whether the character is allowed in names.</summary>
    public static bool IsSign(char sign) => Signs.Contains(sign);

    /// <summary>Returns a name for a player without a valid one, such as a new player.</summary>
    public static string Nameless(long uid) => $"Player {uid}";

    /// <summary>
    /// Turns a text into a name by removing surplus spaces and all characters that aren't allowed. Shortens the name if
    /// necessary. Returns null if no letter, digit or underscore is left.
    /// </summary>
    public static string? Fit(string text)
    {
        var words = string.Concat(text.Where(IsSign)).Split(' ', StringSplitOptions.RemoveEmptyEntries);
        var name = string.Concat(string.Join(' ', words).Take(LongestName)).TrimEnd();
        return name.Any(static sign => char.IsLetterOrDigit(sign) || sign == '_') ? name : null;
    }
}
