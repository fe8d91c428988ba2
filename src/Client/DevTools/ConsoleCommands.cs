using Kesh.Client.DevTools.Commands;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Debugging;
using Kesh.Core.Events;
using Kesh.Runtime;

namespace Kesh.Client.DevTools;

/// <summary>
/// The game's own commands. They are only there for developers; families of them stand in
/// <c>Commands/</c>. What a handler needs it asks for when it runs: the objects change with every login.
/// </summary>
public static class ConsoleCommands
{
    private const int LongestNotice = 120;

    private static readonly Dictionary<string, ConsoleBlock> CommandToBlock = [];
    private static Level? _container;
    private static Level? _mainContainer;

    /// <summary>Before the process has any objects: some tell of themselves when they are made.</summary>
    public static void Listen(MainThread main)
    {
        WatchValues.Start(main);
        LogHistory.Start();
    }

    /// <summary>Once, at the start of the process.</summary>
    public static void Register(Level container)
    {
        _container = container;
        _mainContainer = null;
        AllCommands.Register();
    }

    /// <summary>After every login.</summary>
    public static void RegisterMainInstallerContainer(Level container) => _mainContainer = container;

    /// <summary>
    /// <c>Add("add_soft", "…", (int amount) => …)</c>: the handler's parameters are what one types behind the name.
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
    /// What a command answers. The log has it as it is, and knows it for the console's; a single line also shows over the game.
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

    /// <summary>Why a command did nothing.</summary>
    /// <param name="reason">For whoever gave it.</param>
    /// <param name="details">For the log alone.</param>
    internal static void TellFailure(string reason, string details = "")
    {
        LogHistory.TellForConsole(() => Log.Error($"#console# {reason}{details}"));
        ShowNotice(reason);
    }

    public static ConsoleBlock GetBlock(string commandName) =>
        CommandToBlock.GetValueOrDefault(commandName) ?? new ConsoleBlock(ConsoleCategory.Dev, ConsoleSection.None);

    /// <summary>A service of the process.</summary>
    internal static T Get<T>()
        where T : notnull => (_container ?? throw new InvalidOperationException("The console has no game yet.")).Get<T>();

    /// <summary>A service that lives as long as the login.</summary>
    internal static T GetOfLogin<T>()
        where T : notnull => (_mainContainer ?? throw new InvalidOperationException("Nobody is logged in.")).Get<T>();

    /// <summary>Whoever wants to read more opens the log.</summary>
    private static void ShowNotice(string text)
    {
        if (!text.Contains('\n', StringComparison.Ordinal))
        {
            Streams.Raise(UiEvent.ShowNotification, text.Length > LongestNotice ? $"{text.AsSpan(0, LongestNotice)}…" : text);
        }
    }
}
