/*
 * Reads a value as a number, text or flag, whatever its own type is. The getters by key look the
 * child up with Child, which adds nothing, and then call the conversion methods, as the implicit
 * operators do for the value itself. Conversions don't throw on unsuitable content: they fall back
 * to 0, false or an empty text, and log an error if a text can't be parsed or a double is out of
 * range.
 */
using System.Globalization;
using Kesh.Runtime;

namespace Kesh.Core.Amf3;

/// <content>Reading as numbers, texts and flags, with conversion if the value is of another kind.</content>
public sealed partial class Amf
{
    /// <summary>
    /// A null reference counts as 0 instead of throwing, and the operators below treat it in the
    /// same way.
    /// </summary>
    public static implicit operator int(Amf? value) => value?.IntValue() ?? 0;

    public static implicit operator double(Amf? value) => value?.DoubleValue() ?? 0;

    public static implicit operator float(Amf? value) => (float)(value?.DoubleValue() ?? 0);

    public static implicit operator string(Amf? value) => value?.StringValue() ?? "";

    /// <summary>
    /// The default stands in only for a missing key. If the child exists but can't be converted,
    /// the result is 0: a child "abc" gives 0 even with a default of 5.
    /// </summary>
    public int GetInt(string key, int defaultValue = 0) => Child(key)?.IntValue() ?? defaultValue;

    public long GetLong(string key, long defaultValue = 0) => Child(key)?.LongValue() ?? defaultValue;

    public bool GetBool(string key, bool defaultValue = false) => Child(key)?.BoolValue() ?? defaultValue;

    public string GetString(string key, string defaultValue = "") => Child(key)?.StringValue() ?? defaultValue;

    public double GetDouble(string key, double defaultValue = 0) => Child(key)?.DoubleValue() ?? defaultValue;

    /// <summary>
    /// The type of the default selects the conversion: Get("a", 1) reads an int, Get("a", 1.0) a
    /// double.
    /// </summary>
    public int Get(string key, int defaultValue) => GetInt(key, defaultValue);

    public long Get(string key, long defaultValue) => GetLong(key, defaultValue);

    public bool Get(string key, bool defaultValue) => GetBool(key, defaultValue);

    public string Get(string key, string defaultValue) => GetString(key, defaultValue);

    public double Get(string key, double defaultValue) => GetDouble(key, defaultValue);

    public float Get(string key, float defaultValue) => (float)GetDouble(key, defaultValue);

    /// <summary>
    /// True means that the key exists, not that its value was a number.
    /// </summary>
    public bool TryGetInt(string key, out int result)
    {
        var child = Child(key);
        result = child?.IntValue() ?? 0;
        return child != null;
    }

    public bool TryGetString(string key, out string result)
    {
        var child = Child(key);
        result = child?.StringValue() ?? "";
        return child != null;
    }

    public int IntValue()
    {
        switch (_type)
        {
            case AmfType.True:
                return 1;
            case AmfType.Integer:
                return _integer;
            case AmfType.String:
                // Texts are cut off and clamped, unlike doubles: "2.7" gives 2 and "3000000000"
                // gives 2147483647, while the double 2.7 gives 3 and 3000000000.0 gives 0.
                return (int)Math.Clamp(ParseInteger((string)_body!), int.MinValue, int.MaxValue);
            // The bounds are those that still round into the range. -2147483648.5 rounds to the
            // even -2147483648, but 2147483647.5 would round up to 2147483648, so it is excluded.
            // NaN fails both comparisons and ends in the error case.
            case AmfType.Double when _double is >= -2147483648.5 and < 2147483647.5:
                return (int)Math.Round(_double, MidpointRounding.ToEven);
            case AmfType.Double:
                Log.Error("Value was either too large or too small for an Int32.");
                return 0;
            default:
                return 0;
        }
    }

    public long LongValue()
    {
        switch (_type)
        {
            case AmfType.String:
                return ParseInteger((string)_body!);
            // The upper bound is 2^63, one more than the largest long, and therefore exclusive.
            // Doubles of this size have no fraction, so rounding can't cross it.
            case AmfType.Double when _double is >= -9223372036854775808d and < 9223372036854775808d:
                return (long)Math.Round(_double, MidpointRounding.ToEven);
            case AmfType.Double:
                Log.Error("Value was either too large or too small for an Int64.");
                return 0;
            default:
                return IntValue();
        }
    }

    public double DoubleValue()
    {
        switch (_type)
        {
            case AmfType.True:
                return 1;
            case AmfType.Integer:
                return _integer;
            case AmfType.Double:
                return _double;
            // An empty text skips the parser and gives 0 without a log entry. After a failed
            // parse, number is 0 as well.
            case AmfType.String when (string)_body! is { Length: > 0 } text:
                if (!TryParseDouble(text, out var number))
                {
                    Log.Error("double parse error");
                }

                return number;
            default:
                return 0;
        }
    }

    /// <summary>
    /// Fifteen digits hide binary rounding noise: 0.1 + 0.2 gives "0.3". Arrays, dates, null and
    /// undefined give an empty text.
    /// </summary>
    public string StringValue() => _type switch
    {
        AmfType.False => "0",
        AmfType.True => "1",
        AmfType.Integer => _integer.ToString(CultureInfo.InvariantCulture),
        AmfType.Double => _double.ToString("G15", CultureInfo.InvariantCulture),
        AmfType.String => (string)_body!,
        _ => "",
    };

    /// <summary>
    /// Negative numbers are false, and doubles are rounded first, so 0.5 is false and 0.6 is true.
    /// </summary>
    public bool BoolValue() => IntValue() > 0;

    /// <summary>Reads a whole number. It is limited to the range of a long, and fractions are cut off.</summary>
    private static long ParseInteger(string text)
    {
        if (text.Length == 0)
        {
            return 0;
        }

        // Trying long first keeps all digits of large numbers, which a double would round. Texts
        // such as "2.7" or "1e3" fail here and take the way through the double.
        if (long.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var whole))
        {
            return whole;
        }

        if (TryParseDouble(text, out var number))
        {
            return (long)number;
        }

        Log.Error("integer parse error");
        return 0;
    }

    /// <summary>
    /// The invariant culture makes the comma a group separator and never a decimal sign: "1,234.5"
    /// gives 1234.5.
    /// </summary>
    private static bool TryParseDouble(string text, out double number) => double.TryParse(
        text, NumberStyles.Float | NumberStyles.AllowThousands, CultureInfo.InvariantCulture, out number);
}
