using System.Numerics;

namespace Kesh.Engine.Audio;

/// <summary>Plays a clip at any speed and adds it to the output. A frame is one sample for each channel.</summary>
internal struct Playback
{
    /// <summary>Position in the clip, in frames.</summary>
    public double Cursor;

    /// <summary>Number of frames by which <see cref="Cursor"/> advances for each frame of the output.</summary>
    public double Step;

    /// <summary>
    /// Current volume for the left and the right ear. <see cref="Mix"/> changes it gradually, because a sudden change
    /// would click.
    /// </summary>
    public Vector2 Gain;

    /// <summary>
    /// Returns the position that is nearest to a cursor beyond the ends of a clip. A loop continues at its other end.
    /// </summary>
    /// <param name="count">Length of the clip, in frames.</param>
    public static double Wrap(double cursor, int count, bool isLooping) =>
        isLooping && count > 0 ? cursor - (Math.Floor(cursor / count) * count) : Math.Clamp(cursor, 0, count);

    /// <summary>Adds the next part of the clip to the output. Returns false if the clip has ended.</summary>
    public bool Mix(AudioClip clip, Span<float> output, Vector2 gain, bool isLooping)
    {
        var frames = output.Length / 2;
        var samples = clip.Samples;
        var (count, isStereo) = (clip.FrameCount, clip.Channels == 2);
        if (count == 0)
        {
            return false;
        }

        // Converts the integer samples to the range from -1 to 1.
        const float unit = 1f / 32767f;
        var change = (gain - Gain) / frames;
        var isSilent = gain == Vector2.Zero && Gain == Vector2.Zero;
        for (var i = 0; i < frames; i++)
        {
            if (Cursor >= count)
            {
                if (!isLooping)
                {
                    return false;
                }

                Cursor %= count;
            }

            if (!isSilent)
            {
                Gain += change;
                var loud = Gain * unit;
                var at = (int)Cursor;
                var next = at + 1 < count ? at + 1 : isLooping ? 0 : at;
                var way = (float)(Cursor - at);
                if (isStereo)
                {
                    output[i * 2] += float.Lerp(samples[at * 2], samples[next * 2], way) * loud.X;
                    output[(i * 2) + 1] += float.Lerp(samples[(at * 2) + 1], samples[(next * 2) + 1], way) * loud.Y;
                }
                else
                {
                    var sample = float.Lerp(samples[at], samples[next], way);
                    output[i * 2] += sample * loud.X;
                    output[(i * 2) + 1] += sample * loud.Y;
                }
            }

            Cursor += Step;
        }

        Gain = gain;
        return isLooping || Cursor < count;
    }
}
