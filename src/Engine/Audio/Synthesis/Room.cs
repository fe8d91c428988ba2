namespace Kesh.Engine.Audio.Synthesis;

/// <summary>
/// The echo of a kitchen made of stone and wood: many soft reflections, which are different for each ear.
/// </summary>
internal static class Room
{
    /// <summary>Time after which the echo has faded, in seconds.</summary>
    public const float Seconds = 1.1f;

    private const float Liveliness = 0.74f;
    private const float Softness = 0.35f;

    /// <summary>Number of samples whose echo is calculated at once.</summary>
    private const int PartLength = 1 << 14;

    /// <summary>
    /// Delays of the reflections, in seconds. Their ratios aren't simple, so that repeated reflections rarely coincide.
    /// </summary>
    private static readonly float[] Echoes = [0.0253f, 0.0269f, 0.0290f, 0.0307f, 0.0322f, 0.0338f];

    private static readonly float[] Spreads = [0.0126f, 0.01f, 0.0077f];

    /// <param name="heard">The sound that echoes, in a single channel.</param>
    /// <param name="output">The mix to which the echo is added. Left and right samples alternate.</param>
    /// <param name="rate">Samples per second of each channel.</param>
    public static void Add(SampleBuffer heard, SampleBuffer output, int rate) =>
        Parallel.For(0, 2, ear =>
        {
            var echoes = Array.ConvertAll(Echoes, echo => new Line((int)((echo + (ear * 0.0005f)) * rate)));
            var spreads = Array.ConvertAll(Spreads, spread => new Line((int)((spread + (ear * 0.0005f)) * rate)));

            var source = heard.Samples;
            var target = output.Samples;

            // Go through the sound part by part, because the echo of a whole piece of music would take much memory.
            var sum = new float[PartLength];
            for (var from = 0; from < source.Length; from += PartLength)
            {
                var part = source.Slice(from, Math.Min(PartLength, source.Length - from));
                var echo = sum.AsSpan(0, part.Length);
                echo.Clear();
                foreach (var line in echoes)
                {
                    line.Repeat(part, echo);
                }

                foreach (var line in spreads)
                {
                    line.Spread(echo);
                }

                for (var i = 0; i < echo.Length; i++)
                {
                    target[((from + i) * 2) + ear] += echo[i] * 0.12f;
                }
            }
        });

    /// <summary>Returns samples after a delay. It continues where the previous part of the sound has ended.</summary>
    private sealed class Line(int delay)
    {
        private readonly float[] _line = new float[delay];
        private int _at;
        private float _soft;

        public void Repeat(ReadOnlySpan<float> heard, Span<float> sum)
        {
            var (line, at, soft) = (_line, _at, _soft);
            for (var i = 0; i < heard.Length; i++)
            {
                var old = line[at];
                sum[i] += old;
                soft += (old - soft) * (1f - Softness);
                line[at] = heard[i] + (soft * Liveliness);
                at = at + 1 == line.Length ? 0 : at + 1;
            }

            (_at, _soft) = (at, soft);
        }

        public void Spread(Span<float> samples)
        {
            var (line, at) = (_line, _at);
            foreach (ref var sample in samples)
            {
                var old = line[at];
                line[at] = sample + (old * 0.5f);
                sample = old - (line[at] * 0.5f);
                at = at + 1 == line.Length ? 0 : at + 1;
            }

            _at = at;
        }
    }
}
