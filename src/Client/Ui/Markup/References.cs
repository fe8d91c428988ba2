/*
 * Turns one markup element and the node built for it into entries in the lists of a ReferenceView.
 * Add works out the element's kind and calls the handler of that kind in Kinds, which parses the
 * role, finds the component on the node and appends the reference. The "as" attribute then goes
 * through the same handlers, so one node can be registered under several kinds and roles.
 * Registration order matters for buttons, because AddButton looks at the texts that the view
 * already has.
 */
using Kesh.Client.Ui.Gestures;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Engine.StateMachines;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Engine.Video;

namespace Kesh.Client.Ui.Markup;

/// <summary>Registers UI elements in their view, so that code finds them by role.</summary>
internal static class References
{
    /// <summary>
    /// The handler of each kind. The keys are also the words allowed before the colon in an "as"
    /// attribute. A handler builds its whole reference before adding it, so a wrong role or a
    /// missing component throws and leaves that list unchanged. "object" refers to the node itself
    /// and needs no component.
    /// </summary>
    private static readonly Dictionary<string, Action<ReferenceView, MarkupElement, Node, string>> Kinds = new()
    {
        ["button"] = AddButton,
        ["text"] = (view, e, node, role) => view.Texts.Add(new TextReference
        {
            Role = Read<TextRole>(e, role), Comment = Comment(e), Text = Get<Label>(e, node),
            Identificator = e["phrase"] ?? "", SkipLocalization = e.Is("skip-localization"),
        }),
        ["image"] = (view, e, node, role) => view.Images.Add(
            new ImageReference { Role = Read<ImageRole>(e, role), Comment = Comment(e), Image = Get<Image>(e, node) }),
        ["object"] = (view, e, node, role) => view.Objects.Add(
            new ObjectReference { Role = Read<ObjectRole>(e, role), Comment = Comment(e), Object = node }),
        ["inner"] = (view, e, node, role) => view.InnerRefs.Add(
            new InnerRefReference { Role = Read<InnerRefRole>(e, role), Comment = Comment(e), InnerRef = Get<ReferenceView>(e, node) }),
        ["container"] = (view, e, node, role) => view.Containers.Add(
            new ContainerReference { Role = Read<ContainerRole>(e, role), Comment = Comment(e), Container = Get<ContainerView>(e, node) }),
        ["toggle"] = (view, e, node, role) => view.Toggles.Add(
            new ToggleReference { Role = Read<ToggleRole>(e, role), Comment = Comment(e), Toggle = Get<Toggle>(e, node) }),
        ["slider"] = (view, e, node, role) => view.Sliders.Add(
            new SliderReference { Role = Read<SliderRole>(e, role), Comment = Comment(e), Slider = Get<Slider>(e, node) }),
        ["input"] = (view, e, node, role) => view.TextsInputs.Add(
            new TextInputReference { Role = Read<TextInputRole>(e, role), Comment = Comment(e), InputField = Get<TextInput>(e, node) }),
        ["dropdown"] = (view, e, node, role) => view.Dropdowns.Add(
            new DropdownReference { Role = Read<DropdownRole>(e, role), Comment = Comment(e), DropdownField = Get<Dropdown>(e, node) }),
        ["animator"] = (view, e, node, role) => view.Animators.Add(
            new AnimatorReference { Role = Read<AnimatorRole>(e, role), Comment = Comment(e), Animator = Get<Animator>(e, node) }),
        ["video"] = (view, e, node, role) => view.VideoPlayers.Add(
            new VideoPlayerReference { Role = Read<VideoPlayerRole>(e, role), Comment = Comment(e), VideoPlayer = Get<VideoPlayer>(e, node) }),
    };

    /// <summary>
    /// Kinds of the elements whose name in the file differs from their kind. For example, a "switch" is a toggle.
    /// </summary>
    private static readonly Dictionary<string, string> KindOfTag = new()
    {
        ["view"] = "inner", ["switch"] = "toggle", ["panel"] = "object", ["scroll"] = "object", ["skeleton"] = "object",
        ["particles"] = "object", ["pattern"] = "object",
    };

    /// <summary>
    /// Registers an element under its role, and under the roles in its "as" attribute, such as "object:Top button:Ok".
    /// </summary>
    public static void Add(ReferenceView view, MarkupElement element, Node node)
    {
        // ElementMaker registers lists, together with the templates of their rows.
        if (element.Name != "list")
        {
            var role = element["role"];
            // A name that isn't in KindOfTag is its own kind: "switch" becomes "toggle", while
            // "button" stays "button".
            var kind = KindOfTag.GetValueOrDefault(element.Name, element.Name);

            // Some elements are registered even without a role: texts with phrases, because the view fills in the
            // phrase; inner views, because they may contain such texts; and buttons, because they need a click sound.
            if (role != null || element.Has("phrase") || kind is "button" or "inner")
            {
                // Without a role the name "Unknown" is parsed like a written one. A "view" with no
                // role thus becomes an inner reference with InnerRefRole.Unknown.
                Kinds[kind](view, element, node, role ?? "Unknown");
            }

            // A switch gets this second entry with or without a role, so its node needs a
            // ReferenceView besides the Toggle that a role requires.
            if (element.Name == "switch")
            {
                Kinds["inner"](view, element, node, "Unknown");
            }
        }

        // This runs for lists too. "object:Top button:Ok" makes two calls: the object handler with
        // Top, then the button handler with Ok.
        foreach (var word in MarkupElement.Words(element["as"] ?? ""))
        {
            // Kinds is searched directly, without KindOfTag, so a switch is written here as
            // toggle:Music and not switch:Music. A word with no colon or with two colons doesn't
            // split into two parts and is a fault as well.
            if (word.Split(':') is not [var other, var role] || !Kinds.TryGetValue(other, out var add))
            {
                throw element.Fault($"\"{word}\" should be a kind and a role, such as button:Ok; kinds are {string.Join(", ", Kinds.Keys)}");
            }

            add(view, element, node, role);
        }
    }

    private static void AddButton(ReferenceView view, MarkupElement e, Node node, string role)
    {
        // IsExported is true if the closest view, searched from the button's parent upwards, isn't
        // the view that registers the button. A button on the view's own node is excepted, because
        // a search from its parent can't find that view.
        view.Buttons.Add(new ButtonReference
        {
            Role = Read<ButtonRole>(e, role), Comment = Comment(e), Button = Get<Button>(e, node),
            IsExported = view.Node != node.Parent?.GetInParents<ReferenceView>()?.Node && view.Node != node,
        });
        // Only texts registered so far are seen, so a price text inside a button must be added to
        // the view before the button.
        if (view.Texts.Exists(text => text.Is(TextRole.Price) && text.Text.Node.IsUnder(node)))
        {
            // A button with both a role and an "as" entry for a button comes here twice, and
            // GetOrAdd keeps it at one HeldButton.
            node.GetOrAdd<HeldButton>();
        }
    }

    private static string Comment(MarkupElement element) => element["comment"] ?? "";

    private static T Read<T>(MarkupElement element, string role)
        where T : struct, Enum => element.ReadMember<T>(role);

    /// <summary>
    /// A missing component becomes a fault that names the element and the component type, so no
    /// reference is ever stored with null in place of its component.
    /// </summary>
    private static T Get<T>(MarkupElement element, Node node)
        where T : class => node.Get<T>() ?? throw element.Fault($"<{element.Name}> has no {typeof(T).Name}, so it can't have such a role");
}
