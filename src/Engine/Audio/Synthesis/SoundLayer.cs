using Kesh.Engine.Clips;

namespace Kesh.Engine.Audio.Synthesis;

/// <summary>
/// The raw sound of a layer. The waves from Sine to Hollow are sums of sine waves, called partials, which keeps high
/// notes clean.
/// </summary>
internal enum Wave
{
    Sine, Triangle, Square, Saw,

    /// <summary>Sounds like an accordion.</summary>
    Reed,

    /// <summary>Consists mainly of odd partials, like the sound of a clarinet.</summary>
    Hollow,

    Noise,

    /// <summary>
    /// Single crackles, for example for frying, pouring or rattling. The pitch is their number per second.
    /// </summary>
    Crackle,

    /// <summary>
    /// A plucked string. <see cref="SoundLayer.Ring"/> and <see cref="SoundLayer.Dull"/> describe it.
    /// </summary>
    String,

    /// <summary>A struck object. <see cref="SoundLayer.Modes"/> describes it.</summary>
    Struck,
}

/// <summary>
/// One source of sound and its changes over time. The layers of a sound or an instrument play together.
/// </summary>
internal sealed record SoundLayer
{
    public Wave Wave { get; init; }

    /// <summary>
    /// Pitch in Hz. For an instrument that plays notes, it is a factor by which the pitch of each note is multiplied.
    /// </summary>
    public Curve? Pitch { get; init; }

    public Curve Volume { get; init; } = Curve.Parse("0:0.5 0.2:0");

    /// <summary>
    /// Time over which the layer fades after its note ends, in seconds. If it is null, the layer ignores the length of
    /// the note and follows <see cref="Volume"/> to its end.
    /// </summary>
    public float? Release { get; init; }

    /// <summary>Frequency in Hz above which tones become quieter.</summary>
    public Curve? Tone { get; init; }

    /// <summary>Frequency in Hz below which tones become quieter.</summary>
    public Curve? Thin { get; init; }

    /// <summary>
    /// How much <see cref="Tone"/> emphasises the frequencies near its limit, from 0 to 0.98. The highest values almost
    /// whistle.
    /// </summary>
    public float Peak { get; init; }

    /// <summary>
    /// Pitch of a second wave that bends this layer's pitch up and down, as a multiple of the layer's own pitch; 0 for
    /// no second wave.
    /// </summary>
    public float Bend { get; init; }

    /// <summary>How strongly the second wave bends the pitch, over time.</summary>
    public Curve? BendDepth { get; init; }

    /// <summary>
    /// The vibrato, which makes the pitch waver, as three numbers: oscillations per second, semitones up and down, and
    /// the delay in seconds before it begins. Empty for no vibrato.
    /// </summary>
    public float[] Vibrato { get; init; } = [];

    /// <summary>
    /// Difference in pitch between two voices, one further left and one further right, in hundredths of a semitone.
    /// With 0, there is only one voice.
    /// </summary>
    public float Detune { get; init; }

    /// <summary>Amount of soft distortion: 1 sounds warm, and 10 growls.</summary>
    public float Drive { get; init; }

    /// <summary>Position between -1 (left) and 1 (right).</summary>
    public float Pan { get; init; }

    /// <summary>Start of the layer within the sound, in seconds.</summary>
    public float At { get; init; }

    /// <summary>Time after which a plucked string is silent, in seconds.</summary>
    public float Ring { get; init; } = 1f;

    /// <summary>How dull a plucked string sounds, from 0 to 0.5.</summary>
    public float Dull { get; init; } = 0.25f;

    /// <summary>
    /// The tones of a struck object, such as "1:1:0.5 2.8:0.6:0.3". Each has a factor for the pitch, a volume and a
    /// length in seconds.
    /// </summary>
    public string Modes { get; init; } = "";
}
