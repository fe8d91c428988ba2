namespace Kesh.Engine.Audio;

/// <summary>What can be said about a sound without hearing it.</summary>
/// <param name="Peak">1 is the loudest there is.</param>
/// <param name="Loudness">In decibels, as ears have it.</param>
/// <param name="Brightness">The pitch in Hz around which its waves lie.</param>
public readonly record struct SoundFigures(float Peak, float Loudness, float Brightness)
{
    public static SoundFigures Of(AudioClip clip)
    {
        var samples = new float[clip.Samples.Length * 2 / clip.Channels];
        for (var i = 0; i < samples.Length; i++)
        {
            samples[i] = clip.Samples[clip.Channels == 2 ? i : i / 2] / 32767f;
        }

        var (peak, power, slope) = (0f, 1e-12, 0.0);
        for (var i = 2; i < samples.Length; i++)
        {
            var change = samples[i] - samples[i - 2];
            peak = Math.Max(peak, MathF.Abs(samples[i]));
            power += samples[i] * samples[i];
            slope += change * change;
        }

        return new SoundFigures(
            peak, Synthesis.Loudness.Measure(samples, clip.SampleRate), (float)(Math.Sqrt(slope / power) * clip.SampleRate / MathF.Tau));
    }
}
