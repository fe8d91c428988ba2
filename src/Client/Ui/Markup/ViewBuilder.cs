using Kesh.Client.Ui.Feedback;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.States;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Markup;

/// <summary>
/// Builds a window or item from its file. Creates the nodes, registers them in the view that contains them, and adds
/// the view's states.
/// </summary>
internal sealed class ViewBuilder(TemplateLibrary library)
{
    private const int DeepestUse = 20;

    private readonly List<(Place Place, Action Action)> _motions = [];
    private readonly List<(Place Place, Action Action)> _later = [];
    private Node? _root;
    private Place _at = new(new IdScope(), null, null, [], [], null);
    private int _uses;

    public TemplateLibrary Library => library;

    /// <summary>The layout of the parent element; null if it has none.</summary>
    public string? OuterLayout { get; private set; }

    public IdScope Ids => _at.Ids;

    /// <summary>
    /// The view in which elements are registered; null outside of any view, such as in a "part" file that is shown by
    /// itself.
    /// </summary>
    public ReferenceView? View => _at.View;

    /// <summary>The next view outside of <see cref="View"/>; null if there is none.</summary>
    public ReferenceView? OuterView => _at.OuterView;

    /// <summary>
    /// The picture with this name. If it doesn't exist, the error message contains the element's place.
    /// </summary>
    public Sprite Picture(MarkupElement element, string name) =>
        Library.Stage.Art.TryFind(name) ?? Library.Stage.Art.Find(name, $", see {element.Fault("it is named here").Message}");

    public void BuildRoot(Node node, MarkupElement root)
    {
        if (root.Name == "part")
        {
            if (root.Children is not [var child])
            {
                throw root.Fault("<part> holds exactly one element");
            }

            root = child;
        }

        _root = node;
        Fill(node, root);

        // Create the tweens first, because states and properties may refer to a tween that follows later in the file.
        Run(_motions);
        Run(_later);
    }

    /// <summary>Runs an action when the whole file is built and every id is known.</summary>
    public void Later(Action action) => _later.Add((_at, action));

    /// <summary>Runs an action now and whenever the game's window becomes wide or high.</summary>
    /// <param name="arrange">The argument is true for a wide window.</param>
    public void WithShape(Action<bool> arrange) => _root!.GetOrAdd<WindowShape>().Add(library.Stage.Size, arrange);

    /// <summary>
    /// The node with this id. An id such as "profile/name" means the id "name" in the file that is used under the id
    /// "profile".
    /// </summary>
    public Node Find(MarkupElement at, string id) =>
        Ids.Find(id) ?? throw at.Fault($"nothing here has the id \"{id}\"");

    public T Find<T>(MarkupElement at, string id)
        where T : class => Find(at, id).Get<T>() ?? throw at.Fault($"\"{id}\" has no {typeof(T).Name}");

    public ViewClip FindClip(MarkupElement at, string name) =>
        _at.Clips.GetValueOrDefault(name) ?? throw at.Fault($"there is no clip \"{name}\" in this view");

    private void Run(List<(Place Place, Action Action)> actions)
    {
        for (var i = 0; i < actions.Count; i++)
        {
            _at = actions[i].Place;
            actions[i].Action();
        }
    }

    private void Build(MarkupElement element, Node parent)
    {
        if (element["when"] is "")
        {
            return;
        }

        if (element.Name == "use")
        {
            Use(element, parent);
        }
        else if (element.Name == UsedFile.Content)
        {
            FillWithContent(element, parent);
        }
        else if (element.Name == "component")
        {
            ElementMaker.AddComponent(this, element, parent);
        }
        else
        {
            Fill(new Node(element["id"] ?? element["role"] ?? element.Name, parent), element);
        }
    }

    /// <summary>
    /// Builds the file that a "use" element includes. Ids inside it are separate from those of the outer file.
    /// </summary>
    private void Use(MarkupElement element, Node parent)
    {
        if (++_uses > DeepestUse)
        {
            throw element.Fault("files use each other in a circle");
        }

        var used = library.Expand(element);
        var (outer, inner) = (_at, new IdScope());
        var node = new Node(element["id"] ?? element["role"] ?? used.Name, parent);
        outer.Ids.Add(element, node, inner);
        _at = outer with { Ids = inner, User = outer };
        Fill(node, used);
        _at = outer;
        _uses--;
    }

    /// <summary>
    /// Builds the children of a "use" element inside the used file. Their ids still belong to the file that contains
    /// the "use" element.
    /// </summary>
    private void FillWithContent(MarkupElement element, Node parent)
    {
        var inside = _at;
        if (inside.User is { } user)
        {
            _at = inside with { Ids = user.Ids, User = user.User };
        }

        FillChildren(parent, element);
        _at = inside;
    }

    private void Fill(Node node, MarkupElement element)
    {
        var outerLayout = OuterLayout;
        OuterLayout = element["layout"];
        Ids.Add(element, node);
        node.Tag = element["tag"] ?? "";
        node.Add(new UiRect());
        Face.Apply(this, node, element);
        if (element.Name is "window" or "item" or "view" or "switch")
        {
            FillView(node, element);
        }
        else
        {
            FillChildren(node, element);
        }

        OuterLayout = outerLayout;
        ElementMaker.Make(this, node, element);
        if (View != null)
        {
            References.Add(View, element, node);
            if (element.Is("export") && OuterView != null)
            {
                References.Add(OuterView, element, node);
            }

            if (element.Has("sound"))
            {
                _at.ClickSounds.Add(element);
            }
        }

        Placing.Apply(this, node, element);
    }

    private void FillView(Node node, MarkupElement element)
    {
        var outer = _at;
        var own = node.Add(new ReferenceView());
        _at = new Place(outer.Ids, own, outer.View, [], [], outer.User);
        library.Prepare(own);
        if (element.Name == "window")
        {
            AddWindow(node, element, own);
        }

        FillChildren(node, element);
        own.SetId = element["view-id"];
        own.Tags.AddRange(MarkupElement.Words(element["tags"] ?? ""));
        own.LocalizeOnEnable = element.Is("localize");
        if (element["initial"] is { } initial)
        {
            var role = element.ReadMember<StateRole>(initial);
            own.ApplyInitialStateOnEnable = true;
            Later(() => own.InitialState = own.States.Find(state => state.Role == role)
                ?? throw element.Fault($"there is no state {initial} to begin with"));
        }

        AddSounds(node, element, own);
        _at = outer;
    }

    private void AddWindow(Node node, MarkupElement element, ReferenceView view)
    {
        var name = element["class"] ?? nameof(Window);
        var type = library.Files.FindType(name);
        var isKnown = type != null;
        if (type == null)
        {
            // Only log a warning, because files of windows are often written before their classes.
            Log.Warning($"#ui# {element.Fault($"there is no window class {name} yet: the window only shows itself").Message}");
            type = typeof(Window);
        }

        if (!type.IsAssignableTo(typeof(Window)))
        {
            throw element.Fault($"{name} is no window");
        }

        var window = library.IsPreview ? new Window() : (Window)library.Create(type);
        node.Add(window);
        library.Prepare(window, view);
        if (isKnown)
        {
            ElementMaker.SetFields(this, window, type, element);
        }
    }

    private void FillChildren(Node node, MarkupElement element)
    {
        foreach (var child in element.Children)
        {
            switch (child.Name)
            {
                case "state" or "clip" when View == null:
                    // Skip the states and clips of a part that is shown by itself. They need the view of a file that
                    // uses the part.
                    break;
                case "state":
                    Later(() => StateMaker.Add(this, View!, child));
                    break;
                case "tween":
                    _motions.Add((_at, () => TweenMaker.Add(this, View!, child)));
                    break;
                case "deck-tween":
                    var deck = new Node(child["id"] ?? child.Name, node);
                    Ids.Add(child, deck);
                    _motions.Add((_at, () => TweenMaker.AddDeck(this, deck, child)));
                    break;
                case "clip":
                    _at.Clips[child.Required("name")] = ClipMaker.Make(this, child, node);
                    Later(() => ClipMaker.Check(this, child, node));
                    break;
                case "sound" or "toggle-sound" or "row":
                    break;
                default:
                    Build(child, node);
                    break;
            }
        }
    }

    /// <summary>Adds click sounds to the view's buttons and toggles, unless its file turns them off.</summary>
    private void AddSounds(Node node, MarkupElement element, ReferenceView view)
    {
        if (!element.Is("click-sounds", otherwise: true))
        {
            return;
        }

        if (view.Buttons.Count > 0)
        {
            var sounds = node.Add(new ButtonSoundOverrides(library.Sounds));
            SoundReader.AddClicks(this, sounds, element, "sound");
            SoundReader.AddClicks(this, sounds, _at.ClickSounds);
        }

        if (view.Toggles.Count > 0)
        {
            var sounds = node.Add(new ToggleSoundOverrides(library.Sounds));
            SoundReader.AddClicks(this, sounds, element, "toggle-sound");
        }
    }

    /// <summary>Where new elements are registered: the ids, view and clips of the file that is being built.</summary>
    /// <param name="ClickSounds">Buttons of the view that have their own click sound.</param>
    /// <param name="User">
    /// The ids, view and clips of the file that uses the file being built; null if no file does.
    /// </param>
    private sealed record Place(
        IdScope Ids, ReferenceView? View, ReferenceView? OuterView, Dictionary<string, ViewClip> Clips,
        List<MarkupElement> ClickSounds, Place? User);
}
