using Kesh.Client.DevTools.Commands;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Debugging;
using Kesh.Core.Events;
using Kesh.Runtime;

namespace Kesh.Client.DevTools;

/// <summary>
/// The game's own commands, which exist only for developers. Nearly all are in <c>Commands/</c>. A command must look up
/// the login's services each time it runs, because a new login creates new ones.
/// </summary>
public static class ConsoleCommands
{
    private const int LongestNotice = 120;

    private static readonly Dictionary<string, ConsoleBlock> CommandToBlock = [];
    private static Level? _container;
    private static Level? _mainContainer;
    private static IDisposable? _restarting;

    /// <summary>
    /// Starts to collect the log and watched values. Call it before the services of the process are created, because
    /// some of them report values at once.
    /// </summary>
    public static void Listen(MainThread main)
    {
        WatchValues.Start(main);
        LogHistory.Start();
    }

    /// <summary>
    /// Adds the commands in <c>Commands/</c>. They get the services of the process from the container.
    /// </summary>
    public static void Register(Level container)
    {
        _container = container;
        _mainContainer = null;
        AllCommands.Register();
        _restarting?.Dispose();
        _restarting = Streams.Subscribe<string>(
            EditorEvent.RestartAndRunCommand, static command => CommandLine.Run(["reload", command]).Forget($"#console# {command}"));
    }

    /// <summary>Sets the container with the services of the current login.</summary>
    public static void RegisterMainInstallerContainer(Level container) => _mainContainer = container;

    /// <summary>
    /// Adds a command. The parameters of the handler are the command's arguments, as in <c>(int amount) => …</c>.
    /// </summary>
    public static void Add(
        string command,
        string description,
        Delegate method,
        ConsoleCategory category = ConsoleCategory.Dev,
        ConsoleSection section = ConsoleSection.None)
    {
        CommandToBlock[command] = new ConsoleBlock(category, section);
        DebugLogConsole.AddCommand(command, description, method);
    }

    /// <summary>
    /// Writes the result of a command to the log and marks it as output of the in-game console. If it is a single line,
    /// it also appears over the game.
    /// </summary>
    public static void Tell(params IReadOnlyCollection<string> lines)
    {
        LogHistory.TellForConsole(() =>
        {
            foreach (var line in lines)
            {
                Log.Info(line);
            }
        });
        if (lines.Count == 1)
        {
            ShowNotice(lines.First());
        }
    }

    /// <summary>Reports why a command failed.</summary>
    /// <param name="reason">The text to show.</param>
    /// <param name="details">More details, which only go into the log.</param>
    internal static void TellFailure(string reason, string details = "")
    {
        LogHistory.TellForConsole(() => Log.Error($"#console# {reason}{details}"));
        ShowNotice(reason);
    }

    public static ConsoleBlock GetBlock(string commandName) =>
        CommandToBlock.GetValueOrDefault(commandName) ?? new ConsoleBlock(ConsoleCategory.Dev, ConsoleSection.None);

    /// <summary>Returns a service of the process.</summary>
    internal static T Get<T>()
        where T : notnull => (_container ?? throw new InvalidOperationException("The console has no game yet.")).Get<T>();

    /// <summary>Returns a service of the current login.</summary>
    internal static T GetOfLogin<T>()
        where T : notnull => (_mainContainer ?? throw new InvalidOperationException("Nobody is logged in.")).Get<T>();

    /// <summary>
    /// Shows a text over the game, shortened if necessary. Does nothing if the text has several lines.
    /// </summary>
    private static void ShowNotice(string text)
    {
        if (!text.Contains('\n', StringComparison.Ordinal))
        {
            Streams.Raise(UiEvent.ShowNotification, text.Length > LongestNotice ? $"{text.AsSpan(0, LongestNotice)}…" : text);
        }
    }
}
