namespace Kesh.Engine.Audio.Synthesis;

/// <summary>A piece of music: its band of musicians, and what each of them plays in each section.</summary>
internal sealed record Score
{
    /// <summary>Beats per minute.</summary>
    public float Tempo { get; init; } = 120f;

    /// <summary>Beats per bar.</summary>
    public int Beats { get; init; } = 4;

    /// <summary>
    /// Share of a beat after which its second half begins: 0.5 for an even rhythm, and about 0.66 for swing.
    /// </summary>
    public float Swing { get; init; } = 0.5f;

    public Dictionary<string, Player> Band { get; init; } = [];

    /// <summary>
    /// The sections of the piece by their names. A section can have an entry "chords" and one for each musician. Both
    /// are written in bars; see <see cref="ScoreReader"/>.
    /// </summary>
    /// <remarks>
    /// A section can have three more entries. "like" copies the texts of another section. "bars" gives the section's
    /// length if it isn't that of the chords. "up" raises all notes by a number of semitones.
    /// </remarks>
    public Dictionary<string, Dictionary<string, string>> Sections { get; init; } = [];

    /// <summary>
    /// Names of the sections in the order in which they are played. If empty, each section is played once.
    /// </summary>
    public string Order { get; init; } = "";
}

internal sealed record Player
{
    /// <summary>Name of the musician's instrument in the file of instruments.</summary>
    public string Instrument { get; init; } = "";

    public float Volume { get; init; } = 1f;

    public float Pan { get; init; }

    /// <summary>Strength of the musician's echo. With 0, there is no echo.</summary>
    public float Room { get; init; } = 0.2f;

    /// <summary>
    /// The note around which the musician plays chords. Each tone of a whole chord is as near to it as possible. For
    /// single steps of a chord, the chord's root is as near to it as possible.
    /// </summary>
    public string Around { get; init; } = "c4";

    /// <summary>Time between the notes of a chord, in seconds.</summary>
    public float Strum { get; init; }
}

/// <param name="At">Start in seconds.</param>
/// <param name="Held">Time for which the note is held, in seconds.</param>
/// <param name="Pitch">Pitch in Hz; 1 for a drum.</param>
/// <param name="Force">Factor for the volume; 1 is usual.</param>
internal readonly record struct Note(Player Player, float At, float Held, float Pitch, float Force);
