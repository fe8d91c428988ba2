using System.Collections.Concurrent;
using System.Globalization;

namespace Kesh.Engine.Audio.Synthesis;

/// <summary>Generates the raw wave of a layer, a few samples at a time.</summary>
internal abstract class Oscillator
{
    /// <param name="step">Pitch in oscillations per sample.</param>
    public abstract void Fill(Span<float> output, float step);

    public static Oscillator Make(SoundLayer layer, float firstStep, int rate, Random random) => layer.Wave switch
    {
        Wave.Noise => new Noise(random),
        Wave.Crackle => new Crackle(random),
        Wave.String => new PluckedString(firstStep, layer, rate, random),
        Wave.Struck => new StruckThing(layer.Modes, rate, random),
        _ => new Swing(WaveTable.Get(layer.Wave, firstStep)),
    };

    private sealed class Swing(float[] table) : Oscillator
    {
        private float _phase;

        public override void Fill(Span<float> output, float step)
        {
            foreach (ref var sample in output)
            {
                var at = _phase * WaveTable.Size;
                var index = (int)at;
                sample = float.Lerp(table[index], table[index + 1], at - index);
                _phase += step;
                _phase -= MathF.Floor(_phase);
            }
        }
    }

    private sealed class Noise(Random random) : Oscillator
    {
        private uint _state = (uint)random.Next(1, int.MaxValue);

        public override void Fill(Span<float> output, float step)
        {
            foreach (ref var sample in output)
            {
                _state ^= _state << 13;
                _state ^= _state >> 17;
                _state ^= _state << 5;
                sample = (int)_state * (1f / int.MaxValue);
            }
        }
    }

    private sealed class Crackle(Random random) : Oscillator
    {
        private float _left;

        public override void Fill(Span<float> output, float step)
        {
            foreach (ref var sample in output)
            {
                sample = random.NextSingle() < step ? (random.NextSingle() * 2f) - 1f : 0f;

                // Each crackle fades over a few samples, because a single sample would sound too thin.
                _left = (_left * 0.8f) + sample;
                sample = _left;
            }
        }
    }

    /// <summary>
    /// The sound of a plucked string: a burst of noise that repeats again and again, and becomes softer each time.
    /// </summary>
    private sealed class PluckedString : Oscillator
    {
        private readonly float[] _line;
        private readonly float _loss;
        private readonly float _dull;
        private readonly float _tuning;
        private int _at;
        private float _last;
        private float _lastIn;
        private float _lastOut;

        public PluckedString(float step, SoundLayer layer, int rate, Random random)
        {
            _dull = Math.Clamp(layer.Dull, 0f, 0.5f);
            var period = Math.Max(1f / step, 4f) - _dull;
            var length = Math.Max((int)(period - 0.3f), 2);
            var fraction = period - length;
            _tuning = (1f - fraction) / (1f + fraction);
            _loss = MathF.Pow(10f, -3f / (step * rate * Math.Max(layer.Ring, 0.01f)));
            _line = new float[length];
            var soft = 0f;
            foreach (ref var sample in _line.AsSpan())
            {
                soft += (((random.NextSingle() * 2f) - 1f) - soft) * (1f - _dull);
                sample = soft;
            }

            // Subtract a copy that is shifted by a fifth of the string's length. This removes every fifth partial, as
            // if the string were plucked at that point. It also removes any constant offset.
            var plain = (float[])_line.Clone();
            for (var i = 0; i < length; i++)
            {
                _line[i] = (plain[i] - plain[(i + length - (length / 5)) % length]) * 0.7f;
            }
        }

        public override void Fill(Span<float> output, float step)
        {
            foreach (ref var sample in output)
            {
                var current = _line[_at];
                sample = current;
                var softened = ((current * (1f - _dull)) + (_last * _dull)) * _loss;
                _last = current;
                _lastOut = (_tuning * (softened - _lastOut)) + _lastIn;
                _lastIn = softened;
                _line[_at] = _lastOut;
                _at = _at + 1 == _line.Length ? 0 : _at + 1;
            }
        }
    }

    /// <summary>Several tones that each fade at their own speed, such as those of a pot, a spoon or a lid.</summary>
    private sealed class StruckThing : Oscillator
    {
        private readonly (float Ratio, float Loss)[] _modes;
        private readonly (float Re, float Im)[] _states;

        public StruckThing(string modes, int rate, Random random)
        {
            var parsed = modes.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(ReadMode).ToArray();
            _modes = [.. parsed.Select((mode, i) => (
                mode.Ratio * (i == 0 ? 1f : 1f + ((random.NextSingle() - 0.5f) * 0.012f)),
                MathF.Pow(10f, -3f / (mode.Seconds * rate))))];
            _states = [.. parsed.Select(mode => (mode.Level * (0.85f + (0.3f * random.NextSingle())), 0f))];
        }

        public override void Fill(Span<float> output, float step)
        {
            output.Clear();
            for (var m = 0; m < _modes.Length; m++)
            {
                var (ratio, loss) = _modes[m];
                if (ratio * step >= 0.45f)
                {
                    continue;
                }

                var (sin, cos) = MathF.SinCos(ratio * step * MathF.Tau);
                (sin, cos) = (sin * loss, cos * loss);
                var (re, im) = _states[m];
                foreach (ref var sample in output)
                {
                    sample += im;
                    (re, im) = ((re * cos) - (im * sin), (re * sin) + (im * cos));
                }

                _states[m] = (re, im);
            }
        }

        private static (float Ratio, float Level, float Seconds) ReadMode(string text)
        {
            var numbers = text.Split(':');
            return numbers.Length == 3 && Read(0) is { } ratio && Read(1) is { } level && Read(2) is > 0f and { } seconds
                ? (ratio, level, seconds)
                : throw new FormatException($"\"{text}\" should read factor:loudness:seconds");

            float? Read(int i) => float.TryParse(numbers[i], NumberStyles.Float, CultureInfo.InvariantCulture, out var number) ? number : null;
        }
    }
}

/// <summary>
/// One period of each wave, as a table of samples. A table has only as many partials (sine waves) as the pitch allows,
/// because higher ones would cause noise.
/// </summary>
internal static class WaveTable
{
    public const int Size = 2048;

    private static readonly ConcurrentDictionary<(Wave, int), float[]> Known = [];

    public static float[] Get(Wave wave, float step)
    {
        // Round the number of partials down in steps of half an octave, so that a few tables are enough.
        var most = Math.Clamp(0.45f / Math.Max(step, 1e-4f), 1f, 400f);
        var partials = (int)MathF.Pow(2f, MathF.Floor(MathF.Log2(most) * 2f) / 2f);
        return Known.GetOrAdd((wave, partials), static key => Make(key.Item1, key.Item2));
    }

    private static float[] Make(Wave wave, int partials)
    {
        var table = new float[Size + 1];
        for (var n = 1; n <= partials; n++)
        {
            var level = LevelOf(wave, n);
            if (level == 0f)
            {
                continue;
            }

            for (var i = 0; i <= Size; i++)
            {
                table[i] += level * MathF.Sin(MathF.Tau * n * i / Size);
            }
        }

        return table;
    }

    private static float LevelOf(Wave wave, int n) => wave switch
    {
        Wave.Triangle => n % 2 == 0 ? 0f : (n % 4 == 1 ? 0.81f : -0.81f) / (n * n),
        Wave.Square => n % 2 == 0 ? 0f : 0.76f / n,
        Wave.Saw => 0.6f / n,
        Wave.Reed => 0.5f / MathF.Pow(n, 1.15f) * (n % 3 == 0 ? 0.6f : 1f) * (n == 1 ? 0.8f : 1f),
        Wave.Hollow => n % 2 == 0 ? 0.06f / n : 0.8f / MathF.Pow(n, 1.35f),
        _ => n == 1 ? 1f : 0f,
    };
}
