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

    /// <summary>
    /// Delays of the reflections, in seconds. Their ratios aren't simple, so that repeated reflections rarely coincide.
    /// </summary>
    private static readonly float[] Echoes = [0.0253f, 0.0269f, 0.0290f, 0.0307f, 0.0322f, 0.0338f];

    private static readonly float[] Spreads = [0.0126f, 0.01f, 0.0077f];

    /// <param name="heard">The sound that echoes, in a single channel.</param>
    /// <param name="output">The mix to which the echo is added. Left and right samples alternate.</param>
    /// <param name="rate">Samples per second of each channel.</param>
    public static void Add(float[] heard, float[] output, int rate) =>
        Parallel.For(0, 2, ear =>
        {
            var sum = new float[heard.Length];
            foreach (var echo in Echoes)
            {
                Repeat(heard, sum, (int)((echo + (ear * 0.0005f)) * rate));
            }

            foreach (var spread in Spreads)
            {
                Spread(sum, (int)((spread + (ear * 0.0005f)) * rate));
            }

            for (var i = 0; i < sum.Length; i++)
            {
                output[(i * 2) + ear] += sum[i] * 0.12f;
            }
        });

    private static void Repeat(float[] heard, float[] sum, int delay)
    {
        var line = new float[delay];
        var (at, soft) = (0, 0f);
        for (var i = 0; i < heard.Length; i++)
        {
            var old = line[at];
            sum[i] += old;
            soft += (old - soft) * (1f - Softness);
            line[at] = heard[i] + (soft * Liveliness);
            at = at + 1 == delay ? 0 : at + 1;
        }
    }

    private static void Spread(float[] samples, int delay)
    {
        var line = new float[delay];
        var at = 0;
        foreach (ref var sample in samples.AsSpan())
        {
            var old = line[at];
            line[at] = sample + (old * 0.5f);
            sample = old - (line[at] * 0.5f);
            at = at + 1 == delay ? 0 : at + 1;
        }
    }
}
