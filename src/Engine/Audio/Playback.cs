using System.Numerics;

namespace Kesh.Engine.Audio;

/// <summary>Reads a clip at any speed and adds it to the output.</summary>
internal struct Playback
{
    /// <summary>In frames of the clip.</summary>
    public double Cursor;

    /// <summary>Frames of the clip in one frame of the output.</summary>
    public double Step;

    /// <summary>Of the left and right ear, at the end of the last stretch.</summary>
    public Vector2 Gain;

    /// <summary>False when the clip ended on the way.</summary>
    public bool Mix(AudioClip clip, Span<float> output, Vector2 gain, bool isLooping)
    {
        var frames = output.Length / 2;
        var samples = clip.Samples;
        var (count, isStereo) = (clip.FrameCount, clip.Channels == 2);
        if (count == 0)
        {
            return false;
        }

        // Samples are whole numbers.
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
