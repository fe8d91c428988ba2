namespace Kesh.Core.Text;

/// <summary>Cuts texts at markers.</summary>
public static class CutUtils
{
    /// <summary>
    /// Returns the text between two markers: from the first <paramref name="after"/> to the next
    /// <paramref name="before"/>, or to the last one if <paramref name="maxDistance"/> is true. Returns null if a
    /// marker is missing or if there is nothing between them.
    /// </summary>
    public static string? SubstringBetween(this string text, string after, string before, bool maxDistance = false)
    {
        var start = text.IndexOf(after, StringComparison.Ordinal);
        if (start < 0)
        {
            return null;
        }

        start += after.Length;
        var end = maxDistance
            ? text.LastIndexOf(before, StringComparison.Ordinal)
            : text.IndexOf(before, start, StringComparison.Ordinal);
        return end > start ? text[start..end] : null;
    }

    /// <summary>
    /// Returns the text before the first marker, or before the last one if <paramref name="maxDistance"/> is true.
    /// Returns null if there is no marker.
    /// </summary>
    public static string? SubstringBefore(this string text, string before, bool maxDistance = false)
    {
        var at = Find(text, before, maxDistance);
        return at < 0 ? null : text[..at];
    }

    /// <summary>
    /// Returns the text after the first marker, or after the last one if <paramref name="maxDistance"/> is true.
    /// Returns null if there is no marker.
    /// </summary>
    public static string? SubstringAfter(this string text, string after, bool maxDistance = false)
    {
        var at = Find(text, after, maxDistance);
        return at < 0 ? null : text[(at + after.Length)..];
    }

    public static string Remove(this string s, string text)
    {
        var at = s.IndexOf(text, StringComparison.Ordinal);
        return at < 0 ? s : s.Remove(at, text.Length);
    }

    public static string RemoveFirst(this string inputText, string removeString) =>
        inputText.StartsWith(removeString, StringComparison.Ordinal) ? inputText[removeString.Length..] : inputText;

    /// <summary>Removes one ending: the first in the list that the text has.</summary>
    public static string RemoveEnds(this string inputText, params ReadOnlySpan<string> removeStrings)
    {
        foreach (var end in removeStrings)
        {
            if (inputText.EndsWith(end, StringComparison.Ordinal))
            {
                return inputText[..^end.Length];
            }
        }

        return inputText;
    }

    /// <summary>
    /// Returns the text before the first occurrence of the character. A positive offset keeps that many more
    /// characters, and a negative one removes more. Returns the whole text if the character is missing or if the cut
    /// would be beyond the end.
    /// </summary>
    public static string RemoveAfter(this string s, char c, int offset = 0)
    {
        var at = s.IndexOf(c);
        var end = Math.Max(0, at + offset);
        return at >= 0 && end < s.Length ? s[..end] : s;
    }

    /// <summary>
    /// Returns the text from the first occurrence of the character to the end. A positive offset removes that many more
    /// characters, and a negative one keeps more. Returns the whole text if the character is missing.
    /// </summary>
    public static string RemoveUntil(this string s, char c, int offset = 0)
    {
        var at = s.IndexOf(c);
        return at < 0 ? s : s[Math.Min(at + offset, s.Length)..];
    }

    public static string TrimStart(this string target, string? trimString)
    {
        while (!string.IsNullOrEmpty(trimString) && target.StartsWith(trimString, StringComparison.Ordinal))
        {
            target = target[trimString.Length..];
        }

        return target;
    }

    public static string TrimEnd(this string target, string? trimString)
    {
        while (!string.IsNullOrEmpty(trimString) && target.EndsWith(trimString, StringComparison.Ordinal))
        {
            target = target[..^trimString.Length];
        }

        return target;
    }

    public static string ChangeExtension(this string path, string? extension) => Path.ChangeExtension(path, extension);

    public static string RemoveFirstLines(this string text, int linesCount) =>
        string.Join(Environment.NewLine, text.Split(["\r\n", "\r", "\n"], StringSplitOptions.None).Skip(linesCount));

    private static int Find(string text, string marker, bool last) =>
        last ? text.LastIndexOf(marker, StringComparison.Ordinal) : text.IndexOf(marker, StringComparison.Ordinal);
}
