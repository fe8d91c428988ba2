using System.Collections;
using System.Reflection;
using Kesh.Content.Compiler.Source;
using Kesh.Content.Records;

namespace Kesh.Content.Compiler.Rules;

/// <summary>All records of a loaded store, including nested ones, with their places in the authored files.</summary>
internal sealed class RecordTree
{
    private readonly Dictionary<object, SourceNode> _places = new(ReferenceEqualityComparer.Instance);
    private readonly Dictionary<object, string> _names = new(ReferenceEqualityComparer.Instance);
    private readonly Dictionary<object, List<object>> _nested = new(ReferenceEqualityComparer.Instance);
    private readonly Dictionary<Type, (FieldInfo Info, FieldSchema Schema)[]> _fields = [];

    public RecordTree(Storage storage, ContentSource source)
    {
        foreach (var template in source.Templates.Where(template => template.Root != null))
        {
            if (template.Type.Find is { } find)
            {
                foreach (var (name, node, _, _) in template.Records)
                {
                    if (template.IdOf(name) is { } id && find(storage, id) is { } record)
                    {
                        _names[record] = $"{template.Identifier} \"{name}\"";
                        Add(record, node);
                    }
                }
            }
            else if (template.Type.Slot(storage) is { } settings)
            {
                _names[settings] = template.Identifier;
                Add(settings, template.Root!);
            }
        }
    }

    public IEnumerable<object> All => _places.Keys;

    /// <summary>
    /// Returns the record's place in its file. For a nested record that the author left out, it is the place of the
    /// outer record.
    /// </summary>
    public SourceNode? PlaceOf(object record) => _places.GetValueOrDefault(record);

    /// <summary>Returns the template and the name of a record, for messages. Nested records have no names.</summary>
    public string NameOf(object record) => _names[record];

    /// <summary>Returns the record and all records nested in it, at any depth.</summary>
    public IEnumerable<object> Within(object record) =>
        _nested.TryGetValue(record, out var nested) ? nested.SelectMany(Within).Prepend(record) : [record];

    private void Add(object record, SourceNode place)
    {
        _places[record] = place;
        var nested = new List<object>();
        foreach (var (info, schema) in FieldsOf(record.GetType()))
        {
            var node = schema.Inline ? place : place[schema.Key];
            switch (info.GetValue(record))
            {
                case ContentEntity or ChoiceItem when info.GetValue(record) is { } one:
                    nested.Add(one);
                    Add(one, node ?? place);
                    break;
                case IList list:
                    for (var i = 0; i < list.Count; i++)
                    {
                        nested.Add(list[i]!);
                        Add(list[i]!, node?.Items.ElementAtOrDefault(i) ?? place);
                    }

                    break;
            }
        }

        _nested[record] = nested;
    }

    /// <summary>Returns the fields that contain records.</summary>
    private (FieldInfo Info, FieldSchema Schema)[] FieldsOf(Type type)
    {
        if (!_fields.TryGetValue(type, out var fields))
        {
            var schema = (RecordSchema)type.GetProperty("Schema", BindingFlags.Public | BindingFlags.Static)!.GetValue(null)!;
            _fields[type] = fields =
            [
                .. from field in schema.Fields
                   where field.Kind is FieldKind.Record or FieldKind.Union || field is { Kind: FieldKind.List, Element: FieldKind.Record }
                   select (type.GetField(field.Name, BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic)!, field),
            ];
        }

        return fields;
    }
}
