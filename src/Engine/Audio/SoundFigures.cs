namespace Kesh.Engine.Audio;

/// <summary>Measurements that describe a sound to people who can't listen to it.</summary>
/// <param name="Peak">Highest level; 1 is the loudest possible.</param>
/// <param name="Loudness">Perceived loudness in decibels.</param>
/// <param name="Brightness">Average frequency in Hz.</param>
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
