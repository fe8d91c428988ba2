using Kesh.Runtime;

namespace Kesh.Client.DevTools;

/// <param name="Level">How bad it is.</param>
/// <param name="Text">As it was logged.</param>
/// <param name="IsOfConsole">A command, or what it has answered.</param>
public readonly record struct LogLine(LogLevel Level, string Text, bool IsOfConsole);

/// <summary>What the log has told last, for whoever looks for a fault.</summary>
public static class LogHistory
{
    /// <summary>Servers take texts of up to a megabyte, and a letter may need two bytes.</summary>
    private const int MaxCharacters = 500_000;

    private static readonly Queue<LogLine> Lines = [];
    private static readonly Lock Gate = new();
    private static int _letters;

    /// <summary>Lines are kept at once, on the thread that logs them.</summary>
    [ThreadStatic]
    private static bool _isConsoleTelling;

    private static IDisposable? _listening;

    /// <summary>Of all lines since the start, also of those that are forgotten.</summary>
    public static long Count { get; private set; }

    public static string GetText()
    {
        lock (Gate)
        {
            return string.Join('\n', Lines.Select(static line => line.Text));
        }
    }

    /// <summary>The newest ones, the oldest of them first.</summary>
    /// <param name="count">How many at most.</param>
    /// <param name="onlyOfConsole">Leaves out what the game tells by itself.</param>
    public static LogLine[] GetLast(int count, bool onlyOfConsole = false)
    {
        lock (Gate)
        {
            return [.. Lines.Where(line => line.IsOfConsole || !onlyOfConsole).TakeLast(count)];
        }
    }

    /// <summary>What is logged meanwhile is the console's.</summary>
    internal static void TellForConsole(Action tell)
    {
        _isConsoleTelling = true;
        try
        {
            tell();
        }
        finally
        {
            _isConsoleTelling = false;
        }
    }

    internal static void Start()
    {
        _listening?.Dispose();
        _listening = Log.AddSink(Keep);
    }

    private static void Keep(LogLevel level, string line)
    {
        line = line.Length > MaxCharacters ? line[..MaxCharacters] : line;
        lock (Gate)
        {
            Count++;
            Lines.Enqueue(new LogLine(level, line, _isConsoleTelling));
            _letters += line.Length + 1;
            while (_letters > MaxCharacters && Lines.Count > 1)
            {
                _letters -= Lines.Dequeue().Text.Length + 1;
            }
        }
    }
}
