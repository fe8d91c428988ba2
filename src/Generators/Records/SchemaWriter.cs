/*
 * Builds one line of C# source for a field: a "new" expression with the key, name and kind,
 * followed by an object initializer for what its attributes and type add. Write collects the
 * initializer's parts in a string, with Limit formatting the numeric bounds. Each part ends with a
 * comma and a space, so any of them can be missing; C# allows the trailing comma.
 */
using System.Globalization;
using Microsoft.CodeAnalysis;

namespace Kesh.Generators.Records;

/// <summary>Writes the entry of a field in the schema by which the content compiler checks authored data.</summary>
internal static class SchemaWriter
{
    public static string Write(FieldModel field)
    {
        var more = "";
        // Unknown is also the value for fields that are neither lists nor maps, and the content's
        // enumeration needn't have that name.
        if (field.ElementKind != FieldKind.Unknown)
        {
            more += $"Element = FieldKind.{field.ElementKind}, ";
        }

        if (field.Target is { } target)
        {
            more += $"Target = {Names.Quote(TemplateModel.Of(target).Identifier)}, ";
        }

        if (field.TargetCode is { } code)
        {
            more += $"TargetCode = {Names.Quote(Names.KeyOf(code))}, CodeIsText = {(field.CodeIsText ? "true" : "false")}, ";
        }

        if (field.Symbol.Text("Within") is { } within)
        {
            more += $"Within = {Names.Quote(within)}, ";
        }

        if (field.Type is INamedTypeSymbol { Name: "Dictionary" } map)
        {
            more += map.TypeArguments[0].SpecialType == SpecialType.System_Int32 ? "KeyIsInt = true, " : "";
        }

        more += field.Inline ? "Inline = true, " : "";
        more += field.Symbol.Has("Required") ? "Required = true, " : "";
        more += field.Symbol.Has("Localized") ? "Localized = true, " : "";
        // Share can't be combined with AtLeast or AtMost, because an initializer may not set the
        // same member twice.
        more += field.Symbol.Has("Share") ? "Lowest = 0, Highest = 1, " : "";
        more += Limit(field, "AtLeast", "Lowest") + Limit(field, "AtMost", "Highest") + Limit(field, "Above", "Above");
        if (field.Symbol.Text("DateForm") is { } form)
        {
            more += $"DateForm = {Names.Quote(form)}, ";
        }

        if (field.Symbol.Attribute("Asset") is { } asset)
        {
            // Roslyn gives an enumeration argument as its number, so the generated code casts it
            // back.
            more += $"Asset = (AssetKind){asset.ConstructorArguments[0].Value}, ";
        }

        // An enumeration with [Flags] is read as Int, so such a field gets no list of names.
        if ((field.Element ?? field.Type) is { TypeKind: TypeKind.Enum } members && field.Kind != FieldKind.Int)
        {
            more += $"Members = global::System.Enum.GetNames<{Names.Full(members)}>(), ";
        }

        // References have a Target and are skipped, although their type is a record too. The
        // lambda delays reading the other schema, so that records can contain each other.
        if ((field.Element ?? field.Type) is var type && type.IsRecord() && field.Target is null)
        {
            more += $"Record = static () => {Names.Full(type)}.Schema, ";
        }

        if (field.Kind == FieldKind.Union)
        {
            var variants = field.Variants.Select(v => $"new({Names.Quote(v.Tag)}, static () => {Names.Full(v.Type)}.Schema)");
            more += $"TagKey = {Names.Quote(field.TagKey)}, Union = {Names.Quote(field.Union)}, Variants = [{string.Join(", ", variants)}], ";
        }

        return $"new({Names.Quote(field.Key)}, {Names.Quote(field.Name)}, FieldKind.{field.Kind}) {{ {more}}},";
    }

    /// <summary>
    /// The invariant culture matters: 0.5 must not become "0,5" in the generated code. Without the
    /// attribute, or if its argument isn't a double, nothing is added.
    /// </summary>
    private static string Limit(FieldModel field, string attribute, string name) =>
        field.Symbol.Attribute(attribute)?.ConstructorArguments[0].Value is double limit
            ? $"{name} = {limit.ToString("R", CultureInfo.InvariantCulture)}, "
            : "";
}
