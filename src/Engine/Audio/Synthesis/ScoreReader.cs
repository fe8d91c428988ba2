namespace Kesh.Engine.Audio.Synthesis;

/// <summary>Turns the text of a score into notes.</summary>
/// <remarks>
/// Bars are separated by "|". The words of a bar share its time evenly. Words that are joined by "_" share the time of
/// one word.
/// <list type="bullet">
/// <item>"." is silence, and "-" holds the previous note.</item>
/// <item>"x" is a drum.</item>
/// <item>"c4", "f#3" and "bb2" are notes.</item>
/// <item>1 to 9 are steps of the chord, and "*" is the whole chord.</item>
/// </list>
/// "+" joins notes that are played together. "!" after a word makes it loud, and "," makes it soft. If a musician has
/// fewer bars than the section, the bars are repeated.
/// </remarks>
internal sealed class ScoreReader
{
    private readonly Score _score;
    private readonly List<Note> _notes = [];
    private readonly Random _hand = new(7);

    private ScoreReader(Score score) => _score = score;

    private float SecondsPerBeat => 60f / _score.Tempo;

    /// <returns>The notes, and the length of the piece in seconds.</returns>
    public static (List<Note> Notes, float Seconds) Read(Score score)
    {
        var reader = new ScoreReader(score);
        var order = score.Order.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        var bar = 0;
        foreach (var name in order.Length > 0 ? order : [.. score.Sections.Keys])
        {
            bar += reader.ReadSection(reader.Find(name), bar);
        }

        return (reader._notes, bar * score.Beats * reader.SecondsPerBeat);
    }

    /// <summary>Reads a note as its distance from c0, in semitones.</summary>
    public static int ReadNote(string text)
    {
        var step = text.Length == 0 ? -1 : "c d ef g a b".IndexOf(text[0]);
        if (step < 0 || text.Length < 2 || !char.IsAsciiDigit(text[^1]) || text[1..^1] is not ("" or "#" or "b"))
        {
            throw new FormatException($"\"{text}\" should be a note such as c4, f#3 or bb2");
        }

        return ((text[^1] - '0') * 12) + step + text[1..^1] switch { "#" => 1, "b" => -1, _ => 0 };
    }

    private static string[] Bars(string text) =>
        [.. text.Split('|', StringSplitOptions.TrimEntries).Where(bar => bar.Length > 0)];

    private Dictionary<string, string> Find(string name, int depth = 0)
    {
        if (!_score.Sections.TryGetValue(name, out var own))
        {
            throw new FormatException($"there is no section \"{name}\"");
        }

        if (!own.TryGetValue("like", out var model))
        {
            return own;
        }

        if (depth >= _score.Sections.Count)
        {
            throw new FormatException($"section \"{name}\" is like itself");
        }

        var all = new Dictionary<string, string>(Find(model, depth + 1));
        foreach (var (key, text) in own)
        {
            all[key] = text;
        }

        return all;
    }

    private int ReadSection(Dictionary<string, string> section, int firstBar)
    {
        var chords = Bars(section.GetValueOrDefault("chords", ""));
        var count = section.TryGetValue("bars", out var bars) ? int.Parse(bars) : chords.Length;
        var up = section.TryGetValue("up", out var raised) ? int.Parse(raised) : 0;
        if (count == 0)
        {
            count = section.Where(part => _score.Band.ContainsKey(part.Key)).Max(part => Bars(part.Value).Length);
        }

        foreach (var (name, text) in section)
        {
            if (name is "chords" or "like" or "bars" or "up")
            {
                continue;
            }

            var player = _score.Band.GetValueOrDefault(name) ?? throw new FormatException($"\"{name}\" isn't in the band");
            var played = Bars(text);
            var last = -1;
            for (var i = 0; i < count && played.Length > 0; i++)
            {
                var words = played[i % played.Length].Split(' ', StringSplitOptions.RemoveEmptyEntries);
                for (var w = 0; w < words.Length; w++)
                {
                    var halves = words[w].Split('_', StringSplitOptions.RemoveEmptyEntries);
                    for (var h = 0; h < halves.Length; h++)
                    {
                        var share = (w + ((float)h / halves.Length)) / words.Length;
                        var length = (float)_score.Beats / words.Length / halves.Length;
                        var chord = chords.Length == 0 ? null : chords[i % chords.Length];
                        ReadWord(player, halves[h], ((firstBar + i) * _score.Beats) + (share * _score.Beats), length, chord, share, up, ref last);
                    }
                }
            }
        }

        return count;
    }

    /// <param name="beat">Position in the piece, in beats.</param>
    /// <param name="beats">Length in beats.</param>
    /// <param name="bar">The chords of the bar; null if the section has none.</param>
    /// <param name="share">Position in the bar, from 0 to 1.</param>
    /// <param name="up">Number of semitones by which to raise the note.</param>
    /// <param name="last">
    /// Index of the first note that a "-" prolongs, together with all later ones; -1 if it prolongs no note.
    /// </param>
    private void ReadWord(Player player, string word, float beat, float beats, string? bar, float share, int up, ref int last)
    {
        var (start, end) = (Time(beat), Time(beat + beats));
        if (word == "-")
        {
            for (var i = last; i >= 0 && i < _notes.Count; i++)
            {
                _notes[i] = _notes[i] with { Held = end - _notes[i].At };
            }

            return;
        }

        if (word == ".")
        {
            last = -1;
            return;
        }

        var force = word[^1] switch { '!' => 1.35f, ',' => 0.6f, _ => 1f };
        last = _notes.Count;

        // Vary time and volume a little, because nobody plays as exactly as a clock.
        start = Math.Max(start + ((_hand.NextSingle() - 0.5f) * 0.012f), 0f);
        force *= 0.92f + (0.16f * _hand.NextSingle());
        foreach (var pitch in ReadPitches(word.TrimEnd('!', ','), player, bar, share))
        {
            _notes.Add(new Note(player, start, end - start, pitch < 0 ? 1f : 440f * MathF.Pow(2f, (pitch + up - 57) / 12f), force));
            start += player.Strum;
        }
    }

    private IEnumerable<int> ReadPitches(string word, Player player, string? bar, float share)
    {
        if (word == "x")
        {
            return [-1];
        }

        var around = ReadNote(player.Around);
        return word == "*" || char.IsAsciiDigit(word[0])
            ? ReadChordTones(word, Chord.At(bar ?? throw new FormatException($"\"{word}\" needs chords"), share), around)
            : word.Split('+').Select(ReadNote);
    }

    private static IEnumerable<int> ReadChordTones(string word, Chord chord, int around)
    {
        // Play each tone of a whole chord as near as possible to the musician's usual note, so that the tones move
        // little from chord to chord.
        if (word == "*")
        {
            return chord.Tones.Select(tone => Nearest(chord.Root + tone, around)).Order();
        }

        return word.Split('+').Select(step => step.Length == 1 && char.IsAsciiDigit(step[0]) && step != "0"
            ? Nearest(chord.Root, around) + chord.Step(step[0] - '0')
            : throw new FormatException($"\"{step}\" should be a step from 1 to 9"));
    }

    private static int Nearest(int tone, int around) => around - 6 + ((((tone - around + 6) % 12) + 12) % 12);

    private float Time(float beat)
    {
        var whole = MathF.Floor(beat);
        var part = beat - whole;
        part = part < 0.5f ? part * 2f * _score.Swing : _score.Swing + ((part - 0.5f) * 2f * (1f - _score.Swing));
        return (whole + part) * SecondsPerBeat;
    }
}
