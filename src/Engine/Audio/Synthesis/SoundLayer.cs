using Kesh.Engine.Clips;

namespace Kesh.Engine.Audio.Synthesis;

/// <summary>What swings. The simple waves are made of partials, so that high notes stay clean.</summary>
internal enum Wave
{
    Sine, Triangle, Square, Saw,

    /// <summary>A free reed, like an accordion's.</summary>
    Reed,

    /// <summary>Every other partial, like a clarinet's.</summary>
    Hollow,

    Noise,

    /// <summary>Single crackles, as many a second as the pitch says: frying, pouring, rattling.</summary>
    Crackle,

    /// <summary>A plucked string; "ring" says how long.</summary>
    String,

    /// <summary>Something struck; its "modes" say what.</summary>
    Struck,
}

/// <summary>One sound-giving thing with what it does over its time. A whole sound is some of them over each other.</summary>
internal sealed record SoundLayer
{
    public Wave Wave { get; init; }

    /// <summary>In Hz; a factor for an instrument that plays notes.</summary>
    public Curve? Pitch { get; init; }

    public Curve Volume { get; init; } = Curve.Parse("0:0.5 0.2:0");

    /// <summary>Plays as long as its note and fades so many seconds after; without it, a note rings to its end.</summary>
    public float? Release { get; init; }

    /// <summary>Lets pass what lies below so many Hz.</summary>
    public Curve? Tone { get; init; }

    /// <summary>Lets pass what lies above so many Hz.</summary>
    public Curve? Thin { get; init; }

    /// <summary>How much "tone" stresses what lies right at its edge: from 0 to 0.98, where it nearly sings.</summary>
    public float Peak { get; init; }

    /// <summary>Another swing bends this one: its pitch as a factor of ours.</summary>
    public float Bend { get; init; }

    /// <summary>How far it is bent.</summary>
    public Curve? BendDepth { get; init; }

    /// <summary>Times a second, in half tones, after seconds.</summary>
    public float[] Vibrato { get; init; } = [];

    /// <summary>Two instead of one, so many hundredths of a half tone apart, one for each ear.</summary>
    public float Detune { get; init; }

    /// <summary>Soft saturation; 1 is warm, 10 growls.</summary>
    public float Drive { get; init; }

    /// <summary>From -1, left, to 1.</summary>
    public float Pan { get; init; }

    /// <summary>Seconds after the sound's start.</summary>
    public float At { get; init; }

    /// <summary>Seconds until a string has fallen silent.</summary>
    public float Ring { get; init; } = 1f;

    /// <summary>From 0, a bright string, to 0.5, a dull one.</summary>
    public float Dull { get; init; } = 0.25f;

    /// <summary>Of something struck: factor of the pitch, loudness and seconds of each tone in it, as "1:1:0.5 2.8:0.6:0.3".</summary>
    public string Modes { get; init; } = "";
}
