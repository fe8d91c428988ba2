/*
 * Turns the parsed records of a template into Amf values for one language and compares them with
 * their schemas on the way. Pack walks the template, Record finds out through Gather which keys an
 * object may have, and Value sends each member on to Record, List, Map or the ValuePacker.
 * Records, lists and maps nest, so these methods call each other until single values are left. A
 * mistake goes to the shared Problems and packing continues, so a returned array alone doesn't
 * show whether the input was right.
 */
using Kesh.Content.Compiler.Source;
using Kesh.Content.Records;
using Kesh.Core.Amf3;

namespace Kesh.Content.Compiler.Packing;

/// <summary>
/// Converts authored records into the data that the game loads, for one language. On the way, it checks them against
/// the declarations of the record classes.
/// </summary>
public sealed class RecordPacker(ContentSource source, Problems problems, string language, AssetList assets)
{
    /// <summary>
    /// Its field initializers search the "languages" template, so the source must be able to supply
    /// that template when a RecordPacker is constructed.
    /// </summary>
    private readonly ValuePacker _values = new(source, problems, language, assets);

    public Amf Pack(TemplateSource template)
    {
        var result = Amf.NewArray();
        // A template without a root gives an empty array, and no problem is reported here.
        if (template.Root is null)
        {
            return result;
        }

        // The root of such a template is itself the one record, so the result has the record's
        // keys at the top and no record names.
        if (!template.Type.IsDictionary)
        {
            return Record(template.Root, template.Schema);
        }

        foreach (var (name, record, _, _) in template.Records)
        {
            result[name] = Record(record, template.Schema);
        }

        return result;
    }

    private Amf Record(SourceNode node, RecordSchema schema)
    {
        // Some records consist only of a list.
        if (schema.Fields is [{ Inline: true, Kind: FieldKind.List } list])
        {
            return List(node, list);
        }

        var result = Amf.NewArray();
        if (node.Kind != SourceKind.Object)
        {
            problems.Add(node, $"{schema.Name} is an object with keys, not {node.Describe()}");
            return result;
        }

        var fields = new Dictionary<string, FieldSchema>();
        // Must run before the loop, because it fills the dictionary that decides which members are
        // known and how each is packed.
        var areAllKnown = Gather(node, schema, fields);
        foreach (var member in node.Members)
        {
            if (fields.TryGetValue(member.Key, out var field))
            {
                result[member.Key] = Value(member.Value, field);
            }
            else if (areAllKnown)
            {
                // Skipped after a missing or unknown union tag. Otherwise a single misspelled tag
                // would also report each key of the intended variant as unknown.
                problems.Add(member, $"{schema.Name} has no key \"{member.Key}\"{Problems.Suggest(member.Key, fields.Keys)}");
            }
        }

        // Looks at the authored node and not at the result, so a key that is present with a wrong
        // value is reported only for that value.
        foreach (var field in fields.Values.Where(field => IsNeeded(field) && node[field.Key] is null))
        {
            problems.Add(node, $"{schema.Name} needs \"{field.Key}\": without it the game plays wrongly");
        }

        return result;
    }

    /// <summary>
    /// Whether the data must contain the field. A missing number is read as 0, so it must be there if 0 isn't allowed.
    /// </summary>
    private static bool IsNeeded(FieldSchema field) =>
        field.Required || (field.Kind is FieldKind.Int or FieldKind.Float or FieldKind.Seconds or FieldKind.Minutes && !field.Allows(0));

    /// <summary>Collects the keys that an object may have: its own and those of inline records and unions.</summary>
    /// <returns>
    /// False if the tag of a union is missing or unknown. Some of the allowed keys are then unknown, too.
    /// </returns>
    private bool Gather(SourceNode node, RecordSchema schema, Dictionary<string, FieldSchema> fields)
    {
        var areAllKnown = true;
        foreach (var field in schema.Fields)
        {
            if (!field.Inline)
            {
                // If two gathered records share a key, the one gathered last decides how the value
                // is packed.
                fields[field.Key] = field;
            }
            else if (field.Kind == FieldKind.Record)
            {
                // The operator &= evaluates its right side even if the flag is already false, so
                // the keys of later inline fields are still collected.
                areAllKnown &= Gather(node, field.Record!(), fields);
            }
            else if (field.Kind == FieldKind.Union)
            {
                areAllKnown &= GatherUnion(node, field, fields);
            }
        }

        return areAllKnown;
    }

    private bool GatherUnion(SourceNode node, FieldSchema union, Dictionary<string, FieldSchema> fields)
    {
        // The tag is a key of the authored object, too. Registering it packs it with the other
        // members and keeps it from being reported as unknown, even if the checks below fail.
        fields[union.TagKey] = new FieldSchema(union.TagKey, union.TagKey, FieldKind.RawText);
        var tags = union.Variants.Select(variant => variant.Tag).ToList();
        // A tag that is absent and one that isn't a text both end here, so the problem is placed
        // at the object.
        if (node[union.TagKey] is not { Kind: SourceKind.Text } tag)
        {
            problems.Add(node, $"\"{union.TagKey}\" must say which kind this is: {string.Join(", ", tags)}");
            return false;
        }

        if (Array.Find(union.Variants, variant => variant.Tag == tag.Text) is { } kind)
        {
            // The variant's fields are read from the same node, since they stand next to the tag.
            // They can contain inline records and unions again.
            return Gather(node, kind.Record(), fields);
        }

        problems.Add(tag, $"There is no kind \"{tag.Text}\"{Problems.SuggestAmong(tag.Text, tags)}");
        return false;
    }

    private Amf Value(SourceNode node, FieldSchema field)
    {
        switch (field.Kind)
        {
            case FieldKind.Record:
                return Record(node, field.Record!());
            case FieldKind.Union:
                // A schema whose only field is the union, made inline, lets Record and GatherUnion
                // choose the variant by the tag inside this node.
                return Record(node, new RecordSchema(field.Name, [field with { Inline = true }]));
            case FieldKind.List or FieldKind.IdList:
                return List(node, field);
            case FieldKind.Map:
                return Map(node, field);
            default:
                if (field.Within is not { } inner)
                {
                    return _values.Pack(node, field, field.Kind);
                }

                // With Within "id", the author writes { "id": 5 }, and the field describes the 5.
                // Within must be cleared, or the 5 would be expected to be an object again.
                return Record(node, new RecordSchema(field.Name, [field with { Key = inner, Within = null }]));
        }
    }

    /// <summary>
    /// Serves list fields and, through Record, records that consist only of a list. In the second
    /// case the node is the whole record.
    /// </summary>
    private Amf List(SourceNode node, FieldSchema field)
    {
        var result = Amf.NewArray();
        if (node.Kind != SourceKind.List)
        {
            problems.Add(node, $"\"{field.Key}\" is a list: write [ … ], not {node.Describe()}");
            return result;
        }

        if (field.Required && node.Items.Count == 0)
        {
            problems.Add(node, $"\"{field.Key}\" must not be empty");
        }

        // Buffs and talents can be listed twice on purpose.
        if (field is { Target: not null and not ("cardBuff" or "cardTalents"), TargetCode: null })
        {
            // Repeated items are only reported. The loop below still packs each of them.
            foreach (var again in SourceNode.FindRepeated(node.Items))
            {
                problems.Add(again, $"{again.Describe()} stands in \"{field.Key}\" twice");
            }
        }

        foreach (var item in node.Items)
        {
            // Each item is packed with the list's own field, so a range or target declared for the
            // list applies to every single item. IdList comes first, so its Element isn't
            // consulted.
            result.Add(field switch
            {
                { Kind: FieldKind.IdList } => _values.Pack(item, field, FieldKind.Reference),
                { Element: FieldKind.Record } => Record(item, field.Record!()),
                _ => _values.Pack(item, field, field.Element),
            });
        }

        return result;
    }

    private Amf Map(SourceNode node, FieldSchema field)
    {
        var result = Amf.NewArray();
        if (node.Kind != SourceKind.Object)
        {
            problems.Add(node, $"\"{field.Key}\" is a map: write {{ key: value }}, not {node.Describe()}");
            return result;
        }

        foreach (var member in node.Members)
        {
            // Target describes the keys, so it is cleared for the values. Otherwise Pack would
            // look up the 3 in { "horn": 3 } as a reference as well.
            result[_values.Key(member, field)] = _values.Pack(member.Value, field with { Target = null }, field.Element);
        }

        return result;
    }
}
