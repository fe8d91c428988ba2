using Microsoft.CodeAnalysis;

namespace Kesh.Generators.Records;

/// <summary>A record class and its fields, in the order of their declaration.</summary>
internal sealed class RecordModel(INamedTypeSymbol type)
{
    public INamedTypeSymbol Type { get; } = type;

    public TemplateModel Template { get; } = TemplateModel.Of(type);

    public bool ReadsId => Template.Identifier != "" || Type.Has("Identified");

    public bool ReadsTitle => Type.Has("Titled");

    public string FileName =>
        Type.ToDisplayString(SymbolDisplayFormat.CSharpErrorMessageFormat).Replace("<", "_").Replace(">", "_") + ".g.cs";

    public List<FieldModel> Fields { get; } = Declared(type).ToList();

    /// <summary>
    /// Returns the public and internal fields and the partial properties, which are references. Those marked [NotRead]
    /// are left out.
    /// </summary>
    private static IEnumerable<FieldModel> Declared(INamedTypeSymbol type)
    {
        foreach (var member in type.GetMembers())
        {
            if (member.IsStatic || member.IsImplicitlyDeclared || member.Has("NotRead"))
            {
                continue;
            }

            if (member is IFieldSymbol { DeclaredAccessibility: Accessibility.Public or Accessibility.Internal } field)
            {
                yield return new FieldModel(field, field.Type);
            }
            else if (member is IPropertySymbol { IsPartialDefinition: true } property)
            {
                yield return new FieldModel(property, property.Type);
            }
        }
    }
}
