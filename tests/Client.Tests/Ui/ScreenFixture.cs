/*
 * Gives tests a small world of screens whose markup lives in memory. Start creates two levels, an
 * outer one with the shared services and an inner one with the screens, and the screen files are
 * looked up in the Files dictionary. Tests fill Files, call Start or let Scene do it, build
 * elements with Show and advance time with Step. Dispose takes the levels down again.
 */
using System.Numerics;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Tests.Foundation;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Engine.Demos;
using Kesh.Engine.Tree;
using Kesh.Testing;

namespace Kesh.Client.Tests.Ui;

/// <summary>
/// Base class for tests that need screens. The tests put the files of these screens into <see cref="Files"/>.
/// </summary>
public abstract class ScreenFixture : SceneTest
{
    private const string Style = """
        <style>
          <color role="AllyBlue" value="#0000ff"/> <color role="AllyBlue" value="#00ff00"/>
          <font name="h1" size="40"/> <material name="white" fill="#ffffff" phase="1"/>
        </style>
        """;

    /// <summary>
    /// It is created with the object and disposed of last, so it also catches what is logged while
    /// the levels are closing.
    /// </summary>
    private readonly CapturedLog _log = new();
    private Level? _process;
    private Level? _scene;

    /// <summary>Lines that were logged, except the usual ones of the screen manager.</summary>
    protected IEnumerable<string> Problems => _log.Lines.Where(line => !line.StartsWith("#ui# UIController") && !line.StartsWith("#ui# fill cache"));

    /// <summary>
    /// Files are looked up by name when they are requested, so each must be added before the screen
    /// that uses it is built.
    /// </summary>
    protected Dictionary<string, string> Files { get; } = new() { ["style.xml"] = Style };

    protected AppContext App { get; } = new();

    protected Slot<Storage> Storage { get; } = new();

    protected ScriptedHand Hand => field ??= new ScriptedHand(Stage);

    /// <summary>
    /// Without an earlier call of Start, the first use starts a scene with no screens. Canvas, Show
    /// and ShowView rely on this. A test with its own screens must call Start before it touches any
    /// of them.
    /// </summary>
    protected Level Scene => _scene ??= Start("<screens/>");

    protected Node Canvas => Scene.Get<Engine.Ui.Canvas>().Node;

    /// <summary>Starts the scene. The parameter is the text of the file that lists all screens.</summary>
    protected Level Start(string screens)
    {
        Files["TestScreens.xml"] = screens;
        _process = new Level(null, Loop, bindings =>
        {
            bindings.Instance(Stage);
            bindings.Instance(App);
            bindings.Slot(Storage);
            bindings.Instance(new BattleSettings());
            bindings.Instance(new Node("Pool", Stage.Root).Add(new UiSharedPool()));
            // An unknown name throws, so a misspelt file fails the test instead of giving an empty
            // screen.
            bindings.Instance(new ScreenFiles(path => Files.TryGetValue(path, out var text) ? text : throw new FileNotFoundException("there is no such file"))
            {
                MoreTypes = { [nameof(TestWindow)] = typeof(TestWindow), [nameof(FailingWindow)] = typeof(FailingWindow) },
            });
            // Derived classes add their services here, in the outer level, so they exist before
            // the screens are created.
            Bind(bindings);
        });
        return _scene = new Level(_process, Loop, bindings => bindings.AddScreens(Stage.Root, "TestScreens"));
    }

    protected virtual void Bind(Bindings bindings)
    {
    }

    /// <summary>Adds a file with the given text and creates an element from it.</summary>
    protected Node Show(string markup)
    {
        // The count grows with each added file, so names don't repeat. The first may be "file1",
        // after the style, and the next "file3", since starting the scene adds the list of
        // screens.
        var name = $"file{Files.Count}";
        Files[name + ".xml"] = markup;
        return Scene.Get<TemplateLibrary>().GetItem(name).Create(Canvas);
    }

    /// <summary>
    /// The markup needs an element that gets a ReferenceView, otherwise the result is null despite
    /// the type.
    /// </summary>
    protected ReferenceView ShowView(string markup) => Show(markup).Get<ReferenceView>()!;

    protected void Step(int frames = 1, double seconds = 1.0 / 60.0)
    {
        for (var i = 0; i < frames; i++)
        {
            Loop.Step(seconds);
        }
    }

    /// <summary>
    /// Allows a distance of less than 0.01, because animated positions are rarely exact.
    /// </summary>
    protected static void Near(Vector2 expected, Vector2 actual) =>
        Assert.True((expected - actual).Length() < 0.01f, $"{actual} should be {expected}");

    public override void Dispose()
    {
        // The scene goes first, because it is the child of the process level and uses its
        // services.
        _scene?.Dispose();
        _process?.Dispose();
        base.Dispose();
        _log.Dispose();
    }
}
