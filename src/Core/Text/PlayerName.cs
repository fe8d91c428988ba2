using System.Collections.Frozen;

namespace Kesh.Core.Text;

/// <summary>
/// What a player may be called: so the input takes it, the server keeps it, and games believe it of each other. Each sign is one
/// letter as people count them, and none of them marks text up.
/// </summary>
public static class PlayerName
{
    /// <summary>More don't fit into the rows of lists.</summary>
    public const int LongestName = 20;

    /// <summary>First and last of each row of signs. The game's fonts can draw all of them, and know no other letters.</summary>
    private static readonly string[] Ranges =
    [
        " ;", "==", "?~", // Latin, without the brackets of markup
        "¡¬", "®±", "´¸", "º»", "¿ſ", "ƏƏ", "ƒƒ", "Ơơ", "Ưư", "ǰǰ", "Ǻǿ", "Șț", "ȷȷ", "əə", "ʼʼ",
        "ΆΆ", "ΈΊ", "ΌΌ", "ΎΡ", "Σώ", "ϑϒ", "ϖϖ", "ὍὍ", // Greek
        "Ѐҁ", "Ҋԓ", // Cyrillic
        "Ḁḁ", "Ḿḿ", "Ẁẅ", "ẞẞ", "Ạỹ", // Welsh, Vietnamese
        "–—", "‘„", "†•", "……", "€€", "₽₽", "№№", "™™",
    ];

    private static readonly FrozenSet<char> Signs = Ranges
        .SelectMany(static range => Enumerable.Range(range[0], range[1] - range[0] + 1)).Select(static sign => (char)sign).ToFrozenSet();

    /// <summary>Whether it may stand in a name at all.</summary>
    public static bool IsSign(char sign) => Signs.Contains(sign);

    /// <summary>For newcomers, and for those whose name has nothing that can be shown.</summary>
    public static string Nameless(long uid) => $"Player {uid}";

    /// <summary>What a name may have of the text; null without a letter, a digit or an underscore.</summary>
    public static string? Fit(string text)
    {
        var words = string.Concat(text.Where(IsSign)).Split(' ', StringSplitOptions.RemoveEmptyEntries);
        var name = string.Concat(string.Join(' ', words).Take(LongestName)).TrimEnd();
        return name.Any(static sign => char.IsLetterOrDigit(sign) || sign == '_') ? name : null;
    }
}
