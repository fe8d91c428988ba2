using Microsoft.CodeAnalysis;

namespace Kesh.Generators.Records;

/// <summary>
/// How a field is read. All names except Unknown must also be in the content's enumeration FieldKind.
/// </summary>
internal enum FieldKind
{
    Int,
    Float,
    Flag,
    Text,
    RawText,
    Enum,
    Seconds,
    Minutes,
    Date,
    Record,
    Union,
    Reference,
    CodeReference,
    IdList,
    List,
    Map,
    Unknown,
}

/// <summary>A field or reference of a record class, with the information from its attributes.</summary>
internal sealed class FieldModel
{
    public readonly ISymbol Symbol;
    public readonly ITypeSymbol Type;
    public readonly string Name;
    public readonly string Key;
    public readonly FieldKind Kind;

    /// <summary>The type of a list's elements or of a map's values.</summary>
    public readonly ITypeSymbol? Element;
    public readonly FieldKind ElementKind = FieldKind.Unknown;

    /// <summary>The record class that the field refers to.</summary>
    public readonly ITypeSymbol? Target;

    /// <summary>
    /// The field, such as a code, by which the reference identifies its target; null if it uses the target's id.
    /// </summary>
    public readonly ISymbol? TargetCode;

    public FieldModel(ISymbol symbol, ITypeSymbol type)
    {
        Symbol = symbol;
        Type = type;
        Name = symbol.Name;
        Key = Names.KeyOf(symbol);
        var named = type as INamedTypeSymbol;
        if (symbol is IPropertySymbol)
        {
            if (type.Name == "RefList")
            {
                Kind = FieldKind.IdList;
                Target = named!.TypeArguments[0];
            }
            else
            {
                Target = type;
                var code = symbol.Text("ByCode");
                TargetCode = code is null ? null : type.GetMembers(code).FirstOrDefault();
                Kind = code is null ? FieldKind.Reference : TargetCode is null ? FieldKind.Unknown : FieldKind.CodeReference;
            }

            return;
        }

        Target = symbol.TypeOf("IdOf") ?? symbol.TypeOf("CodeOf");
        if (symbol.TypeOf("CodeOf") is { } coded)
        {
            TargetCode = coded.GetMembers(symbol.Text("CodeOf")!).FirstOrDefault();
        }

        if (symbol.Has("Union"))
        {
            Kind = FieldKind.Union;
        }
        else if (type.Name == "List")
        {
            Kind = FieldKind.List;
            Element = named!.TypeArguments[0];
            ElementKind = Simple(Element);
        }
        else if (type.Name == "Dictionary")
        {
            Kind = FieldKind.Map;
            Element = named!.TypeArguments[1];
            ElementKind = Simple(Element);
        }
        else
        {
            Kind = Simple(type);
        }
    }

    public bool Inline => Symbol.Has("Inline");

    public bool CodeIsText => TargetCode is IFieldSymbol { Type.SpecialType: SpecialType.System_String };

    /// <summary>
    /// Name of a union, which is a field that can have one of several types. Some generated members are named after it.
    /// </summary>
    public string Union => Symbol.Text("Union") ?? Name;

    /// <summary>Key of the tag, a value in the data that selects one of the union's types.</summary>
    public string TagKey => Symbol.Text("Tag") ?? "choice";

    public IEnumerable<(string Tag, string Member, INamedTypeSymbol Type)> Variants =>
        from attribute in Symbol.GetAttributes()
        where attribute.AttributeClass?.Name == "VariantAttribute"
        let tag = (string)attribute.ConstructorArguments[0].Value!
        let member = attribute.ConstructorArguments.Length > 1 ? (string?)attribute.ConstructorArguments[1].Value : null
        select (tag, member ?? Names.UpperFirst(tag), (INamedTypeSymbol)attribute.AttributeClass!.TypeArguments[0]);

    private FieldKind Simple(ITypeSymbol type) => type switch
    {
        { SpecialType: SpecialType.System_Int32 } => FieldKind.Int,
        { SpecialType: SpecialType.System_Single } => FieldKind.Float,
        { SpecialType: SpecialType.System_Boolean } => FieldKind.Flag,
        { SpecialType: SpecialType.System_String } => Symbol.Has("Raw") || TargetCode is not null ? FieldKind.RawText : FieldKind.Text,
        { SpecialType: SpecialType.System_DateTime } => FieldKind.Date,
        { TypeKind: TypeKind.Enum } => type.Has("Flags") ? FieldKind.Int : FieldKind.Enum,
        { Name: "TimeSpan" } => Key.EndsWith("Minutes") ? FieldKind.Minutes : FieldKind.Seconds,
        _ when type.IsRecord() => FieldKind.Record,
        _ => FieldKind.Unknown,
    };
}
