using System.Numerics;
using Kesh.Client.DevTools;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Engine.Demos;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;

namespace Kesh.Ui.Tool.Motion;

/// <summary>
/// A game in which a scene is played and recorded, with a player who clicks like a human. Each frame is 1/60 s long.
/// </summary>
internal sealed class FilmedGame : IDisposable
{
    private const float FrameSeconds = 1f / 60f;

    /// <summary>Time for which a player holds the mouse button when they click, in frames.</summary>
    private const int ClickFrames = 5;

    /// <summary>
    /// Time that passes while the game waits for an answer or for pictures, in frames. A fast computer needs about as
    /// long to load a scene.
    /// </summary>
    private const int FramesPerAnswer = 6;

    private readonly PaintedGame _painted;
    private readonly string? _name;

    /// <param name="name">Path of the pictures without their number and extension; null to save none.</param>
    /// <param name="width">Width of the window, in pixels.</param>
    /// <param name="height">Height of the window, in pixels.</param>
    /// <param name="language">Code of the language, such as "en".</param>
    /// <param name="hasTutorial">
    /// Whether the player starts with the tutorial. Otherwise the game starts at home.
    /// </param>
    public FilmedGame(string? name, int width, int height, string language, bool hasTutorial)
    {
        _name = name;
        _painted = new PaintedGame(width, height, language, FrameSeconds, FrameRecorder.ScaleIn(width, height, name != null), hasTutorial);
    }

    public Stage Stage => _painted.Stage;

    public UserInfo User => _painted.User;

    /// <summary>Container with the objects of the current scene.</summary>
    public Client.Foundation.Container.Level Scene => _painted.Scene;

    public bool IsHome => _painted.Game.IsHome;

    public ScreenType TopScreen => _painted.Game.Project.AppContext.TopScreen.Value;

    /// <summary>The recording; null until <see cref="Roll"/>.</summary>
    public FrameRecorder? Recorder { get; private set; }

    public T Get<T>()
        where T : notnull => _painted.Game.Get<T>();

    /// <summary>
    /// Starts the recording, which shows for a moment what there is before the scene. Everything before it runs as fast
    /// as possible.
    /// </summary>
    public void Roll()
    {
        _painted.WaitForArt();
        _painted.FramesPerAnswer = FramesPerAnswer;
        Recorder = new FrameRecorder(_painted, _name);
        Wait(0.1);
    }

    public void Wait(double seconds) => _painted.Game.Step(seconds);

    public void Until(Func<bool> condition, string what) => _painted.Game.Until(condition, what);

    /// <summary>
    /// Waits until the window is on top of all others, and then for as long as a player needs to read it.
    /// </summary>
    public Window WaitFor(ScreenType screen, double seconds = 1)
    {
        Until(() => TopScreen == screen && screen.IsOpened(), $"{screen}");
        Wait(seconds);
        return Window.GetWindow(screen)!;
    }

    /// <summary>Clicks a button of a window.</summary>
    public void Click(ScreenType screen, ButtonRole role, double seconds = 1) => Click(WaitFor(screen, seconds).GetButton(role)!.Button.Node);

    public void Click(Node node) => Click(ScriptedHand.PlaceOf(node), $"click on {node.Name}");

    public void Click(Vector2 at, string mark)
    {
        Send(InputKind.PointerMove, at);
        Recorder?.Mark(mark);
        Send(InputKind.PointerDown, at);
        Step(ClickFrames);
        Send(InputKind.PointerUp, at);
    }

    /// <summary>Drags something with the mouse.</summary>
    public void Drag(Vector2 from, Vector2 to, int frames)
    {
        Send(InputKind.PointerMove, from);
        Recorder?.Mark("drag");
        Send(InputKind.PointerDown, from);
        for (var i = 1; i <= frames; i++)
        {
            Send(InputKind.PointerMove, Vector2.Lerp(from, to, i / (float)frames));
        }

        Send(InputKind.PointerUp, to);
    }

    /// <summary>Clicks a button of an item in a window.</summary>
    public void Click(Node item, ButtonRole role) => Click(item.Get<ReferenceView>()!.GetButton(role)!.Button.Node);

    /// <summary>Stops the server. The game notices this when the player returns to its window.</summary>
    public void LoseServer()
    {
        _painted.StopServer();
        Stage.IsMinimized = true;
        _painted.Game.Step();
        Stage.IsMinimized = false;
    }

    /// <param name="maintenance">Time for which the server keeps players out.</param>
    public void StartServer(TimeSpan maintenance = default) => _painted.StartServer(maintenance);

    /// <summary>Runs developers' commands.</summary>
    public void Run(params string[] commands)
    {
        var running = CommandLine.Run(commands);
        Until(() => running.IsCompleted, commands[0]);
    }

    public void Dispose()
    {
        Recorder?.Dispose();
        _painted.Dispose();
    }

    /// <summary>Sends the input just before a frame, as the real window does.</summary>
    private void Send(InputKind kind, Vector2 at)
    {
        Stage.Send(new InputEvent(kind, Position: at));
        Step(1);
    }

    private void Step(int frames)
    {
        while (frames > 0)
        {
            frames -= _painted.Game.Step() ? 1 : 0;
        }
    }
}
