using System.Numerics;
using Kesh.Client.App.Scenes;
using Kesh.Client.App.Unwatched;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Tools;
using Kesh.Client.User;
using Kesh.Core.App;
using Kesh.Desktop;
using Kesh.Engine.Art;
using Kesh.Engine.Demos;
using Kesh.Engine.Text;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;
using Kesh.Server;
using SkiaSharp;

namespace Kesh.Ui.Tool;

/// <summary>
/// Runs the whole game without a window, with a server and a new player of its own. Pictures are painted only on
/// request.
/// </summary>
internal sealed class PaintedGame : IDisposable
{
    /// <summary>Time before a picture in which the game watches which texts move, in seconds.</summary>
    private const float LastMoment = 0.1f;

    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("kesh-");
    private readonly SimulatedClock _clock = new();
    private readonly ServerOptions _options;
    private EmbeddedServer? _server;
    private readonly ArtLoader _art;
    private readonly DrawListPainter _painter = new();
    private readonly CoveredTexts _coveredTexts;
    private readonly HashSet<string> _toldFaults = [];

    /// <param name="width">Width of the window, in pixels.</param>
    /// <param name="height">Height of the window, in pixels.</param>
    /// <param name="language">Code of the language, such as "en".</param>
    /// <param name="frameSeconds">Simulated length of a frame, in seconds.</param>
    /// <param name="artScale">Size in which pictures are drawn, compared with the size that the window needs.</param>
    /// <param name="hasTutorial">
    /// Whether the player starts with the tutorial. Otherwise the game starts at home.
    /// </param>
    public PaintedGame(int width, int height, string language, float frameSeconds = 1f / 30f, float artScale = 1f, bool hasTutorial = false)
    {
        _options = new ServerOptions
        {
            ContentFolder = RealGame.ContentFolder, DataFile = Path.Combine(_folder.FullName, "server.db"), Clock = _clock,
            IsDev = true, LoneSearchTime = TimeSpan.Zero, HasTutorial = hasTutorial,
        };
        _server = new EmbeddedServer(_options);
        var stage = new Stage(new FrameLoop(), width, height) { SystemLanguage = LanguageUtils.FindName(language) ?? "English" };
        _art = new ArtLoader(stage.Art, stage.Loop.Main, Path.Combine(Path.GetTempPath(), "kesh-art"), Canvas.ArtScaleIn(stage) * artScale);
        _art.Changed += stage.MarkChanged;
        stage.Typesetter = new Typesetter(FontLibrary.Packaged, _art.Letters, Typesetter.IconsOf(stage.Art));
        Game = new SteppedGame(
            new GameOptions
            {
                ContentFolder = RealGame.ContentFolder, DataFolder = _folder.FullName, IsDev = true,
                FindAuthUrl = () => _server is { } server
                    ? Task.FromResult(server.AuthUrl)
                    : Task.FromException<string>(new IOException("There is no server")),
            },
            _clock, stage, frameSeconds);
        _coveredTexts = new CoveredTexts(stage, _painter);
        Tweaks.Instance.DisableDebugInfo = true;
        if (!hasTutorial)
        {
            Game.ComeHome();
        }
    }

    public SteppedGame Game { get; }

    public Stage Stage => Game.Stage;

    /// <summary>
    /// Number of frames in which time passes while the game waits for an answer or for pictures. Otherwise it stands
    /// still at once.
    /// </summary>
    public int FramesPerAnswer
    {
        set => (Game.FramesPerAnswer, Game.IsLoading) = (value, () => _art.IsLoading);
    }

    public UserInfo User => Game.Get<UserInfo>();

    /// <summary>Container with the objects of the current scene.</summary>
    public Level Scene => Stage.Root.GetInChildren<SceneLevel>()!.Level!;

    public void StopServer()
    {
        _server?.Dispose();
        _server = null;
        Game.IsServerGone = true;
    }

    /// <summary>Starts the server again, with the same players.</summary>
    /// <param name="maintenance">Time for which it still keeps the players out.</param>
    public void StartServer(TimeSpan maintenance = default)
    {
        var now = _options.Clock.GetUtcNow();
        _server = new EmbeddedServer(maintenance == default ? _options : _options with { Maintenance = (now.AddHours(-1), now + maintenance) });
        Game.IsServerGone = false;
    }

    /// <summary>Lets a long time pass at once, for the game and the server.</summary>
    public void Pass(TimeSpan time)
    {
        // The messages on their way contain the server's time, which would be outdated afterwards.
        do
        {
            Game.Step();
        }
        while (Game.IsAnswerDue);
        _clock.Advance(time.TotalSeconds);
    }

    /// <summary>Clicks the middle of the node, as a player would.</summary>
    public void Touch(Node node)
    {
        var click = new ScriptedHand(Stage).Click(node);
        Game.Until(() => click.IsCompleted, "a touch");
    }

    /// <summary>
    /// Waits until all pictures are loaded. The game's simulated time passes faster than real time, so the pictures may
    /// need longer than the game's steps.
    /// </summary>
    public void WaitForArt()
    {
        while (_art.IsLoading)
        {
            Task.Delay(2).Wait();
            Stage.Loop.Step(0);
        }
    }

    /// <summary>
    /// Paints the current frame. If pictures are missing in it, does nothing and returns false, because the window
    /// would keep showing the previous frame.
    /// </summary>
    /// <param name="canvas">Where to paint the frame.</param>
    /// <param name="paintPrevious">Paints the previous frame, which may still dissolve.</param>
    public bool TryPaint(SKCanvas canvas, Action paintPrevious)
    {
        if (_art.IsLoading && Stage.DrawList.LacksPictures(Stage.Size))
        {
            return false;
        }

        canvas.Clear(UiShot.Ground);
        _painter.Paint(Stage.DrawList, canvas, Stage.Size.Y, paintPrevious);
        return true;
    }

    public SKImage Paint()
    {
        WaitForArt();
        Stage.MarkChanged();
        Stage.Loop.Step(0);
        var (width, height) = ((int)Stage.Size.X, (int)Stage.Size.Y);
        using var surface = SKSurface.Create(new SKImageInfo(width, height));
        surface.Canvas.Clear(SKColors.Black);
        _painter.Paint(Stage.DrawList, surface.Canvas, height);
        ClickMap.Draw(Stage, surface.Canvas);
        return surface.Snapshot();
    }

    /// <summary>
    /// Lets the game run for a number of seconds and adds a picture of it to the sheet. Reports texts that can't be
    /// read or cover each other, blurred pictures, and elements that are cut off.
    /// </summary>
    public void Take(PictureSheet sheet, string label, float seconds)
    {
        Game.Step(seconds - LastMoment);
        _coveredTexts.NotePlaces();
        Game.Step(LastMoment);
        sheet.Add(label, Paint());
        foreach (var fault in TextCheck.Find(Stage.Root).Concat(PictureCheck.Find(Stage.Root)).Concat(FindCutOff()).Concat(_coveredTexts.Find())
            .Where(_toldFaults.Add))
        {
            Console.WriteLine($"{label}: {fault}");
        }
    }

    /// <summary>
    /// Finds elements that are cut off by the window's edge or by the tabs at the bottom of the home screen.
    /// </summary>
    private IEnumerable<string> FindCutOff()
    {
        var found = PlaceCheck.Find(Stage.Root, new Box(Vector2.Zero, Stage.Size), "the window");
        if (Stage.Root.GetInChildren<MainMenuButton>() is { Node.Rect: { } tab })
        {
            var free = new Box(new Vector2(0f, tab.WorldBox.Max.Y), Stage.Size);
            foreach (var screen in new[] { ScreenType.Bank, ScreenType.Deck, ScreenType.Home }.Where(static screen => screen.IsOpened()))
            {
                found = found.Concat(PlaceCheck.Find(Window.GetWindow(screen)!.Node, free, "the room above the tabs"));
            }
        }

        return found;
    }

    public void Dispose()
    {
        Game.Dispose();
        _art.Dispose();
        _painter.Dispose();
        _server?.Dispose();
        PatientFile.DeleteFolder(_folder.FullName);
    }
}
