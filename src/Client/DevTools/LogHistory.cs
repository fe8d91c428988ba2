using Kesh.Runtime;

namespace Kesh.Client.DevTools;

/// <param name="IsOfConsole">Whether the line is a command or its output.</param>
public readonly record struct LogLine(LogLevel Level, string Text, bool IsOfConsole);

/// <summary>Keeps the latest lines of the log.</summary>
public static class LogHistory
{
    /// <summary>
    /// Maximum length of all kept lines together, in characters. A longer text could be too large to upload.
    /// </summary>
    private const int MaxCharacters = 500_000;

    private static readonly Queue<LogLine> Lines = [];
    private static readonly Lock Gate = new();
    private static int _letters;

    /// <summary>
    /// Whether the current thread is logging output of the in-game console. Each thread has its own value, because
    /// several threads can log at the same time.
    /// </summary>
    [ThreadStatic]
    private static bool _isConsoleTelling;

    private static IDisposable? _listening;

    /// <summary>Number of lines since the start, including those that are no longer kept.</summary>
    public static long Count { get; private set; }

    public static string GetText()
    {
        lock (Gate)
        {
            return string.Join('\n', Lines.Select(static line => line.Text));
        }
    }

    /// <summary>Returns the latest lines, with the oldest of them first.</summary>
    /// <param name="count">Maximum number of lines.</param>
    /// <param name="onlyOfConsole">Whether to return only commands and their output.</param>
    public static LogLine[] GetLast(int count, bool onlyOfConsole = false)
    {
        lock (Gate)
        {
            return [.. Lines.Where(line => line.IsOfConsole || !onlyOfConsole).TakeLast(count)];
        }
    }

    /// <summary>Runs an action and marks everything that it logs as output of the in-game console.</summary>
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
