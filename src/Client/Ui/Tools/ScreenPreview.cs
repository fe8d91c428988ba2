using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Sounds;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Tools;

/// <summary>
/// Shows files of windows without running the windows' code. Lists and containers show as many sample items as their
/// file says.
/// </summary>
public sealed class ScreenPreview : IDisposable
{
    private readonly Stage _stage;
    private readonly Level _level;

    /// <param name="contentFolder">Folder of the packed content, which has the phrases.</param>
    /// <param name="language">Code of the phrases' language, such as "en".</param>
    public ScreenPreview(Stage stage, ScreenFiles files, string contentFolder, string language = "en")
    {
        _stage = stage;
        Assets = new GameAssets(stage, contentFolder);
        new SoundAssets(stage.Audio).AddTo(Assets);
        ResourceManagerExt.Source = Assets;
        Language = language;
        BuiltinStorage.GetLanguageCode = () => Language;
        _level = new Level(null, stage.Loop, bindings =>
        {
            bindings.Instance(stage);
            bindings.Instance(files);
            bindings.Instance(new AppContext());
            bindings.Slot(new Slot<Storage>());
            bindings.Single<TemplateLibrary>();
        });
        Templates = _level.Get<TemplateLibrary>();
        Templates.IsPreview = true;
        Canvas = UiRect.Create("Canvas", stage.Root).Node.Add(new Canvas()).Node;
    }

    public GameAssets Assets { get; }

    public TemplateLibrary Templates { get; }

    public Node Canvas { get; }

    /// <summary>Language of the phrases in all files that are shown from now on.</summary>
    public string Language { get; set; }

    /// <summary>
    /// Shows a single file. If the window or item doesn't fill the canvas, it is shown in the middle.
    /// </summary>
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

    /// <summary>Runs the frame loop for one second of game time, so that opening animations end.</summary>
    public void Rest()
    {
        for (var i = 0; i < 10; i++)
        {
            _stage.Loop.Step(0.1);
        }
    }

    public void Dispose() => _level.Dispose();
}
