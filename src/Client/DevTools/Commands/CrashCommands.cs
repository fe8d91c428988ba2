namespace Kesh.Client.DevTools.Commands;

/// <summary>Commands that cause errors, to test how they are handled. The last two end the process at once.</summary>
internal static class CrashCommands
{
    public static void Register()
    {
        Add("crash_engine", "throw exception", static () => throw new InvalidOperationException("A developer wanted this exception."));
        Add("crash_native", "crash native", static () => Environment.FailFast("A developer wanted this crash."));
        Add("crash_native_fatal", "crash with fatal error", static () => Environment.FailFast("A developer wanted this fatal error."));
    }

    private static void Add(string name, string help, Action crash) =>
        ConsoleCommands.Add(name, help, crash, ConsoleCategory.Common, ConsoleSection.Tools);
}
