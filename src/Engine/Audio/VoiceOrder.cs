using System.Numerics;

namespace Kesh.Engine.Audio;

/// <summary>
/// What the game wants to hear of a <see cref="Voice"/>. The mix receives it as a whole after each frame.
/// </summary>
internal struct VoiceOrder
{
    /// <summary>Number of times that the voice was started. When it changes, the clip plays from its start.</summary>
    public int Start;

    public AudioClip? Clip;

    /// <summary>Time between the start and the beginning of the clip, in frames of the output.</summary>
    public long Delay;

    /// <summary>Volume for the left and the right ear.</summary>
    public Vector2 Gain;

    public float Pitch;

    public bool IsLooping;

    public bool IsPaused;

    /// <summary>
    /// Distance by which the game has moved the position since the start, in frames of the clip. A new position itself
    /// would be out of date when it reaches the mix.
    /// </summary>
    public double Moved;

    /// <summary>Sample rate of the output.</summary>
    public int SampleRate;
}

/// <summary>What the mix reports about a <see cref="Voice"/>.</summary>
internal struct VoiceReport
{
    /// <summary>The <see cref="VoiceOrder.Start"/> that this is about.</summary>
    public int Start;

    /// <summary>Position in the clip, in frames.</summary>
    public double Cursor;

    /// <summary>The part of <see cref="VoiceOrder.Moved"/> that <see cref="Cursor"/> contains.</summary>
    public double Moved;

    public bool HasEnded;
}
