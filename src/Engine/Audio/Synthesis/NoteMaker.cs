using Kesh.Engine.Clips;

namespace Kesh.Engine.Audio.Synthesis;

/// <summary>Creates the samples of a single layer from its wave, pitch, filters and volume.</summary>
internal static class NoteMaker
{
    /// <summary>
    /// Number of samples after which the curves of pitch, volume and so on are evaluated again. People can't hear such
    /// short steps.
    /// </summary>
    private const int Stretch = 32;

    /// <summary>Lowest pitch in Hz. A smaller number isn't a pitch, but a factor for the sound's own pitch.</summary>
    private const float Lowest = 8f;

    /// <param name="pitch">Pitch of a note in Hz, or a factor near 1 for a sound that has its own pitch.</param>
    /// <param name="held">Time for which the note is held, in seconds.</param>
    /// <param name="rate">Samples per second.</param>
    /// <param name="seed">Seed for random numbers. The same seed always gives the same sound.</param>
    public static float[] Play(SoundLayer layer, float pitch, float held, int rate, int seed)
    {
        var random = new Random(seed);
        var seconds = SecondsOf(layer, held);
        var result = new float[(int)(seconds * rate)];
        var own = layer.Pitch ?? (pitch < Lowest ? Curve.Parse("0:440") : Curve.Parse("0:1"));
        var oscillator = Oscillator.Make(layer, own.At(0f) * pitch / rate, rate, random);
        var bender = layer.Bend > 0f ? new float[Stretch] : null;
        var benderPhase = 0f;
        var (low, high) = (new Filter(), new Filter());
        var volume = layer.Volume.At(0f);
        for (var from = 0; from < result.Length; from += Stretch)
        {
            var time = (float)from / rate;
            var block = result.AsSpan(from, Math.Min(Stretch, result.Length - from));
            var step = own.At(time) * pitch * Waver(layer.Vibrato, time) / rate;
            if (bender != null)
            {
                // Create the samples one by one, because the layer's second wave changes the pitch for each of them.
                var depth = layer.BendDepth?.At(time) ?? 1f;
                for (var i = 0; i < block.Length; i++)
                {
                    benderPhase += step * layer.Bend;
                    benderPhase -= MathF.Floor(benderPhase);
                    oscillator.Fill(block.Slice(i, 1), step * (1f + (depth * layer.Bend * MathF.Cos(benderPhase * MathF.Tau))));
                }
            }
            else
            {
                oscillator.Fill(block, step);
            }

            if (layer.Tone != null)
            {
                low.Pass(block, layer.Tone.At(time) / rate, layer.Peak, high: false);
            }

            if (layer.Thin != null)
            {
                high.Pass(block, layer.Thin.At(time) / rate, 0f, high: true);
            }

            var next = layer.Volume.At(time + ((float)Stretch / rate)) * Fading(layer, held, time + ((float)Stretch / rate));
            var change = (next - volume) / Stretch;
            foreach (ref var sample in block)
            {
                volume += change;
                sample = (layer.Drive > 0f ? MathF.Tanh(sample * (1f + layer.Drive)) / MathF.Tanh(1f + layer.Drive) : sample) * volume;
            }
        }

        // Fade in and out very briefly, because a sudden start or end would click.
        var edge = Math.Min(rate / 2000, result.Length / 2);
        for (var i = 0; i < edge; i++)
        {
            result[i] *= (float)i / edge;
            result[^(i + 1)] *= (float)i / edge;
        }

        return result;
    }

    public static float SecondsOf(SoundLayer layer, float held) => layer.Release is { } release
        ? held + release
        : layer.Volume.Length;

    private static float Fading(SoundLayer layer, float held, float time)
    {
        if (layer.Release is not { } release || time <= held)
        {
            return 1f;
        }

        var left = Math.Max(1f - ((time - held) / Math.Max(release, 1e-3f)), 0f);
        return left * left;
    }

    private static float Waver(float[] vibrato, float time) => vibrato is [var often, var wide, var after] && time > after
        ? MathF.Pow(2f, wide / 12f * Math.Min((time - after) * 3f, 1f) * MathF.Sin((time - after) * often * MathF.Tau))
        : 1f;

    /// <summary>
    /// A filter that removes high or low frequencies. The limit between them can change without causing noise.
    /// </summary>
    private struct Filter
    {
        private float _a;
        private float _b;

        public void Pass(Span<float> block, float edge, float peak, bool high)
        {
            var g = MathF.Tan(MathF.PI * Math.Clamp(edge, 1e-4f, 0.45f));
            var k = 1.42f - (1.42f * Math.Clamp(peak, 0f, 0.98f));
            var a1 = 1f / (1f + (g * (g + k)));
            foreach (ref var sample in block)
            {
                var rest = sample - _b;
                var band = a1 * (_a + (g * rest));
                var low = _b + (g * band);
                _a = (2f * band) - _a;
                _b = (2f * low) - _b;
                sample = high ? sample - (k * band) - low : low;
            }
        }
    }
}
