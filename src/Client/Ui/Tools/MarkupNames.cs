using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;

namespace Kesh.Client.Ui.Tools;

/// <summary>
/// Collects the roles, events and phrases of a file in assets/screens. Files that it uses are included, and so are the
/// items and rows in its containers and lists.
/// </summary>
internal sealed class MarkupNames
{
    private static readonly Dictionary<string, string> EnumOfKind = new()
    {
        ["button"] = "ButtonRole", ["text"] = "TextRole", ["image"] = "ImageRole", ["object"] = "ObjectRole", ["inner"] = "InnerRefRole",
        ["container"] = "ContainerRole", ["toggle"] = "ToggleRole", ["slider"] = "SliderRole", ["input"] = "TextInputRole",
        ["dropdown"] = "DropdownRole", ["animator"] = "AnimatorRole", ["video"] = "VideoPlayerRole",
    };

    private readonly TemplateLibrary _templates;
    private readonly HashSet<string> _files = [];

    public MarkupNames(TemplateLibrary templates, MarkupElement root)
    {
        _templates = templates;
        Root = new View(root, null);
        AddParts(root, Root);
    }

    /// <summary>
    /// The file's outermost view. Inner views have roles of their own, and can export elements to the view around them.
    /// </summary>
    public View Root { get; }

    /// <summary>The roles of all views, such as "ButtonRole.Ok".</summary>
    public HashSet<string> Roles { get; } = [];

    public HashSet<string> Events { get; } = [];

    public Dictionary<string, MarkupElement> Phrases { get; } = [];

    /// <summary>
    /// Texts that are the same in every language, because they have no phrase and the code can't change them.
    /// </summary>
    public List<MarkupElement> PlainTexts { get; } = [];

    /// <summary>
    /// Texts that stay empty, because the file that uses their part gives them neither a text nor a phrase nor a role.
    /// </summary>
    public List<MarkupElement> EmptyTexts { get; } = [];

    public List<(MarkupElement Element, View View)> Components { get; } = [];

    private void Add(MarkupElement element, string parent, View view)
    {
        if (element["when"] is "")
        {
            return;
        }

        if (element.Name == "use")
        {
            element = _templates.Expand(element);
        }

        if (element["role"] is { } role && MarkupSchema.Find(parent, element.Name)!.Attributes.GetValueOrDefault("role") is { Length: > 0 } type)
        {
            AddRole(element, view, $"{type}.{role}");
            if (type == nameof(TextRole) && !string.IsNullOrEmpty(element["phrase"]))
            {
                AddRole(element, view, $"PhraseOf.{role}");
            }
        }

        foreach (var word in MarkupElement.Words(element["as"] ?? ""))
        {
            var parts = word.Split(':');
            AddRole(element, view, $"{EnumOfKind[parts[0]]}.{parts[1]}");
        }

        if (element.Name == "component" && parent != "state")
        {
            Components.Add((element, view));
        }

        if (element["phrase"] is { } phrase)
        {
            Phrases.TryAdd(phrase, element);
        }
        else if (element.Name == "text" && parent != "state" && element["role"] == null && element["id"] == null)
        {
            if (string.IsNullOrEmpty(element["text"]))
            {
                // Leave out the file's own texts, because its code may find them without a role, as dropdowns do.
                if (element.File != view.Element.File)
                {
                    EmptyTexts.Add(element);
                }
            }
            else if (element["text"]!.Any(char.IsLetter))
            {
                PlainTexts.Add(element);
            }
        }

        if (parent == "clip" && element is { Name: "event" })
        {
            Events.Add(element.Required("name"));
        }

        if (element.Name is "view" or "switch" && parent != "state")
        {
            view = new View(element, view);
        }

        AddParts(element, view);
    }

    private void AddParts(MarkupElement element, View view)
    {
        if (element["machine"] is { } machine)
        {
            Events.UnionWith(_templates.Files.ReadText(element, machine).Split('"', ' ', ':', '='));
        }

        AddFile(element["item"]);
        AddFile(element.Name == "row" ? element["src"] : element["row"]);
        foreach (var child in element.Children)
        {
            Add(child, element.Name, view);
        }
    }

    private void AddRole(MarkupElement element, View view, string role)
    {
        Roles.Add(role);
        view.Roles.Add(role);
        if (element.Is("export"))
        {
            view.Outer?.Roles.Add(role);
        }
    }

    private void AddFile(string? path)
    {
        if (path != null && _templates.GetAlone(path) is { Name: "item" or "part" } root && _files.Add(path))
        {
            AddParts(root, new View(root, null));
        }
    }

    internal sealed record View(MarkupElement Element, View? Outer)
    {
        public HashSet<string> Roles { get; } = [];
    }
}
