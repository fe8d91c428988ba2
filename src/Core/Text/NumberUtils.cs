using Kesh.Core.Chance;

namespace Kesh.Core.Text;

/// <summary>
/// Converts and compares numbers. Without a default, a text that can't be converted becomes the smallest value of the
/// type.
/// </summary>
public static class NumberUtils
{
    private static readonly Dictionary<int, string> Texts = [];

    public static int ToInt(this string? value) => TryParseAsInt(value, int.MinValue);

    public static int StringToInt(this string? value) => TryParseAsInt(value, int.MinValue);

    public static long StringToLong(this string? value) => long.TryParse(value, out var number) ? number : long.MinValue;

    public static float StringToFloat(this string? value) =>
        float.TryParse(value, out var number) ? number : float.MinValue;

    public static int TryParseAsInt(this string? s, int defaultValue) =>
        int.TryParse(s, out var number) ? number : defaultValue;

    public static int ToInt(this bool value) => value ? 1 : 0;

    public static bool ToBool(this int value) => value != 0;

    public static bool IsEven(this int value) => (value & 1) == 0;

    public static float Abs(this float value) => MathF.Abs(value);

    public static float DistanceTo(this float a, float b) => MathF.Max(a, b) - MathF.Min(a, b);

    public static int DistanceTo(this int a, int b) => Math.Max(a, b) - Math.Min(a, b);

    public static bool Within(this float a, float target, float distance) => distance >= a.DistanceTo(target);

    /// <summary>Whether the values differ by less than eps. By default, they must be equal.</summary>
    public static bool Approx(this float value, float target, float eps = float.Epsilon) =>
        value.DistanceTo(target) < eps;

    public static bool InRange(this int i, int min, int max) => min <= i && i <= max;

    public static bool InRange(this int i, float min, float max) => min <= i && i <= max;

    /// <summary>Whether the number is between the limits, including both. The limits can be in any order.</summary>
    public static bool InRange(this float i, float min, float max) => MathF.Min(min, max) <= i && i <= MathF.Max(min, max);

    public static bool InRange(this float i, FloatInterval interval) => i.InRange(interval.Min, interval.Max);

    /// <summary>Whether the number is between a and b, excluding both. They can be in any order.</summary>
    public static bool IsInside(this float x, float a, float b) => MathF.Min(a, b) < x && x < MathF.Max(a, b);

    /// <summary>
    /// Returns the number as text and keeps it, so that each text is created only once. Main thread only.
    /// </summary>
    public static string GetString(this int value)
    {
        if (!Texts.TryGetValue(value, out var text))
        {
            Texts[value] = text = value.ToString();
        }

        return text;
    }

    /// <summary>Returns the number with a plus sign if it is above 0.</summary>
    public static string ToDiffString(this int value) => value > 0 ? $"+{value}" : $"{value}";

    /// <summary>Returns a text such as "×3". Its markup makes the "×" larger and moves it down.</summary>
    public static string GetCardCountString(this int count, bool small = false) =>
        $"<voffset={(small ? -2 : -3)}><size=125%>×</size></voffset>{count}";
}
