using System.Numerics;
using Kesh.Engine.Tweens;

namespace Kesh.Engine.Clips;

/// <summary>
/// Values over time or distance, written as keys of the form <c>time:value</c>: <c>0:0 0.3:12~out 0.6:0</c>, or
/// <c>0:0,0 0.6:0,-3</c> if each value has several numbers. The name after "~" is an <see cref="Ease"/>: it says how
/// the value changes until the next key. By default, the change starts and ends softly.
/// </summary>
public sealed class Curve
{
    private readonly float[] _times;
    private readonly float[] _values;
    private readonly Ease[] _eases;

    private Curve(int width, float[] times, float[] values, Ease[] eases)
    {
        Width = width;
        _times = times;
        _values = values;
        _eases = eases;
    }

    /// <summary>How many numbers each value has.</summary>
    public int Width { get; }

    /// <summary>Time of the last key, in the unit of the keys; 0 without keys.</summary>
    public float Length => _times.Length == 0 ? 0f : _times[^1];

    /// <param name="width">
    /// How many numbers each value has. If only one number is written, it is used for all of them.
    /// </param>
    /// <exception cref="FormatException">The text is invalid. The message says why.</exception>
    public static Curve Parse(string text, int width = 1)
    {
        var keys = KeyText.Split(text);
        var times = new float[keys.Count];
        var values = new float[keys.Count * width];
        var eases = new Ease[keys.Count];
        for (var i = 0; i < keys.Count; i++)
        {
            var (time, value) = keys[i];
            times[i] = time;
            eases[i] = Ease.InOutSine;
            var tilde = value.IndexOf('~');
            if (tilde >= 0)
            {
                var name = value[(tilde + 1)..];
                if (!Eases.TryParse(name, out eases[i]))
                {
                    throw new FormatException($"no ease is called \"{name}\"");
                }

                // The ease was probably meant for the change before the last key.
                if (i == keys.Count - 1)
                {
                    throw new FormatException($"\"~{name}\" has no effect after the last key, because it says how the value changes until the next one");
                }

                value = value[..tilde];
            }

            var numbers = value.Split(',');
            if (numbers.Length != width && numbers.Length != 1)
            {
                throw new FormatException($"\"{value}\" should be {width} numbers");
            }

            for (var j = 0; j < width; j++)
            {
                values[(i * width) + j] = KeyText.Number(numbers[numbers.Length == 1 ? 0 : j]);
            }
        }

        return new Curve(width, times, values, eases);
    }

    /// <summary>
    /// Returns the value at the given time, for a curve with one number per value. Times outside the keys use the first
    /// or last key.
    /// </summary>
    public float At(float time)
    {
        if (_times.Length == 0)
        {
            return 0f;
        }

        var way = Locate(time, out var from, out var to);
        return _values[from] + ((_values[to] - _values[from]) * way);
    }

    public Vector2 At2(float time)
    {
        if (_times.Length == 0)
        {
            return default;
        }

        var way = Locate(time, out var from, out var to);
        from *= Width;
        to *= Width;
        return new Vector2(
            _values[from] + ((_values[to] - _values[from]) * way),
            _values[from + 1] + ((_values[to + 1] - _values[from + 1]) * way));
    }

    /// <summary>
    /// Writes all numbers of the value at the given time into <paramref name="result"/>. Times outside the keys use the
    /// first or last key.
    /// </summary>
    public void At(float time, Span<float> result)
    {
        if (_times.Length == 0)
        {
            result[..Width].Clear();
            return;
        }

        var way = Locate(time, out var from, out var to);
        for (var i = 0; i < Width; i++)
        {
            var start = _values[(from * Width) + i];
            result[i] = start + ((_values[(to * Width) + i] - start) * way);
        }
    }

    private float Locate(float time, out int from, out int to)
    {
        var next = 0;
        while (next < _times.Length && _times[next] <= time)
        {
            next++;
        }

        from = Math.Max(next - 1, 0);
        to = Math.Min(next, _times.Length - 1);
        if (from == to)
        {
            return 0f;
        }

        return _eases[from].At((time - _times[from]) / (_times[to] - _times[from]));
    }
}
