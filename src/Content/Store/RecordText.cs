/*
 * Turns a value into indented, JSON-like text by recursion. Write picks a form by the value's type
 * and sends the parts of maps, lists and records to Lines, which joins them on one line or on
 * several. The parts of a record come from Entries, which walks the schema of the record's type
 * and reads the fields by reflection. The indent is the column of the surrounding block and grows
 * by two per level.
 */
using System.Collections;
using System.Globalization;
using System.Reflection;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace Kesh.Content.Store;

/// <summary>
/// Writes records as text for logs and developers, with the keys and tags of their files. Empty values are left out,
/// and parts that are short enough are written on one line.
/// </summary>
public static class RecordText
{
    private const int LineWidth = 120;
    private const BindingFlags Members = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;

    private static readonly JsonSerializerOptions Readable = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    public static string Of(object? value) => Write(value, 0);

    /// <summary>
    /// The order matters: a dictionary is enumerable too, so it must be matched before the lists.
    /// Strings are excluded there, so that they reach the last case and are quoted.
    /// </summary>
    private static string Write(object? value, int indent) => value switch
    {
        null => "null",
        bool flag => flag ? "true" : "false",
        int or float => string.Create(CultureInfo.InvariantCulture, $"{value}"),
        IDictionary map => Lines('{', '}', indent, map.Keys.Cast<object>().Select(key => Entry($"{key}", map[key], indent))),
        IEnumerable list and not string => Lines('[', ']', indent, list.Cast<object?>().Select(item => Write(item, indent + 2))),
        ContentEntity or ChoiceItem => Lines('{', '}', indent, Entries(value, indent)),
        _ => JsonSerializer.Serialize($"{value}", Readable),
    };

    private static string Entry(string key, object? value, int indent) => $"\"{key}\": {Write(value, indent + 2)}";

    private static IEnumerable<string> Entries(object record, int indent)
    {
        // Schema is a static property of each record type, hence no instance is passed.
        var schema = (RecordSchema)record.GetType().GetProperty(nameof(Cards.Schema))!.GetValue(null)!;
        foreach (var field in schema.Fields)
        {
            // The field with the underscore is preferred. The plain name is tried if that field
            // doesn't exist or holds null.
            var value = Get(record, "_" + field.Name) ?? Get(record, field.Name);
            if (field.Kind == FieldKind.Union)
            {
                if (Get(record, field.Union + "Choice") is string { Length: > 0 } tag)
                {
                    var parts = value is null ? [] : Entries(value, field.Inline ? indent : indent + 2);
                    var union = parts.Prepend($"\"{field.TagKey}\": \"{tag}\"");
                    // An inline union puts its tag and fields among the entries of the surrounding
                    // record. Otherwise they get a block under the union's own key.
                    foreach (var entry in field.Inline ? union : [$"\"{field.Key}\": {Lines('{', '}', indent + 2, union)}"])
                    {
                        yield return entry;
                    }
                }
            }
            else if (field is { Inline: true, Kind: FieldKind.Record })
            {
                foreach (var entry in Entries(value!, indent))
                {
                    yield return entry;
                }
            }
            else if (value is not (null or "" or ICollection { Count: 0 }) && Entry(field.Key, value, indent) is var text && !text.EndsWith("{}"))
            {
                // Nested records with nothing to show were dropped by the "{}" test. Zero and
                // false still get here.
                yield return text;
            }
        }
    }

    private static object? Get(object record, string field) => record.GetType().GetField(field, Members)?.GetValue(record);

    private static string Lines(char open, char close, int indent, IEnumerable<string> parts)
    {
        // The parts are lazy, so the list keeps each pass below from writing the whole subtree
        // again.
        var all = parts.ToList();
        if (all.Count == 0)
        {
            return $"{open}{close}";
        }

        // Two characters per part allow for the separator. At indent 2, three parts of 30
        // characters make 98 and stay on one line, but four make 130 and are split. The outermost
        // value is always split unless it is empty.
        if (indent > 0 && all.Sum(part => part.Length + 2) + indent < LineWidth && !all.Exists(part => part.Contains('\n')))
        {
            var joined = string.Join(", ", all);
            return open == '{' ? $"{{ {joined} }}" : $"[{joined}]";
        }

        var margin = new string(' ', indent + 2);
        return $"{open}\n{margin}{string.Join($",\n{margin}", all)}\n{margin[2..]}{close}";
    }
}
