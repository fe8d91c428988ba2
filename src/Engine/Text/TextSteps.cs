using System.Globalization;
using System.Text;

namespace Kesh.Engine.Text;

/// <summary>
/// Finds the places in a text at which a caret can stop: between letters, and at the beginnings of words. An emoji
/// counts as one letter, even if it has several characters.
/// </summary>
/// <remarks>A run of punctuation marks or emoji is a word of its own.</remarks>
public static class TextSteps
{
    private enum Kind
    {
        Space,
        Word,
        Sign,
    }

    /// <summary>Returns the beginning of the letter before an index.</summary>
    public static int LetterBefore(string text, int index)
    {
        var (start, next) = (0, 0);
        while (next < index)
        {
            (start, next) = (next, LetterAfter(text, next));
        }

        return start;
    }

    /// <summary>
    /// Returns the beginning of the letter that contains an index. At the end of the text, returns the index itself.
    /// </summary>
    public static int LetterAt(string text, int index) => index < text.Length ? LetterBefore(text, index + 1) : index;

    /// <summary>Returns the end of the letter that begins at an index.</summary>
    public static int LetterAfter(string text, int index) => index + StringInfo.GetNextTextElementLength(text, index);

    /// <summary>Returns the beginning of the word before an index. Spaces in between are skipped.</summary>
    public static int WordBefore(string text, int index)
    {
        while (index > 0 && KindBefore(text, index) == Kind.Space)
        {
            index = LetterBefore(text, index);
        }

        return StartOfWord(text, index);
    }

    /// <summary>Returns the beginning of the next word after an index, or the end of the text.</summary>
    public static int WordAfter(string text, int index)
    {
        index = EndOfWord(text, index);
        return index < text.Length && KindAt(text, index) == Kind.Space ? EndOfWord(text, index) : index;
    }

    /// <summary>
    /// Returns the beginning and the end of the word with the letter at an index. Spaces in a row count as a word, too.
    /// </summary>
    public static (int Start, int End) WordAt(string text, int index)
    {
        index = Math.Min(index, LetterBefore(text, text.Length));
        var end = EndOfWord(text, index);
        return (StartOfWord(text, end), end);
    }

    private static int StartOfWord(string text, int end)
    {
        var start = end;
        while (start > 0 && KindBefore(text, start) == KindBefore(text, end))
        {
            start = LetterBefore(text, start);
        }

        return start;
    }

    private static int EndOfWord(string text, int start)
    {
        var end = start;
        while (end < text.Length && KindAt(text, end) == KindAt(text, start))
        {
            end = LetterAfter(text, end);
        }

        return end;
    }

    private static Kind KindBefore(string text, int index) => KindAt(text, LetterBefore(text, index));

    private static Kind KindAt(string text, int index)
    {
        Rune.DecodeFromUtf16(text.AsSpan(index), out var rune, out _);
        return Rune.IsWhiteSpace(rune) ? Kind.Space
            : Rune.IsLetterOrDigit(rune) || rune.Value == '_' || IsApostrophe(text, index) ? Kind.Word
            : Kind.Sign;
    }

    /// <summary>Whether the character is an apostrophe inside a word, as in "O'Neill".</summary>
    private static bool IsApostrophe(string text, int index) =>
        text[index] is '\'' or '’' && index > 0 && index + 1 < text.Length && char.IsLetter(text[index - 1]) && char.IsLetter(text[index + 1]);
}
