namespace Kesh.Engine.Audio.Synthesis;

/// <summary>Measures and sets how loud people perceive a sound to be.</summary>
internal static class Loudness
{
    private const float WindowSeconds = 0.2f;

    /// <summary>
    /// Returns the sound's loudness in decibels. A short sound is measured at its loudest moment, a long one by its
    /// usual level.
    /// </summary>
    /// <param name="samples">Left and right samples alternate.</param>
    /// <param name="rate">Samples per second of each channel.</param>
    public static float Measure(ReadOnlySpan<float> samples, int rate)
    {
        // People hardly hear the lowest tones, and hear high ones especially well. So the samples are weighted.
        var window = (int)(WindowSeconds * rate) * 2;
        var parts = new List<double>();
        var (lastLeft, lastRight, lowLeft, lowRight) = (0f, 0f, 0f, 0f);
        var low = 1f - MathF.Exp(-MathF.Tau * 120f / rate);
        for (var from = 0; from < samples.Length; from += window)
        {
            var sum = 0.0;
            var end = Math.Min(from + window, samples.Length);
            for (var i = from; i < end; i += 2)
            {
                sum += Weigh(samples[i], ref lowLeft, ref lastLeft) + Weigh(samples[i + 1], ref lowRight, ref lastRight);
            }

            parts.Add(sum / window);
        }

        parts.Sort();
        var loud = parts.Count < 20 ? parts[^1] : parts[(int)(parts.Count * 0.7f)];
        return 10f * (float)Math.Log10(Math.Max(loud, 1e-10));

        double Weigh(float sample, ref float bottom, ref float last)
        {
            bottom += (sample - bottom) * low;
            var heard = sample - bottom;
            var edge = heard - last;
            last = heard;
            return (heard * heard) + (edge * edge * 0.6f);
        }
    }

    /// <summary>
    /// Brings the sound to a loudness in decibels, or as close to it as the peaks allow. Peaks that become too high are
    /// compressed.
    /// </summary>
    public static void Set(Span<float> samples, int rate, float decibels)
    {
        const float free = 0.6f;
        const float most = 0.93f;
        const float bendable = 1.5f;
        var peak = 1e-6f;
        foreach (var sample in samples)
        {
            peak = Math.Max(peak, MathF.Abs(sample));
        }

        var gain = Math.Min(MathF.Pow(10f, (decibels - Measure(samples, rate)) / 20f), bendable / peak);
        foreach (ref var sample in samples)
        {
            var size = MathF.Abs(sample *= gain);
            if (size > free)
            {
                sample = MathF.CopySign(free + ((most - free) * MathF.Tanh((size - free) / (most - free))), sample);
            }
        }
    }
}
