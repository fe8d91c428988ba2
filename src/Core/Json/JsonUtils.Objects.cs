using System.Collections;
using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;
using Kesh.Core.Amf3;

namespace Kesh.Core.Json;

/// <content>Reading, creating and writing nested objects and lists.</content>
public static partial class JsonUtils
{
    private static readonly JsonSerializerOptions Plain = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };
    private static readonly JsonDocumentOptions Deep = new() { MaxDepth = Amf.MaxDepth };

    /// <summary>
    /// Returns the object under the name, or null if the value is null. Throws if the name is missing or the value
    /// isn't an object.
    /// </summary>
    public static Dictionary<string, object?>? JsonGetHashtable(string name, Dictionary<string, object?> obj)
    {
        if (!obj.TryGetValue(name, out var value))
        {
            throw Failed(name, new KeyNotFoundException($"There is no {name}"));
        }

        return value == null ? null : AsObj((value as CMixArray)?.Dynamic ?? value);
    }

    public static Dictionary<string, object?>? JsonGetHashtableNT(string name, Dictionary<string, object?> obj) =>
        Find(name, obj) as Dictionary<string, object?>;

    public static Dictionary<string, object?> JsonGetDict(string name, Dictionary<string, object?> obj) =>
        JsonGetDict(Find(name, obj));

    public static Dictionary<string, object?> JsonGetDict(object? value) => CastToDictonary(value) ?? [];

    public static Dictionary<string, object?>? CastToDictonary(object? value) =>
        (value as CMixArray)?.Dynamic ?? value as Dictionary<string, object?>;

    public static object? GetByPath(Dictionary<string, object?> obj, params ReadOnlySpan<string> keys)
    {
        object? value = obj;
        foreach (var key in keys)
        {
            value = AsObj(value)[key];
        }

        return value;
    }

    public static T? Get<T>(object? value, int index) => (T?)((IList)value!)[index];

    public static T? Get<T>(object? value, string field) => (T?)Find(field, AsObj(value));

    public static Dictionary<string, object?> AsObj(object? value) => (Dictionary<string, object?>)value!;

    public static List<object?>? AsArr(object? value) => (List<object?>?)value;

    public static Dictionary<string, object?> Make() => [];

    public static Dictionary<string, object?> Make(Dictionary<string, object?>? obj, string field)
    {
        var made = Make();
        obj?[field] = made;
        return made;
    }

    public static List<object?> MakeArr() => [];

    public static List<object?> MakeArr(Dictionary<string, object?>? obj, string field)
    {
        var made = MakeArr();
        obj?[field] = made;
        return made;
    }

    /// <summary>Stores the value as text.</summary>
    public static void Set(Dictionary<string, object?> obj, string field, object? value) =>
        obj[field] = CastToString(value);

    public static Dictionary<string, object?> ToDictionary<TKey, TValue>(IReadOnlyDictionary<TKey, TValue>? dictionary) =>
        dictionary?.ToDictionary(entry => CastToString(entry.Key), entry => (object?)entry.Value) ?? [];

    public static string Serialize(Dictionary<string, object?> obj) => JsonSerializer.Serialize(obj, Plain);

    /// <summary>
    /// Reads JSON as dictionaries, lists, strings, booleans, longs and doubles. Returns null if the text isn't JSON. If
    /// the text is only valid without its outer square brackets, they are ignored.
    /// </summary>
    public static object? Deserialize(string text)
    {
        var value = Read(text);
        return value == null && text.Length > 1 && text[0] == '[' && text[^1] == ']' ? Read(text[1..^1]) : value;
    }

    public static Dictionary<string, object?>? DeserializeAlwaysDict(string text) =>
        Deserialize(text) as Dictionary<string, object?>;

    /// <summary>
    /// Appends a list of alternating keys and values to a log text, in a form similar to JSON. Texts aren't escaped,
    /// and pairs without a value are left out.
    /// </summary>
    public static void ParamsPairsTo(bool leadingComma, StringBuilder builder, IList pairs)
    {
        for (var i = 0; i + 1 < pairs.Count; i += 2)
        {
            if (pairs[i + 1] is not { } value)
            {
                continue;
            }

            builder.Append(leadingComma || i > 0 ? "," : "").Append('"').Append(CastToString(pairs[i]));
            switch (value)
            {
                case IList inner:
                    builder.Append("\": {");
                    ParamsPairsTo(false, builder, inner);
                    builder.Append('}');
                    break;
                case int or long or float or double:
                    builder.Append("\" : ").Append(CastToString(value));
                    break;
                default:
                    builder.Append("\" : \"").Append(CastToString(value)).Append('"');
                    break;
            }
        }
    }

    private static object? Read(string text)
    {
        try
        {
            using var document = JsonDocument.Parse(text, Deep);
            return ToPlain(document.RootElement);
        }
        catch (Exception error) when (error is JsonException or InvalidOperationException or ArgumentException)
        {
            // Half of a surrogate pair in the text causes an InvalidOperationException or an ArgumentException.
            return null;
        }
    }

    private static object? ToPlain(JsonElement element)
    {
        switch (element.ValueKind)
        {
            case JsonValueKind.Object:
                var obj = Make();
                foreach (var member in element.EnumerateObject())
                {
                    obj[member.Name] = ToPlain(member.Value);
                }

                return obj;
            case JsonValueKind.Array:
                return element.EnumerateArray().Select(ToPlain).ToList();
            case JsonValueKind.String:
                return element.GetString();
            case JsonValueKind.Number:
                return element.TryGetInt64(out var whole) ? (object)whole : element.GetDouble();
            case JsonValueKind.True or JsonValueKind.False:
                return element.GetBoolean();
            default:
                return null;
        }
    }
}
