using System.Globalization;
using Kesh.Core.Amf3;
using Kesh.Core.Text;

namespace Kesh.Core.Json;

/// <content>Conversions of single values.</content>
public static partial class JsonUtils
{
    /// <summary>
    /// Converts between numbers, booleans and strings. A number is rounded if an integer is wanted: 2.5 becomes 2, and
    /// 3.5 becomes 4. Throws if the value can't be converted.
    /// </summary>
    public static T CastTo<T>(object? value) => value switch
    {
        null => throw new InvalidCastException($"Nothing can't become {typeof(T).Name}"),
        T same => same,
        _ => (T)Convert.ChangeType(value, typeof(T), CultureInfo.InvariantCulture),
    };

    /// <summary>Converts to an integer. A text that isn't a whole number becomes the smallest integer.</summary>
    public static int CastToInt(object? value) => value is string text ? text.StringToInt() : CastTo<int>(value);

    /// <summary>
    /// Converts to a long integer. A text that isn't a whole number becomes the smallest long integer.
    /// </summary>
    public static long CastToLong(object? value) => value is string text ? text.StringToLong() : CastTo<long>(value);

    public static float CastToFloat(object? value) => CastTo<float>(value);

    public static string CastToString(object? value) => Convert.ToString(value, CultureInfo.InvariantCulture) ?? "";

    /// <summary>
    /// Returns the member with this name, or the default if there is none. Names are case-sensitive. A text such as "7"
    /// is converted to that number, even if no member has it.
    /// </summary>
    public static T ParseEnum<T>(string? text, T defaultValue)
        where T : struct, Enum => Enum.TryParse<T>(text, out var value) ? value : defaultValue;

    public static T ParseEnum<T>(Amf data, string name, T defaultValue)
        where T : struct, Enum => ParseEnum(data.GetString(name), defaultValue);

    public static T ParseEnum<T>(Dictionary<string, object?> obj, string name, T defaultValue)
        where T : struct, Enum => ParseEnum(Find(name, obj) as string, defaultValue);

    /// <summary>
    /// Reads an array from a JSON object. The object's keys are the positions 1, 2, 3 and so on. Its values are strings
    /// with numbers, which <paramref name="getElement"/> converts to elements.
    /// </summary>
    public static void GetEnums<T>(
        out T[] array, T[] defaultArray, string name, Dictionary<string, object?> obj, Func<int, T> getElement)
    {
        if (JsonGet<Dictionary<string, object?>?>(name, obj, null) is not { } places)
        {
            array = defaultArray;
            return;
        }

        var numbers = places.Where(place => place.Value is string { Length: > 0 }).ToList();
        array = new T[numbers.Count];
        foreach (var (place, number) in numbers)
        {
            array[int.Parse(place, CultureInfo.InvariantCulture) - 1] =
                getElement(int.Parse((string)number!, CultureInfo.InvariantCulture));
        }
    }

    /// <summary>
    /// Converts single values to int, string or float. Each method has the .NET name of the type that it returns.
    /// </summary>
    public static class CastToSystem
    {
        public static int Int32(Amf value) => value.IntValue();

        public static int Int32(object? value) => CastToInt(value);

        public static string String(Amf value) => value.StringValue();

        public static string String(object? value) => CastToString(value);

        /// <summary>Throws if the value is a text that isn't a number.</summary>
        public static float Single(Amf value) =>
            value.IsString() ? Parse(value.StringValue()) : (float)value.DoubleValue();

        public static float Single(object? value) => value is string text ? Parse(text) : CastToFloat(value);

        private static float Parse(string text) => float.Parse(text, CultureInfo.InvariantCulture);
    }
}
