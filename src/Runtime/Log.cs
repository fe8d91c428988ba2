using System.Text.Json.Nodes;

namespace Kesh.Runtime;

public enum LogLevel { Info, Warning, Error }

/// <summary>
/// The log. Each line goes to all sinks, such as a file, that accept its level. Without sinks, warnings and errors go
/// to standard error.
/// </summary>
public static class Log
{
    /// <summary>Mark after which a line of the log names a watched value, as JSON.</summary>
    public const string WatchMark = "CPAPI:";

    private static volatile Sink[] _sinks = [];
    private static readonly Lock Gate = new();

    /// <summary>
    /// Whether any sink wants lines of level Info. Lets callers skip texts that are expensive to build.
    /// </summary>
    public static bool IsNewsHeard
    {
        get
        {
            foreach (var sink in _sinks)
            {
                if (sink.From == LogLevel.Info)
                {
                    return true;
                }
            }

            return false;
        }
    }

    public static void Info(string line) => Write(LogLevel.Info, line);

    /// <summary>Writes an interpolated text, which is built only if a sink wants it.</summary>
    public static void Info(ref NewsText line)
    {
        if (IsNewsHeard)
        {
            Write(LogLevel.Info, line.ToStringAndClear());
        }
    }

    public static void Warning(string line) => Write(LogLevel.Warning, line);

    public static void Error(string line) => Write(LogLevel.Error, line);

    public static void Error(string line, Exception error) => Write(LogLevel.Error, $"{line}: {error}");

    /// <summary>
    /// Writes the new value of something that developers can watch, such as the window on top. The game's console finds
    /// it by the mark.
    /// </summary>
    public static void Watch(string name, object? value) =>
        Info($"{name} : {value}\n{WatchMark}{new JsonObject { ["cmd"] = "Watch", ["name"] = name }.ToJsonString()}");

    /// <summary>Adds a sink until the result is disposed.</summary>
    /// <param name="listener">Receives the lines, on the thread that writes them.</param>
    /// <param name="from">The lowest level that the sink receives.</param>
    public static IDisposable AddSink(Action<LogLevel, string> listener, LogLevel from = LogLevel.Info)
    {
        var sink = new Sink(listener, from);
        lock (Gate)
        {
            _sinks = [.. _sinks, sink];
        }

        return sink;
    }

    private static void Write(LogLevel level, string line)
    {
        var sinks = _sinks;
        if (sinks.Length == 0)
        {
            if (level != LogLevel.Info)
            {
                Console.Error.WriteLine(line);
            }

            return;
        }

        foreach (var sink in sinks)
        {
            if (level >= sink.From)
            {
                sink.Listener(level, line);
            }
        }
    }

    private sealed class Sink(Action<LogLevel, string> listener, LogLevel from) : IDisposable
    {
        public Action<LogLevel, string> Listener => listener;

        public LogLevel From => from;

        public void Dispose()
        {
            lock (Gate)
            {
                var at = Array.IndexOf(_sinks, this);
                if (at >= 0)
                {
                    _sinks = [.. _sinks[..at], .. _sinks[(at + 1)..]];
                }
            }
        }
    }
}
