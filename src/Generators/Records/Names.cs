using Microsoft.CodeAnalysis;

namespace Kesh.Generators.Records;

internal static class Names
{
    public static string Full(ITypeSymbol type) =>
        type.WithNullableAnnotation(NullableAnnotation.NotAnnotated).ToDisplayString(SymbolDisplayFormat.FullyQualifiedFormat);

    public static string LowerFirst(string name) => name.Substring(0, 1).ToLowerInvariant() + name.Substring(1);

    public static string UpperFirst(string name) => name.Substring(0, 1).ToUpperInvariant() + name.Substring(1);

    public static string Quote(string? text) =>
        text is null ? "null" : "\"" + text.Replace("\\", "\\\\").Replace("\"", "\\\"") + "\"";

    public static AttributeData? Attribute(this ISymbol symbol, string name) =>
        symbol.GetAttributes().FirstOrDefault(a => a.AttributeClass?.Name == name + "Attribute");

    public static bool Has(this ISymbol symbol, string name) => symbol.Attribute(name) is not null;

    /// <summary>Returns the first argument of an attribute if it is a text; otherwise null.</summary>
    public static string? Text(this ISymbol symbol, string name) =>
        symbol.Attribute(name)?.ConstructorArguments.FirstOrDefault().Value as string;

    /// <summary>
    /// Returns the type argument of a generic attribute, or null if the symbol doesn't have the attribute.
    /// </summary>
    public static ITypeSymbol? TypeOf(this ISymbol symbol, string name) =>
        symbol.Attribute(name)?.AttributeClass?.TypeArguments.FirstOrDefault();

    /// <summary>Returns the key in the data: the name with a small first letter, unless there is a [Key].</summary>
    public static string KeyOf(ISymbol member) => member.Text("Key") ?? LowerFirst(member.Name);

    public static bool IsRecord(this ITypeSymbol type) => type.BaseType?.Name is "ContentEntity" or "ChoiceItem";
}
