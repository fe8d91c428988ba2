using Kesh.Client.App.Container;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Content.Store;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Tools;

/// <summary>
/// Shows files of screens without the game: windows stand there as they are drawn, and none of their code runs. Lists
/// and containers show as many test items as their files ask for.
/// </summary>
public sealed class ScreenPreview : IDisposable
{
    private readonly Stage _stage;
    private readonly Level _level;
    private readonly Slot<Storage> _storage = new();

    public ScreenPreview(Stage stage, ScreenFiles files)
    {
        _stage = stage;
        _level = new Level(null, stage.Loop, bindings =>
        {
            bindings.Instance(stage);
            bindings.Instance(files);
            bindings.Instance(new AppContext());
            bindings.Slot(_storage);
            bindings.Single<TemplateLibrary>();
        });
        Templates = _level.Get<TemplateLibrary>();
        Templates.IsPreview = true;
        Canvas = UiRect.Create("Canvas", stage.Root).Node.Add(new Canvas()).Node;
    }

    public TemplateLibrary Templates { get; }

    public Node Canvas { get; }

    /// <summary>The phrases of the packed content alone; none when there is no such content.</summary>
    public static Storage? ReadPhrases(string contentFolder, string language)
    {
        var manifest = Path.Combine(contentFolder, $"config_{language}.amf");
        if (!File.Exists(manifest) || new ConfigFile(File.ReadAllBytes(manifest), FilePlace.Internal).GetTemplate("phrases") is not { } phrases)
        {
            return null;
        }

        var storage = new Storage();
        storage.AddFileBinary("phrases", File.ReadAllBytes(Path.Combine(contentFolder, phrases.Path)));
        return storage;
    }

    public void UsePhrases(Storage? phrases) => _storage.Value = phrases;

    /// <summary>Puts one file alone on the canvas, in the middle if it doesn't fill it.</summary>
    public ReferenceView? Show(string path, StateRole? state = null)
    {
        foreach (var old in Canvas.Children.ToArray())
        {
            old.DestroyNow();
        }

        var node = Templates.GetWindow(path).Create(Canvas);
        var views = new List<ReferenceView>();
        node.GetAllInChildren(views, includeInactive: true);
        foreach (var inner in views)
        {
            inner.Localize();
            foreach (var list in inner.Scrollers)
            {
                list.ReloadData();
            }
        }

        var view = node.Get<ReferenceView>();
        if (state is { } role)
        {
            view?.SetState(role);
        }

        _stage.Loop.Step(0);
        return view;
    }

    public void Dispose() => _level.Dispose();
}
