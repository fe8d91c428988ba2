/*
 * Builds encoded sample templates by walking the schemas that Storage declares. Create makes one
 * record for a plain template, or many under separate keys for a dictionary. Record passes each
 * field to Fill, which decides where the value goes, and Value makes it, calling Record again for
 * nested records. The seed travels along and determines the values, so each run gives the same
 * content, and the depth ends the recursion of schemas that contain themselves.
 */
using Kesh.Content;
using Kesh.Content.Records;
using Kesh.Core.Amf3;

namespace Kesh.Benchmarks.Content;

/// <summary>
/// Creates a large amount of made-up content, with values in the fields of all records down to a certain nesting depth.
/// Where a field may have different kinds of values, the records use them in turn.
/// </summary>
internal static class SampleContent
{
    private const int RecordsPerTemplate = 60;
    private const int ItemsPerList = 2;
    private const int MaxDepth = 6;

    public static Dictionary<string, byte[]> Create()
    {
        var templates = new Dictionary<string, byte[]>();
        foreach (var type in Storage.Templates)
        {
            var root = type.IsDictionary ? Amf.NewArray() : Record(type.Schema(), 1, 0);
            for (var id = 1; type.IsDictionary && id <= RecordsPerTemplate; id++)
            {
                root[$"record{id}"] = Record(type.Schema(), id, 0);
            }

            templates[type.Identifier] = root.Encode();
        }

        return templates;
    }

    private static Amf Record(RecordSchema schema, int seed, int depth)
    {
        var record = Amf.NewArray();
        foreach (var field in schema.Fields)
        {
            Fill(record, field, seed, depth);
        }

        return record;
    }

    /// <summary>
    /// Fields of an inline record go straight into the surrounding record, at the same depth.
    /// Inline fields that are neither records nor unions are left out.
    /// </summary>
    private static void Fill(Amf record, FieldSchema field, int seed, int depth)
    {
        if (field.Inline && field.Kind == FieldKind.Record)
        {
            foreach (var inner in field.Record!().Fields)
            {
                Fill(record, inner, seed, depth);
            }
        }
        else if (field.Kind == FieldKind.Union)
        {
            var holder = field.Inline ? record : record[field.Key] = Amf.NewArray();
            // With three variants, the seeds 1, 2 and 3 choose the variants 1, 2 and 0.
            var variant = field.Variants[seed % field.Variants.Length];
            holder[field.TagKey] = variant.Tag;
            // At the greatest depth only the tag is written. Inner fields get the next seed, so a
            // union inside a union doesn't simply repeat the choice.
            foreach (var inner in depth < MaxDepth ? variant.Record().Fields : [])
            {
                Fill(holder, inner, seed + 1, depth + 1);
            }
        }
        else if (!field.Inline)
        {
            record[field.Key] = Value(field, field.Kind, seed, depth);
        }
    }

    private static Amf Value(FieldSchema field, FieldKind kind, int seed, int depth)
    {
        switch (kind)
        {
            case FieldKind.Record:
                return depth < MaxDepth ? Record(field.Record!(), seed, depth + 1) : Amf.NewArray();
            case FieldKind.List or FieldKind.IdList:
                var list = Amf.NewArray();
                // Seed 7 gives the items 7 and 8 for a list of numbers. Only records and unions
                // add to the depth, not lists.
                for (var i = 0; i < ItemsPerList && depth < MaxDepth; i++)
                {
                    list.Add(Value(field, kind == FieldKind.IdList ? FieldKind.Int : field.Element, seed + i, depth));
                }

                return list;
            case FieldKind.Map:
                var map = Amf.NewArray();
                map["1"] = seed;
                return map;
            case FieldKind.Enum:
                return field.Members[seed % field.Members.Length];
            // The condition applies to all three kinds. If it fails, the field gets the bare seed
            // as a number from the default case.
            case FieldKind.Text or FieldKind.RawText or FieldKind.CodeReference when field.CodeIsText || field.TargetCode is null:
                return $"{field.Key} {seed}";
            case FieldKind.Float:
                return seed + 0.5;
            default:
                return seed;
        }
    }
}
