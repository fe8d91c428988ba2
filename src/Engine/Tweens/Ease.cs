namespace Kesh.Engine.Tweens;

/// <summary>How a value changes over time between its start and its end.</summary>
public enum Ease
{
    Linear,
    InQuad,
    OutQuad,
    InOutQuad,
    InQuart,
    OutQuart,
    InOutSine,
    InOutCubic,

    /// <summary>Goes a little beyond the end value and returns.</summary>
    OutBack,

    OutBounce,

    /// <summary>Keeps the start value until the very end.</summary>
    Step,
}

public static class Eases
{
    private const float Overshoot = 1.70158f;

    /// <summary>Names of the eases in the keys of a curve. Common eases also have a short name.</summary>
    private static readonly Dictionary<string, Ease> ByName = new(StringComparer.OrdinalIgnoreCase)
    {
        ["linear"] = Ease.Linear,
        ["in"] = Ease.InQuad,
        ["out"] = Ease.OutQuad,
        ["inout"] = Ease.InOutSine,
        ["back"] = Ease.OutBack,
        ["bounce"] = Ease.OutBounce,
        ["step"] = Ease.Step,
        ["in-quad"] = Ease.InQuad,
        ["out-quad"] = Ease.OutQuad,
        ["in-out-quad"] = Ease.InOutQuad,
        ["in-quart"] = Ease.InQuart,
        ["out-quart"] = Ease.OutQuart,
        ["in-out-sine"] = Ease.InOutSine,
        ["in-out-cubic"] = Ease.InOutCubic,
        ["out-back"] = Ease.OutBack,
        ["out-bounce"] = Ease.OutBounce,
    };

    public static bool TryParse(string name, out Ease ease) => ByName.TryGetValue(name, out ease);

    /// <summary>
    /// Converts the share of the time that has passed to the share of the change that is done. Both are 0 at the start
    /// and 1 at the end.
    /// </summary>
    public static float At(this Ease ease, float t)
    {
        switch (ease)
        {
            case Ease.InQuad:
                return t * t;
            case Ease.OutQuad:
                return t * (2f - t);
            case Ease.InOutQuad:
                return t < 0.5f ? 2f * t * t : 1f - (2f * (1f - t) * (1f - t));
            case Ease.InQuart:
                return t * t * t * t;
            case Ease.OutQuart:
            {
                var left = 1f - t;
                return 1f - (left * left * left * left);
            }

            case Ease.InOutSine:
                return 0.5f - (0.5f * MathF.Cos(MathF.PI * t));
            case Ease.InOutCubic:
            {
                var left = 1f - t;
                return t < 0.5f ? 4f * t * t * t : 1f - (4f * left * left * left);
            }

            case Ease.OutBack:
            {
                var left = t - 1f;
                return 1f + ((Overshoot + 1f) * left * left * left) + (Overshoot * left * left);
            }

            case Ease.OutBounce:
                return Bounce(t);
            case Ease.Step:
                return t < 1f ? 0f : 1f;
            default:
                return t;
        }
    }

    private static float Bounce(float t)
    {
        const float steepness = 7.5625f;
        const float quarter = 1f / 2.75f;
        if (t < quarter)
        {
            return steepness * t * t;
        }

        // The value has reached 1 and now bounces back three times, each time less. At the farthest point of a bounce,
        // the time is middle * quarter and the value is floor.
        var (middle, floor) = t < 2f * quarter ? (1.5f, 0.75f) : t < 2.5f * quarter ? (2.25f, 0.9375f) : (2.625f, 0.984375f);
        t -= middle * quarter;
        return (steepness * t * t) + floor;
    }
}
