namespace Kesh.Runtime;

public enum LogLevel { Info, Warning, Error }

/// <summary>The one log. Lines go to every sink; without sinks warnings and errors go to standard error.</summary>
public static class Log
{
    private static volatile Action<LogLevel, string>[] _sinks = [];
    private static readonly Lock Gate = new();

    public static void Info(string line) => Write(LogLevel.Info, line);

    public static void Warning(string line) => Write(LogLevel.Warning, line);

    public static void Error(string line) => Write(LogLevel.Error, line);

    public static void Error(string line, Exception error) => Write(LogLevel.Error, $"{line}: {error}");

    /// <summary>Adds a sink until the result is disposed. Sinks may be called from any thread.</summary>
    public static IDisposable AddSink(Action<LogLevel, string> sink)
    {
        lock (Gate)
        {
            _sinks = [.. _sinks, sink];
        }

        return new Subscription(sink);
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
            sink(level, line);
        }
    }

    private sealed class Subscription(Action<LogLevel, string> sink) : IDisposable
    {
        public void Dispose()
        {
            lock (Gate)
            {
                var at = Array.IndexOf(_sinks, sink);
                if (at >= 0)
                {
                    _sinks = [.. _sinks[..at], .. _sinks[(at + 1)..]];
                }
            }
        }
    }
}
