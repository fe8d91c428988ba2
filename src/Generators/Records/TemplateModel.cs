using Microsoft.CodeAnalysis;

namespace Kesh.Generators.Records;

/// <summary>A template of the store, as declared by the attribute on its record class.</summary>
internal readonly struct TemplateModel : IEquatable<TemplateModel>
{
    public readonly int Number;
    public readonly string Identifier;
    public readonly string Accessor;
    public readonly string Caption;
    public readonly bool IsDictionary;
    public readonly string Type;

    private TemplateModel(AttributeData attribute, INamedTypeSymbol type)
    {
        var arguments = attribute.ConstructorArguments;
        IsDictionary = attribute.AttributeClass!.Name == "DictionaryTemplateAttribute";
        Number = (int)arguments[0].Value!;
        Identifier = (string)arguments[1].Value!;
        Accessor = IsDictionary ? (string)arguments[2].Value! : type.Name;
        Caption = IsDictionary ? (string)arguments[3].Value! : "";
        Type = Names.Full(type);
    }

    public string Slot => "_" + Names.LowerFirst(Accessor);

    /// <summary>
    /// Returns the template of a record class. If the class has no template, the result has an empty identifier.
    /// </summary>
    public static TemplateModel Of(ITypeSymbol type)
    {
        foreach (var attribute in type.GetAttributes())
        {
            if (attribute.AttributeClass?.Name is "DictionaryTemplateAttribute" or "SettingsTemplateAttribute")
            {
                return new TemplateModel(attribute, (INamedTypeSymbol)type);
            }
        }

        return new TemplateModel("");
    }

    private TemplateModel(string none)
    {
        Number = 0;
        Identifier = Accessor = Caption = Type = none;
        IsDictionary = false;
    }

    public bool Equals(TemplateModel other) =>
        (Number, Identifier, Accessor, Caption, IsDictionary, Type)
        == (other.Number, other.Identifier, other.Accessor, other.Caption, other.IsDictionary, other.Type);

    public override bool Equals(object? other) => other is TemplateModel model && Equals(model);

    public override int GetHashCode() => Identifier.GetHashCode();
}
