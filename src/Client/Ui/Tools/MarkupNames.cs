using Kesh.Client.Ui.Markup;

namespace Kesh.Client.Ui.Tools;

/// <summary>The roles, events and phrases of a file, with those of all files that it uses and shows items of.</summary>
internal sealed class MarkupNames(TemplateLibrary templates)
{
    private static readonly Dictionary<string, string> EnumOfKind = new()
    {
        ["button"] = "ButtonRole", ["text"] = "TextRole", ["image"] = "ImageRole", ["object"] = "ObjectRole", ["inner"] = "InnerRefRole",
        ["container"] = "ContainerRole", ["toggle"] = "ToggleRole", ["slider"] = "SliderRole", ["input"] = "TextInputRole",
        ["dropdown"] = "DropdownRole", ["animator"] = "AnimatorRole", ["video"] = "VideoPlayerRole",
    };

    private readonly HashSet<string> _seen = [];

    /// <summary>Such as "ButtonRole.Ok".</summary>
    public HashSet<string> Roles { get; } = [];

    public HashSet<string> Events { get; } = [];

    public Dictionary<string, MarkupElement> Phrases { get; } = [];

    public List<MarkupElement> Components { get; } = [];

    public void Add(MarkupElement element, string parent = "")
    {
        if (element.Name == "use")
        {
            Add(templates.Expand(element), parent);
            return;
        }

        if (element["role"] is { } role && MarkupSchema.Find(parent, element.Name)!.Attributes.GetValueOrDefault("role") is { Length: > 0 } type)
        {
            Roles.Add($"{type}.{role}");
        }

        foreach (var word in MarkupElement.Words(element["as"] ?? ""))
        {
            var parts = word.Split(':');
            Roles.Add($"{EnumOfKind[parts[0]]}.{parts[1]}");
        }

        if (element.Name == "component" && parent != "state")
        {
            Components.Add(element);
        }

        if (element["phrase"] is { } phrase)
        {
            Phrases.TryAdd(phrase, element);
        }

        if (parent == "clip" && element is { Name: "event" })
        {
            Events.Add(element.Required("name"));
        }

        if (element["machine"] is { } machine)
        {
            Events.UnionWith(templates.Files.ReadText(element, machine).Split('"', ' ', ':', '='));
        }

        AddFile(element["item"]);
        AddFile(element.Name == "row" ? element["src"] : element["row"]);
        foreach (var child in element.Children)
        {
            Add(child, element.Name);
        }
    }

    private void AddFile(string? path)
    {
        if (path != null && _seen.Add(path) && templates.GetAlone(path) is { Name: "item" or "part" } root)
        {
            Add(root);
        }
    }
}
