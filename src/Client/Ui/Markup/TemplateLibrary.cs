using Kesh.Client.Foundation.Container;
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Sounds;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Engine.Drawing;
using Kesh.Engine.Scenes;
using Kesh.Engine.Text;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Markup;

/// <summary>Creates templates of windows and items from their files. Each template is created only once.</summary>
/// <remarks>
/// Each scene has its own library. The scene's container gives windows and components their services.
/// </remarks>
public sealed class TemplateLibrary
{
    private readonly ScreenFiles _files;
    private readonly Level _level;
    private readonly AppContext _appContext;
    private readonly Slot<Storage> _storage;
    private readonly Dictionary<(string Path, RootKind Kind), Template> _templates = [];

    private readonly Dictionary<MarkupElement, MarkupElement> _expanded = [];

    /// <param name="assets">
    /// The game's assets, which load templates from this library from now on; null to leave them unchanged.
    /// </param>
    public TemplateLibrary(
        ScreenFiles files, Stage stage, Level level, AppContext appContext, Slot<Storage> storage, SoundSettings? sounds = null,
        GameAssets? assets = null)
    {
        (_files, Stage, _level, _appContext, _storage, Sounds) = (files, stage, level, appContext, storage, sounds);
        assets?.Set(path => files.Has(path) ? GetItem(path) : null);
    }

    private enum RootKind { Item, Window, Cell }

    /// <summary>Whether windows and components are replaced by stand-ins, so that their own code doesn't run.</summary>
    internal bool IsPreview { get; set; }

    internal ScreenFiles Files => _files;

    internal Stage Stage { get; }

    internal SoundSettings? Sounds { get; }

    /// <summary>Returns the template for an item of a container or for any other part of a window.</summary>
    public Template GetItem(string path) => Get(path, RootKind.Item);

    public Template GetWindow(string path) => Get(path, RootKind.Window);

    /// <summary>Returns the template for an item that is used as a cell of a list.</summary>
    public Template GetCell(string path) => Get(path, RootKind.Cell);

    /// <summary>Reads the list of a scene's windows from the file with this name.</summary>
    public ScreenInstaller GetInstaller(string name)
    {
        var root = _files.Get(name);
        var screens = new List<ScreenData>();
        var always = new List<Template>();
        foreach (var row in root.Children)
        {
            if (row.Name == "always")
            {
                always.Add(GetWindow(row.Required("src")));
                continue;
            }

            screens.Add(new ScreenData
            {
                Screen = row.Member<ScreenType>("type"),
                OverrideSorting = row.Has("order"),
                SortingOrder = (int)row.Number("order"),
                PreloadUnderSplash = row.Is("preload"),
                IsBuiltLater = row.Is("later"),
                Elements = [.. MarkupElement.Words(row.Required("src")).Select(GetWindow)],
            });
        }

        return new ScreenInstaller
        {
            Name = name, Id = (int)root.Number("id"), Screens = screens, Always = always, UiConfig = new UiConfig(root.Is("lazy")),
        };
    }

    /// <summary>
    /// Returns the element that takes the place of a "use" element: the content of the used file with its parameters
    /// filled in.
    /// </summary>
    internal MarkupElement Expand(MarkupElement use)
    {
        if (!_expanded.TryGetValue(use, out var element))
        {
            _expanded[use] = element = UsedFile.Expand(use, _files.Get(use.Required("src")));
        }

        return element;
    }

    /// <summary>
    /// Returns the root of a file as if no other file used it. Its parameters have their default values.
    /// </summary>
    internal MarkupElement GetAlone(string path)
    {
        var root = _files.Get(path);
        if (!_expanded.TryGetValue(root, out var element))
        {
            _expanded[root] = element = UsedFile.FillAlone(root);
        }

        return element;
    }

    internal Component Create(Type component) => _level.Create(component);

    internal void Prepare(ReferenceView view) => view.Construct(_storage.Value, _appContext);

    internal void Prepare(Window window, ReferenceView view)
    {
        window.Refs = view;
        window.Construct(_storage.Value);
    }

    private Template Get(string path, RootKind kind)
    {
        if (!_templates.TryGetValue((path, kind), out var template))
        {
            template = new Template(path, node => Build(node, path, kind));
            _templates.Add((path, kind), template);
        }

        return template;
    }

    private void Build(Node node, string path, RootKind kind)
    {
        var root = GetAlone(path);
        if (root.Name == ScreenFiles.Broken)
        {
            ShowNotice(node, root, kind);
        }
        else
        {
            try
            {
                new ViewBuilder(this).BuildRoot(node, root);
            }
            catch (FormatException error)
            {
                Log.Error($"#ui# {error.Message}");
                Clear(node);
                ShowNotice(node, ScreenFiles.MakeNotice(path, error.Message), kind);
            }
        }

        if (kind == RootKind.Cell)
        {
            node.Add(new ScrollerItemView());
        }
    }

    private static void Clear(Node node)
    {
        while (node.Children.Count > 0)
        {
            node.Children[0].DestroyNow();
        }

        while (node.Components.Count > 0)
        {
            node.Remove(node.Components[0]);
        }
    }

    /// <summary>
    /// Shows the error message in place of the window or item, so that the rest of the game continues.
    /// </summary>
    private void ShowNotice(Node node, MarkupElement root, RootKind kind)
    {
        node.Add(new UiRect()).Stretch();
        var view = node.Add(new ReferenceView());
        Prepare(view);
        if (kind == RootKind.Window)
        {
            Prepare(node.Add(new Window()), view);
        }

        var box = UiRect.Create("Notice", node).Place(At.Center, new System.Numerics.Vector2(500f, 200f)).Node;
        box.Add(new Image { Color = new Rgba(120, 20, 60), IsTouchable = false });
        var style = new TextStyle { Size = 28f, AutoSize = true, MaxSize = 28f, IsRich = false };
        UiRect.Create("Text", box).Stretch(10f, 10f, 10f, 10f).Node.Add(new Label { Text = root["text"]!, Style = style });
    }
}
