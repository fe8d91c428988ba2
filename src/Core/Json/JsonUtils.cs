/*
 * Looks up a name in a JSON object and converts its value with CastTo. The strict JsonGet logs a
 * missing or unconvertible value and throws an InvalidDataException made by Failed. The overload
 * with a default first uses Find to catch missing and null values, then calls the strict one.
 * JsonGetAlways has its own path, which neither logs nor throws when a conversion fails. The
 * methods for single types mostly just choose T for one of these.
 */
using Kesh.Core.Amf3;
using Kesh.Runtime;

namespace Kesh.Core.Json;

/// <summary>
/// Reads typed values from JSON objects, which are dictionaries here, and from <see cref="Amf"/> values. <c>JsonGet</c>
/// throws if a value can't be converted, or if it is missing and there is no default. <c>JsonGetAlways</c> returns the
/// default instead.
/// </summary>
public static partial class JsonUtils
{
    /// <summary>
    /// A null value counts as present here, but CastTo refuses it, so it ends in the same exception
    /// type as a missing name.
    /// </summary>
    public static T JsonGet<T>(string name, Dictionary<string, object?> obj)
    {
        if (!obj.TryGetValue(name, out var value))
        {
            Log.Error($"JsonGet ERROR, Cant get field with name:{name};");
            throw Failed(name, new KeyNotFoundException($"There is no {name}"));
        }

        try
        {
            return CastTo<T>(value);
        }
        catch (Exception error)
        {
            Log.Error(
                $"JsonGet ERROR. Cant convert field '{name}' with value:'{value}' to type: {typeof(T).Name}");
            throw Failed(name, error);
        }
    }

    public static void JsonGet<T>(out T value, string name, Dictionary<string, object?> obj) =>
        value = JsonGet<T>(name, obj);

    /// <summary>
    /// The default replaces only a missing or null value. A value of the wrong kind, such as the
    /// text "abc" for an int, still throws.
    /// </summary>
    public static T JsonGet<T>(string? name, Dictionary<string, object?> obj, T defaultValue)
    {
        if (name == null || Find(name, obj) == null)
        {
            return defaultValue;
        }

        try
        {
            return JsonGet<T>(name, obj);
        }
        catch (InvalidDataException error)
        {
            // Wraps the exception a second time to add the wanted type to the message. The first
            // one stays reachable as the inner exception.
            throw Failed($"{name} {typeof(T).Name}", error);
        }
    }

    public static T JsonGetAlways<T>(string name, Dictionary<string, object?> obj, T defaultValue)
    {
        switch (Find(name, obj))
        {
            case null:
                return defaultValue;
            case T value:
                return value;
            // Numbers, texts and booleans get here if they aren't a T already. For an int, the
            // long 7 becomes 7, while 3000000000 overflows and gives the default. Lists and
            // dictionaries aren't IConvertible and give the default without an attempt.
            case IConvertible value:
                try
                {
                    return CastTo<T>(value);
                }
                catch (Exception error) when (error is FormatException or InvalidCastException or OverflowException)
                {
                    return defaultValue;
                }

            default:
                return defaultValue;
        }
    }

    /// <summary>Returns the value only if it has exactly this type; otherwise the default.</summary>
    public static T JsonTryGet<T>(string name, Dictionary<string, object?> obj, T defaultValue) =>
        Find(name, obj) is { } value && value.GetType() == typeof(T) ? (T)value : defaultValue;

    /// <summary>
    /// Text is parsed strictly, unlike in CastToInt: "12" gives 12, but "2.5" throws, although the
    /// number 2.5 is rounded to 2.
    /// </summary>
    public static int JsonGetInt(string name, Dictionary<string, object?> obj) => JsonGet<int>(name, obj);

    public static int JsonGetInt(string name, Dictionary<string, object?> obj, int defaultValue) =>
        JsonGet(name, obj, defaultValue);

    public static long JsonGetLong(string name, Dictionary<string, object?> obj, long defaultValue) =>
        JsonGet(name, obj, defaultValue);

    public static double JsonGetDouble(string name, Dictionary<string, object?> obj) => JsonGet<double>(name, obj);

    public static double JsonGetDouble(string name, Dictionary<string, object?> obj, double defaultValue) =>
        JsonGet(name, obj, defaultValue);

    public static float JsonGetFloat(string name, Dictionary<string, object?> obj) => JsonGet<float>(name, obj);

    public static float JsonGetFloat(string name, Dictionary<string, object?> obj, float defaultValue) =>
        JsonGet(name, obj, defaultValue);

    /// <summary>
    /// Numbers other than 0 are true. Of the texts, only "true" and "false" in any case are
    /// accepted, so "1" throws.
    /// </summary>
    public static bool JsonGetBool(string name, Dictionary<string, object?> obj) => JsonGet<bool>(name, obj);

    public static bool JsonGetBool(string name, Dictionary<string, object?> obj, bool defaultValue) =>
        JsonGet(name, obj, defaultValue);

    /// <summary>
    /// The value must be a date already or a text that the invariant culture can parse. A number
    /// throws, because it can't be converted to a DateTime.
    /// </summary>
    public static DateTime JsonGetDate(string name, Dictionary<string, object?> obj, DateTime defaultValue) =>
        JsonGet(name, obj, defaultValue);

    public static int JsonGetIntAlways(string name, Dictionary<string, object?> obj, int defaultValue) =>
        JsonGetAlways(name, obj, defaultValue);

    public static double JsonGetDoubleAlways(string name, Dictionary<string, object?> obj, double defaultValue) =>
        JsonGetAlways(name, obj, defaultValue);

    public static bool JsonGetBoolAlways(string name, Dictionary<string, object?> obj, bool defaultValue) =>
        JsonGetAlways(name, obj, defaultValue);

    /// <summary>
    /// A missing name throws the indexer's KeyNotFoundException, and a null value an
    /// InvalidDataException. Neither is logged here.
    /// </summary>
    public static string JsonGetString(string name, Dictionary<string, object?> obj) =>
        obj[name] is { } value ? CastToString(value) : throw Failed(name, new InvalidCastException("It is empty"));

    public static string JsonGetString(string name, Dictionary<string, object?> obj, string defaultValue) =>
        Find(name, obj) is { } value ? CastToString(value) : defaultValue;

    /// <summary>
    /// Gives null both for a missing name and for a stored null, so callers treat the two alike.
    /// </summary>
    private static object? Find(string name, Dictionary<string, object?> obj) => obj.GetValueOrDefault(name);

    /// <summary>
    /// Only creates the exception; the caller throws it. Keep the type, because JsonGet with a
    /// default catches exactly InvalidDataException.
    /// </summary>
    private static InvalidDataException Failed(string what, Exception cause) =>
        new($"Get(Dictionary<string,object>).{what} Msg:{cause.Message}", cause);
}
