namespace Kesh.Engine.Audio.Synthesis;

/// <summary>
/// A chord such as "C", "F#m7" or "Bbmaj7", as its root and the distances of its tones from the root, in semitones.
/// </summary>
internal sealed record Chord(int Root, int[] Tones)
{
    private static readonly Dictionary<string, int[]> Kinds = new()
    {
        [""] = [0, 4, 7],
        ["m"] = [0, 3, 7],
        ["7"] = [0, 4, 7, 10],
        ["m7"] = [0, 3, 7, 10],
        ["maj7"] = [0, 4, 7, 11],
        ["6"] = [0, 4, 7, 9],
        ["m6"] = [0, 3, 7, 9],
        ["dim"] = [0, 3, 6],
        ["dim7"] = [0, 3, 6, 9],
        ["m7b5"] = [0, 3, 6, 10],
        ["sus4"] = [0, 5, 7],
        ["9"] = [0, 4, 10, 14],
        ["add9"] = [0, 4, 7, 14],
    };

    /// <summary>
    /// Returns the chord at a position in a bar, from 0 to 1. If the bar has several chords, each lasts equally long.
    /// </summary>
    public static Chord At(string bar, float share)
    {
        var chords = bar.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        return Read(chords[Math.Min((int)((share + 0.001f) * chords.Length), chords.Length - 1)]);
    }

    /// <summary>
    /// Converts a step of the scale, from 1 to 9, to semitones above the root. Steps 3, 5 and 7 depend on the chord, 8
    /// is an octave, and 9 is step 3 an octave higher.
    /// </summary>
    public int Step(int step) => step switch
    {
        1 => 0,
        2 => 2,
        3 => Tones[1],
        4 => 5,
        5 => Tones[2],
        6 => 9,
        7 => Tones.Length > 3 ? Tones[3] : 10,
        8 => 12,
        _ => 12 + Tones[1],
    };

    private static Chord Read(string text)
    {
        var root = "C D EF G A B".IndexOf(text[0]);
        var rest = text[1..];
        if (rest is ['#' or 'b', ..])
        {
            root += rest[0] == '#' ? 1 : -1;
            rest = rest[1..];
        }

        return root >= -1 && "CDEFGAB".Contains(text[0]) && Kinds.TryGetValue(rest, out var tones)
            ? new Chord(root, tones)
            : throw new FormatException($"\"{text}\" should be a chord such as C, F#m7 or Bbmaj7");
    }
}
