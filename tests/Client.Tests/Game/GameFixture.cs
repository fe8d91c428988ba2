using Kesh.Client.App.Startup;
using Kesh.Client.DevTools;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Core.App;
using Kesh.Core.Rooms;
using Kesh.Engine.Demos;
using Kesh.Engine.Tree;
using Kesh.Net.Connection;
using Kesh.Runtime;
using Kesh.Server;
using System.Diagnostics;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// The whole game without a window: the real client and the real server, every message really sent. Time is simulated and
/// runs faster than the clock on the wall, but never while an answer is under way. See the README of this folder.
/// </summary>
public abstract class GameFixture : IDisposable
{
    private const float FrameSeconds = 1f / 60f;

    /// <summary>Real seconds after which the game must have got where the test waits for it.</summary>
    private const double Patience = 60;

    /// <summary>Real seconds that an answer may take on a busy machine. Then time goes on, and the game notices.</summary>
    private const double LongestAnswer = 5;

    /// <summary>They open by themselves when the player comes home.</summary>
    private static readonly ScreenType[] Greetings = [ScreenType.DailyBonus, ScreenType.NewLeague, ScreenType.NewChestPopup, ScreenType.PopupOffer, ScreenType.PopupPVEUnlocked];

    private readonly List<string> _log = [];
    private readonly IDisposable _sink;
    private Stage? _stage;
    private ProjectInstaller? _project;
    private WatchedRoomClient? _room;
    private readonly Stopwatch _answer = new();

    protected GameFixture()
    {
        _sink = Runtime.Log.AddSink((level, line) =>
        {
            lock (_log)
            {
                _log.Add(line);
                if (level == LogLevel.Error)
                {
                    Errors.Add(line);
                }
            }
        });
        StartServer();
    }

    /// <summary>What was logged as an error so far. A test that expects some removes them.</summary>
    protected List<string> Errors { get; } = [];

    /// <summary>This player's files; they stay when the game ends and starts again.</summary>
    protected string Folder { get; } = Directory.CreateTempSubdirectory("kesh-test").FullName;

    protected static string ContentFolder => Path.Combine(System.AppContext.BaseDirectory, "content");

    protected SimulatedClock Clock { get; } = new();

    protected FrameLoop Loop { get; private set; } = null!;

    protected Stage Stage => _stage ?? throw new InvalidOperationException("Call StartGame first.");

    protected ProjectInstaller Project => _project ?? throw new InvalidOperationException("Call StartGame first.");

    protected EmbeddedServer? Server { get; private set; }

    protected UserInfo User => Get<UserInfo>();

    /// <summary>A copy of all lines.</summary>
    protected string[] Log
    {
        get
        {
            lock (_log)
            {
                return [.. _log];
            }
        }
    }

    /// <summary>A service of the game.</summary>
    protected T Get<T>()
        where T : notnull => Project.Level.Get<T>();

    protected void StartServer() => Server = new EmbeddedServer(ChangeServer(new ServerOptions
    {
        ContentFolder = ContentFolder, DataFile = Path.Combine(Folder, "server.db"), Clock = Clock,
    }));

    protected void KillServer()
    {
        Server?.Dispose();
        Server = null;
    }

    /// <summary>As after a double click: the loader stands, the first frame is yet to come.</summary>
    protected void StartGame(string language = "English")
    {
        Loop = new FrameLoop();
        _stage = new Stage(Loop, 750, 1334) { SystemLanguage = language };
        _project = new ProjectInstaller(_stage, ChangeGame(new GameOptions
        {
            ContentFolder = ContentFolder, DataFolder = Folder, Clock = Clock,
            // Many tests run at once: a busy machine is no lost server.
            LoginTimeout = TimeSpan.FromSeconds(Patience),
            FindAuthUrl = () => Server is { } server
                ? Task.FromResult(server.AuthUrl)
                : Task.FromException<string>(new IOException("There is no server")),
        }));
        _project.Start();
        var app = _project.AppContext;
        _room = new WatchedRoomClient(NetworkUtils.Client) { IsMeasuring = () => app.IsRegionPinging.Value };
        NetworkUtils.Client = _room;
    }

    /// <summary>Starts the game, puts away whatever greets the player, and waits until he can use home.</summary>
    protected void StartAtHome()
    {
        Tweaks.Instance.SkipPopupsOnStart = true;
        StartGame();
        WaitFor(ScreenType.Home);
    }

    /// <summary>As when the player closes the window.</summary>
    protected void EndGame()
    {
        _project?.Dispose();
        _stage?.Dispose();
        Loop?.Dispose();
        (_project, _stage) = (null, null);
    }

    protected virtual GameOptions ChangeGame(GameOptions options) => options;

    protected virtual ServerOptions ChangeServer(ServerOptions options) => options;

    protected void Step(int frames = 1)
    {
        for (; frames > 0; frames--)
        {
            StepFrame();
        }
    }

    /// <summary>Frames in which time stands still don't count.</summary>
    protected void StepSeconds(float seconds)
    {
        for (var frames = (int)MathF.Ceiling(seconds / FrameSeconds); frames > 0;)
        {
            frames -= StepFrame() ? 1 : 0;
        }
    }

    /// <param name="condition">Asked after every frame.</param>
    /// <param name="what">For the message when it never comes true.</param>
    protected void Until(Func<bool> condition, string what)
    {
        var wait = Stopwatch.StartNew();
        while (!condition())
        {
            Assert.True(
                wait.Elapsed.TotalSeconds < Patience,
                $"Waited in vain for {what}. On top: {Project.AppContext.TopScreen.Value}. Last lines:\n{string.Join('\n', Log.TakeLast(20))}");
            Step();
        }
    }

    /// <summary>Until the screen is on top of all others and can be used. What greets the player at home is put away.</summary>
    protected Window WaitFor(ScreenType screen)
    {
        Until(() => screen == ScreenType.Home ? PutGreetingsAway() : Project.AppContext.TopScreen.Value == screen && screen.IsOpened(), $"the screen {screen}");
        return Window.GetWindow(screen)!;
    }

    /// <summary>Clicks in the middle of the button, as a player would.</summary>
    protected void Press(ScreenType screen, ButtonRole role)
    {
        var button = WaitFor(screen).GetButton(role) ?? throw new ArgumentException($"{screen} has no button {role}");
        StepSeconds(0.5f);
        Click(button, role);
    }

    /// <summary>Clicks on the first item of a container.</summary>
    protected void PressItem(ScreenType screen, ContainerRole role)
    {
        var window = WaitFor(screen);
        Until(() => window.GetContainer(role)!.Instances.Exists(static item => item.IsActive), $"{role}");
        StepSeconds(0.8f);
        Click(window.GetContainer(role)!.Instances[0].Get<ReferenceView>()!.GetButton(ButtonRole.Select)!, ButtonRole.Select);
    }

    protected void Click(ButtonReference button, ButtonRole role)
    {
        var click = new ScriptedHand(Stage).Click(button.Button.Node);
        Until(() => click.IsCompleted, $"the click on {role}");
        Step(2);
    }

    /// <summary>A long time goes by at once. What the server said before it must have come, or its clock would be taken for the new one.</summary>
    protected void Pass(TimeSpan time)
    {
        for (var quiet = 0; quiet < 10; quiet = Get<EsrvManager>().IsWaiting ? 0 : quiet + 1)
        {
            Step(1);
            Thread.Sleep(1);
        }

        Clock.Advance((float)time.TotalSeconds);
    }

    /// <summary>Whether time went on.</summary>
    private bool StepFrame()
    {
        if (Get<EsrvManager>().IsWaiting || _room!.IsBusy)
        {
            _answer.Start();
        }
        else
        {
            _answer.Reset();
        }

        var isBusy = _answer.IsRunning && _answer.Elapsed.TotalSeconds < LongestAnswer;
        Clock.Advance(isBusy ? 0f : FrameSeconds);
        Loop.Step(isBusy ? 0f : FrameSeconds);
        if (isBusy || Project.AppContext.AppPhase.Value == Client.Foundation.AppPhase.Loading)
        {
            Thread.Sleep(1);
        }

        return !isBusy;
    }

    /// <summary>Waits for the screen with rewards, and touches it until there is nothing more to see.</summary>
    protected void LookAtRewards()
    {
        WaitFor(ScreenType.Reward);
        Until(
            () =>
            {
                if (ScreenType.Reward.IsOpened())
                {
                    StepSeconds(1f);
                    Window.GetWindow(ScreenType.Reward)?.GetButton(ButtonRole.Overlay)!.Button.Click();
                }

                return !ScreenType.Reward.IsOpened();
            },
            "the end of the rewards");
        Until(() => Project.AppContext.TopScreen.Value != ScreenType.Reward, "what lies below");
    }

    private bool PutGreetingsAway()
    {
        var top = Project.AppContext.TopScreen.Value;
        if (top == ScreenType.Home && ScreenType.Home.IsOpened())
        {
            return !Get<ScreenQueueController>().IsActive;
        }

        if (ScreenType.Home.IsOpened() && Greetings.Contains(top))
        {
            top.Close();
        }

        return false;
    }

    public virtual void Dispose()
    {
        EndGame();
        KillServer();
        _sink.Dispose();
        BuildConfig.FlavourType = FlavourType.Store;
        Tweaks.Instance.SkipPopupsOnStart = false;
        Directory.Delete(Folder, recursive: true);
        GC.SuppressFinalize(this);
    }
}
