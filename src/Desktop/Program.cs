using System.Data.Common;
using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using System.Reflection;
using System.Runtime.InteropServices;
using Kesh.Client.DevTools;
using Kesh.Core.App;
using Kesh.Engine.Tree;
using Kesh.Net.Http;
using Kesh.Runtime;
using Kesh.Server;

namespace Kesh.Desktop;

internal static class Program
{
    /// <summary>
    /// Command that starts this program, as it is shown in messages. A script that starts the program sets it in an
    /// environment variable.
    /// </summary>
    private static readonly string Name = Environment.GetEnvironmentVariable("KESH_PROGRAM") ?? Assembly.GetEntryAssembly()!.GetName().Name!;

    private static Timer? _lastWait;

    private static int Main(string[] arguments) => Run(arguments);

    /// <summary>Runs what the command line asks for. Returns the exit code.</summary>
    /// <param name="findShow">Finds what only developers can show; null if there is nothing of that kind.</param>
    public static int Run(string[] arguments, ShowFinder? findShow = null)
    {
        Terminal.Join();
        Startup.Mark("runtime");
        switch (arguments)
        {
            case ["duel", .. var forDuel]:
                return Duels.Run(forDuel);
            case ["--help"]:
                Console.WriteLine(Options.Usage);
                Console.WriteLine();
                Console.WriteLine($"The game writes its log to {LogFile.PathIn(DataFolders.Logs)}");
                Console.WriteLine();
                Console.WriteLine("Tools that open no window:");
                Console.WriteLine(Duels.Usage);
                return 0;
        }

        if (Options.Read(arguments, findShow, out var problem) is { } options)
        {
            return Run(options);
        }

        Console.Error.WriteLine(problem);
        Console.Error.WriteLine($"{Name} --help lists all options");
        return 2;
    }

    private static int Run(Options options)
    {
        BuildConfig.FlavourType = options.IsDev ? FlavourType.Dev : FlavourType.Store;
        var isGame = options.Show == null;
        using var file = LogFile.Open(
            DataFolders.Logs, TimeProvider.System,
            $"#app# Kesh {BuildConfig.Version}, {RuntimeInformation.OSDescription} ({RuntimeInformation.ProcessArchitecture}), "
            + RuntimeInformation.FrameworkDescription);
        using var terminal = new Terminal(options, isPlayed: isGame && !options.IsServer, file?.Path);
        var hasPlayer = options is { IsServer: false, Seconds: null } && Environment.GetEnvironmentVariable("KESH_UNSEEN") == null;
        AppDomain.CurrentDomain.UnhandledException += (_, crash) => OnCrash(crash.ExceptionObject, hasPlayer, file?.Path);

        // Check the files that are shipped with the game while the window opens, because this takes a while.
        var damage = options.IsServer || isGame ? Task.Run(StartProblem.FindDamage) : Task.FromResult<string?>(null);
        if ((options.IsServer || isGame) && DataFolders.FindProblem(options) is { } trouble)
        {
            Console.Error.WriteLine($"The game can't keep its files: {trouble}");
            if (hasPlayer)
            {
                StartProblem.TellNoRoom(options.IsFresh ? Path.GetTempPath() : DataFolders.Shared);
            }

            return 1;
        }

        // Developers and scripts may open several games for the same player.
        using var only = hasPlayer && isGame && options is { IsDev: false, IsFresh: false, IsStrict: false } ? SecondStart.Begin(options) : null;
        if (only is { IsElsewhere: true })
        {
            Console.WriteLine("The game is already open, so its window has come to the front");
            return 0;
        }

        return options.IsServer ? Serve(options, file?.Path, IsDamaged) : Show(options, terminal, IsDamaged, only);

        bool IsDamaged()
        {
            if (damage.Result == null)
            {
                return false;
            }

            Log.Error($"#app# The game has to be copied again: {damage.Result}");
            if (hasPlayer)
            {
                StartProblem.TellDamage(file?.Path);
            }

            return true;
        }
    }

    /// <summary>
    /// Logs an error that nothing has caught, and tells the player if the window doesn't show the game yet. Kills the
    /// process after five seconds, because its clean-up may wait forever for something that is broken.
    /// </summary>
    /// <param name="hasPlayer">
    /// Whether a player uses this process and can close a message box. False for a server, with the option --seconds,
    /// and on a virtual display, for which scripts set an environment variable.
    /// </param>
    /// <param name="log">Path of the log file; null if there is none.</param>
    private static void OnCrash(object error, bool hasPlayer, string? log)
    {
        Log.Error($"#app# The game ends by an error: {error}");
        if (hasPlayer && !Startup.HasPicture)
        {
            StartProblem.Tell(error, log);
        }

        _lastWait = new Timer(static _ => Process.GetCurrentProcess().Kill(), null, TimeSpan.FromSeconds(5), Timeout.InfiniteTimeSpan);
    }

    /// <summary>Runs until the window closes. Returns the exit code.</summary>
    /// <param name="only">Null if the player may have several windows.</param>
    private static int Show(Options options, Terminal terminal, Func<bool> isDamaged, OneWindow? only)
    {
        LargeBlocks.ReturnWhenFreed();
        using var loop = new FrameLoop();
        var opened = new TaskCompletionSource<DesktopWindow>();
        var ending = new TaskCompletionSource();
        EndSignals.Listen(End);
        using var game = options.Show == null ? new RealGame(options) : null;
        using var early = new EarlyFrames(loop, stage => game?.Create(stage), Start, Task.WhenAny(game?.Shown ?? Task.CompletedTask, ending.Task));
        var placeFile = game != null && options is { Size: null, Screenshot: null } ? Path.Combine(game.Folder, "window") : null;
        Sdl.SetAppName(DesktopWindow.Name);
        Sdl.UseFirstClick();
        Sdl.IgnoreControllers();
        using var window = new DesktopWindow(options, loop, placeFile, early, only);
        window.Opened += () => game?.TellGraphics();
        opened.SetResult(window);
        if (Screens.FindProblem() is { } trouble)
        {
            Console.Error.WriteLine($"The game can't open its window: {trouble}");
            return 1;
        }

        if (isDamaged())
        {
            return 1;
        }

        window.Run();

        // From now on, a new start opens a new window.
        only?.Dispose();
        terminal.IsOver = true;
        return window.Succeeded && (terminal.Errors == 0 || !options.IsStrict) ? 0 : 1;

        void End(string why) => EndInFrame(why).Forget("#app# Ending");

        async Task EndInFrame(string why)
        {
            ending.TrySetResult();
            var ended = await opened.Task;
            loop.Main.Post(() => ended.End(why));
        }

        Task Start(Stage stage)
        {
            stage.QuitAsked += () => End("a screen asked for it");
            if (game == null)
            {
                options.Show!(stage);
                return Task.CompletedTask;
            }

            game.Start(stage);
            return CommandLine.Run(options.Commands);
        }
    }

    /// <summary>Runs until the process is asked to end. Returns the exit code.</summary>
    /// <param name="log">Path of the log file; null if there is none.</param>
    private static int Serve(Options options, string? log, Func<bool> isDamaged)
    {
        if (isDamaged())
        {
            return 1;
        }

        using var end = new ManualResetEventSlim();
        EndSignals.Listen(why =>
        {
            Log.Info($"#server# The server ends: {why}");
            end.Set();
        });
        var folder = DataFolders.Find(options);
        try
        {
            using var server = new EmbeddedServer(RealGame.MakeServerOptions(options, folder));
            Console.WriteLine($"Players join with {Name} --server {server.WebAddress}");
            Console.WriteLine(IPAddress.IsLoopback(options.Address)
                ? $"This works only on this machine. To let in others, {Addresses.Advice}"
                : $"A firewall or router between them and this machine must open "
                    + $"the TCP ports {options.Port} and {options.SocketPort}, and the UDP port {options.Port}");
            Console.WriteLine($"The players' data are in {folder}");
            Console.WriteLine($"The log is {log ?? "missing, because no file could be written"}");
            end.Wait();
            return 0;
        }
        catch (Exception error) when (error is SocketException or IOException)
        {
            var advice = ThisMachine.Has(options.Address) ? "" : $". To let in other machines, {Addresses.Advice}";
            Console.Error.WriteLine($"The server can't start at {options.Address}: {error.Message}{advice}");
            return 1;
        }
        catch (Exception error) when (error is DbException or UnauthorizedAccessException)
        {
            // For example, the disk is full, or the files belong to another user.
            Log.Error($"#server# The players' data in {folder} can't be used: {error.Message}");
            return 1;
        }
        finally
        {
            DataFolders.Leave(options, folder);
        }
    }
}
