using System.Xml.Linq;
using Kesh.Client.Ui.Markup;

namespace Kesh.Client.Ui.Tools;

/// <summary>
/// Writes the XML schema with which editors check and complete the files of windows. The schema comes from
/// <see cref="MarkupSchema"/>, with which the game also checks the files.
/// </summary>
public static class SchemaWriter
{
    private static readonly XNamespace Xs = "http://www.w3.org/2001/XMLSchema";

    public static string Write() => new XElement(
        Xs + "schema",
        new XAttribute(XNamespace.Xmlns + "xs", Xs),
        Values("yes", ["true", "false"]),
        Values("number", []),
        Values("numbers", []),
        MarkupSchema.EnumTypes.Select(pair => Values(pair.Key, MembersOf(pair.Value))),
        MarkupSchema.Groups.Select(group => Make("attributeGroup", [("name", group.Name)], group.Attributes.Where(IsShared).Select(Attribute))),
        MarkupSchema.All.Select(Type),
        MarkupSchema.RootNames.Select(root => Make("element", ("name", root), ("type", TypeName(root))))) + "\n";

    private static string TypeName(string entry) => "E-" + entry.Replace("/*", "-any").Replace('/', '-');

    private static IReadOnlyList<string> MembersOf(Type type)
    {
        var names = Enum.GetNames(type);
        return MarkupSchema.IsNamedExactly(type) ? names : [.. names.Select(name => name.ToLowerInvariant())];
    }

    /// <summary>
    /// Creates a type that allows the given values, and also a parameter in braces, such as "{icon}". If no values are
    /// given, the type allows any text.
    /// </summary>
    private static XElement Values(string name, IReadOnlyList<string> values) => Make(
        "simpleType",
        [("name", name)],
        new XElement(
            Xs + "union",
            Restriction(values.Select(value => Make("enumeration", ("value", value)))),
            Restriction(values.Count > 0 ? [Make("pattern", ("value", @"\{.*\}"))] : [])));

    private static XElement Restriction(IEnumerable<XElement> facets) =>
        new(Xs + "simpleType", Make("restriction", [("base", "xs:string")], facets));

    private static XElement Type(MarkupSchema.Entry entry) => Make(
        "complexType",
        [("name", TypeName(entry.Name))],
        entry.Children.Count == 0 ? null : Make(
            "choice",
            [("minOccurs", "0"), ("maxOccurs", "unbounded")],
            entry.Children.Select(child =>
                Make("element", ("name", child), ("type", TypeName(MarkupSchema.Find(entry.Name, child)!.Name))))),
        GroupsOf(entry).Select(group => Make("attributeGroup", ("ref", group.Name))),
        entry.Attributes.Where(pair => !IsShared(pair) || !GroupsOf(entry).Any(g => g.Attributes.ContainsKey(pair.Key))).Select(Attribute),
        entry.IsOpen ? Make("anyAttribute", ("processContents", "lax")) : null);

    private static IEnumerable<MarkupSchema.Entry> GroupsOf(MarkupSchema.Entry entry) =>
        MarkupSchema.Groups.Where(group => group.Attributes.All(pair => entry.Attributes.ContainsKey(pair.Key)));

    /// <summary>
    /// Whether a group can define the attribute for all its elements. It can't define "role", whose type depends on the
    /// element.
    /// </summary>
    private static bool IsShared(KeyValuePair<string, string> attribute) => attribute.Key != "role";

    private static XElement Attribute(KeyValuePair<string, string> attribute) =>
        Make("attribute", ("name", attribute.Key), ("type", attribute.Value == "" ? "xs:string" : attribute.Value));

    private static XElement Make(string name, params ReadOnlySpan<(string Name, string Value)> attributes) =>
        Make(name, attributes, null);

    private static XElement Make(string name, ReadOnlySpan<(string Name, string Value)> attributes, params object?[]? content)
    {
        var element = new XElement(Xs + name);
        foreach (var (key, value) in attributes)
        {
            element.SetAttributeValue(key, value);
        }

        element.Add(content ?? []);
        return element;
    }
}
