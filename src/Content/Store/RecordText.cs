using System.Collections;
using System.Reflection;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using Kesh.Content.Records;

namespace Kesh.Content.Store;

/// <summary>Records as readable text, for logs and developers. References show the id or code they hold.</summary>
public static class RecordText
{
    private static readonly JsonSerializerOptions Readable = new()
    {
        WriteIndented = true,
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
    };

    public static string Of(object? value) => ToNode(value)?.ToJsonString(Readable) ?? "null";

    private static JsonNode? ToNode(object? value) => value switch
    {
        null => null,
        int number => number,
        float number => number,
        bool flag => flag,
        string text => text,
        IDictionary map => ToObject(map),
        IList list => new JsonArray([.. list.Cast<object?>().Select(ToNode)]),
        ContentEntity or ChoiceItem => ToObject(value),
        _ => value.ToString(),
    };

    private static JsonObject ToObject(IDictionary map)
    {
        var result = new JsonObject();
        foreach (DictionaryEntry entry in map)
        {
            result[entry.Key.ToString()!] = ToNode(entry.Value);
        }

        return result;
    }

    private static JsonObject ToObject(object record)
    {
        var result = new JsonObject();
        foreach (var field in record.GetType().GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic))
        {
            // Private fields are caches; the stored ids and codes of references are internal.
            if (!field.IsPrivate && field.FieldType != typeof(Storage))
            {
                result[field.Name.TrimStart('_')] = ToNode(field.GetValue(record));
            }
        }

        return result;
    }
}
