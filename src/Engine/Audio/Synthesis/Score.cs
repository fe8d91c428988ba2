namespace Kesh.Engine.Audio.Synthesis;

/// <summary>A piece of music: who plays, and what they play in each section.</summary>
internal sealed record Score
{
    /// <summary>Beats a minute.</summary>
    public float Tempo { get; init; } = 120f;

    /// <summary>In a bar.</summary>
    public int Beats { get; init; } = 4;

    /// <summary>Where the second half of a beat begins: 0.5 is straight, 0.66 swings.</summary>
    public float Swing { get; init; } = 0.5f;

    public Dictionary<string, Player> Band { get; init; } = [];

    /// <summary>
    /// For "chords" and each player a text of bars: see <see cref="ScoreReader"/>. "like" takes over what another section
    /// says, "bars" is the length if it isn't that of the chords, "up" raises all by half tones.
    /// </summary>
    public Dictionary<string, Dictionary<string, string>> Sections { get; init; } = [];

    /// <summary>Names of sections; all of them once if it is empty.</summary>
    public string Order { get; init; } = "";
}

internal sealed record Player
{
    /// <summary>From the file of instruments.</summary>
    public string Instrument { get; init; } = "";

    public float Volume { get; init; } = 1f;

    public float Pan { get; init; }

    /// <summary>How much of the room is heard.</summary>
    public float Room { get; init; } = 0.2f;

    /// <summary>Chords and their steps are played around this note.</summary>
    public string Around { get; init; } = "c4";

    /// <summary>Seconds between the notes of a chord.</summary>
    public float Strum { get; init; }
}

/// <param name="Player">Who plays it.</param>
/// <param name="At">In seconds.</param>
/// <param name="Held">In seconds.</param>
/// <param name="Pitch">In Hz; 1 for a drum.</param>
/// <param name="Force">1 is usual.</param>
internal readonly record struct Note(Player Player, float At, float Held, float Pitch, float Force);
