/*
 * Cuts text at blanks into keys with a parsed time and a raw value, which callers such as
 * `Curve.Parse` and `ClipEvent.From` interpret themselves.
 */
using System.Globalization;

namespace Kesh.Engine.Clips;

/// <summary>Reads keys that are written as <c>time:value time:value …</c>.</summary>
internal static class KeyText
{
    private static readonly char[] Blanks = [' ', '\t', '\r', '\n'];

    public static List<(float Time, string Value)> Split(string text)
    {
        var keys = new List<(float, string)>();
        var last = float.NegativeInfinity;
        foreach (var word in text.Split(Blanks, StringSplitOptions.RemoveEmptyEntries))
        {
            var colon = word.IndexOf(':');
            // Rejects a missing colon and an empty time. Later colons stay in the value, and "1:"
            // gives an empty one.
            if (colon <= 0)
            {
                throw new FormatException($"\"{word}\" should read time:value");
            }

            var time = Number(word[..colon]);
            // Equal times pass, so "0:0 1:5 1:0" climbs to 5 and jumps to 0 at time 1.
            if (time < last)
            {
                throw new FormatException($"\"{word}\" stands after a later key");
            }

            last = time;
            keys.Add((time, word[(colon + 1)..]));
        }

        return keys;
    }

    /// <summary>
    /// `TryParse` alone would accept NaN and infinity.
    /// </summary>
    public static float Number(string text) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number) && float.IsFinite(number)
            ? number
            : throw new FormatException($"\"{text}\" is no number");
}
