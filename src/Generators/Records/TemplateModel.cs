using Microsoft.CodeAnalysis;

namespace Kesh.Generators.Records;

/// <summary>A template of the store, as declared by the attribute on its record class.</summary>
internal record struct TemplateModel(int Number, string Identifier, string Accessor, string Caption, bool IsDictionary, string Type)
{
    public readonly string Slot => "_" + Names.LowerFirst(Accessor);

    /// <summary>
    /// Returns the template of a record class. If the class has no template, the result has an empty identifier.
    /// </summary>
    public static TemplateModel Of(ITypeSymbol type)
    {
        foreach (var attribute in type.GetAttributes())
        {
            var arguments = attribute.ConstructorArguments;
            switch (attribute.AttributeClass?.Name)
            {
                case "DictionaryTemplateAttribute":
                    return new(
                        (int)arguments[0].Value!, (string)arguments[1].Value!, (string)arguments[2].Value!, (string)arguments[3].Value!,
                        IsDictionary: true, Names.Full(type));
                case "SettingsTemplateAttribute":
                    return new((int)arguments[0].Value!, (string)arguments[1].Value!, type.Name, "", IsDictionary: false, Names.Full(type));
            }
        }

        return new(0, "", "", "", IsDictionary: false, "");
    }
}
