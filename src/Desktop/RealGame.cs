using Kesh.Client.App.Scenes;
using Kesh.Client.App.Startup;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Ui.Screens;
using Kesh.Content.Facts;
using Kesh.Core.App;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Server;
using Microsoft.Xna.Framework.Graphics;
using R3;

namespace Kesh.Desktop;

/// <summary>The game itself. It starts a server of its own, unless it joins another one.</summary>
internal sealed class RealGame : IDisposable
{
    /// <summary>
    /// How long the game waits for the server's answer with --strict. This is long, so that a slow answer on a busy
    /// machine doesn't count as an error.
    /// </summary>
    private static readonly TimeSpan StrictPatience = TimeSpan.FromMinutes(2);

    private readonly Options _options;
    private readonly Task<DB> _facts;
    private readonly ServerHost? _server;
    private readonly CompositeDisposable _subscriptions = [];
    private readonly TaskCompletionSource<(string Device, string Version)> _graphics = new();
    private readonly TaskCompletionSource _shown = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private ProjectInstaller? _project;

    public RealGame(Options options)
    {
        _options = options;
        Folder = DataFolders.Find(options);
        _facts = Task.Run(() => ProjectInstaller.LoadFacts(options.IsDev));
        WarmUp.Begin();
        if (options.Server == null)
        {
            var server = MakeServerOptions(options, Folder);
            _server = new ServerHost(options.IsStrict ? server with { AnswerTime = StrictPatience } : server);
            Task.Run(() => WarmUp.Call(_server.FindAuthUrl)).Forget("#server# Starting");
        }
    }

    /// <summary>The player's folder.</summary>
    public string Folder { get; }

    /// <summary>Ends when the home screen or a battle opens.</summary>
    public Task Shown => _shown.Task;

    public static string ContentFolder => Path.Combine(System.AppContext.BaseDirectory, "content");

    public static ServerOptions MakeServerOptions(Options options, string folder) => new()
    {
        WebPort = options.Port, SocketPort = options.SocketPort, RoomPort = options.Port,
        ContentFolder = ContentFolder, DataFile = Path.Combine(folder, "server.db"), IsDev = options.IsDev,
        Address = options.Address, HasTutorial = !options.IsDev || options.HasTutorial,
        MinClientVersion = options.MinBuild ?? (options.IsServer ? BuildConfig.Build : 0),
        Maintenance = options.Maintenance is (var until, var length) ? (DateTimeOffset.UtcNow + until, DateTimeOffset.UtcNow + until + length) : null,
    };

    /// <summary>Creates the game on a stage whose size may still be unknown.</summary>
    public void Create(Stage stage)
    {
        TellStartTimes();
        _project = new ProjectInstaller(stage, new GameOptions
        {
            ContentFolder = ContentFolder,
            DataFolder = Folder,
            Facts = _facts,
            FindAuthUrl = _server == null ? () => Task.FromResult($"{_options.Server}/api/client.php") : _server.FindAuthUrl,
            IsDev = _options.IsDev,
            LeastPatience = _options.IsStrict ? StrictPatience : TimeSpan.Zero,
            Graphics = _graphics.Task,
            Country = SystemLanguage.FindCountry(),
            OpenPage = static page => System.Diagnostics.Process.Start(
                new System.Diagnostics.ProcessStartInfo(page.AbsoluteUri) { UseShellExecute = true })?.Dispose(),
        });
    }

    /// <summary>Loads the first scene and its pictures.</summary>
    public void Start(Stage stage)
    {
        ScenePictures.Load(stage, SceneNames.Loader).Forget("#app# Loading the first pictures");
        _project!.Start();
    }

    /// <summary>Tells developers which graphics card is used. Call it when the window is open.</summary>
    public void TellGraphics() => _graphics.TrySetResult((GraphicsAdapter.DefaultAdapter.Description, Sdl.GetGraphicsVersion()));

    public void Dispose()
    {
        _subscriptions.Dispose();
        _project?.Dispose();
        _server?.Dispose();
        DataFolders.Leave(_options, Folder);
    }

    private void TellStartTimes() => Streams.AddRange(
        _subscriptions,
        Streams.Subscribe<Process>(ProfilerEvent.ProcessFinished, static process => Startup.Mark($"{process}")),
        Streams.Subscribe(SceneEvent.BattleLoaded, () => _shown.TrySetResult()),
        Streams.Subscribe<ScreenOpeningInfo>(UiEvent.ScreenOpened, opened =>
        {
            if (opened.Screen is ScreenType.Home or ScreenType.TutorialDialog)
            {
                Startup.Opened($"{opened.Screen}");
                _shown.TrySetResult();
            }
        }));
}
