using System.Runtime.InteropServices;
using Kesh.Runtime;

namespace Kesh.Desktop;

/// <summary>
/// What of the log is told where the game was started. Developers see all of it; who only plays hears that something went
/// wrong, and where to read on.
/// </summary>
internal sealed partial class Terminal : IDisposable
{
    private const int Parent = -1;

    private readonly Options _options;
    private readonly bool _isPlayed;
    private readonly string? _file;
    private readonly IDisposable _listening;
    private int _errors;

    /// <param name="options">Those of the start.</param>
    /// <param name="isPlayed">It is the game itself, not a tool or a server.</param>
    /// <param name="file">Where the whole log is, if anywhere.</param>
    public Terminal(Options options, bool isPlayed, string? file)
    {
        (_options, _isPlayed, _file) = (options, isPlayed, file);
        _listening = Log.AddSink(Tell, options.IsDev ? LogLevel.Info : LogLevel.Warning);
    }

    public int Errors => _errors;

    /// <summary>That everything is taken down at the end is no news.</summary>
    public bool IsOver { get; set; }

    /// <summary>
    /// On Windows the game has no terminal of its own, so that none opens behind it: it writes into the one that it was
    /// started from. Call it before anything is written.
    /// </summary>
    public static void Join()
    {
        if (OperatingSystem.IsWindows())
        {
            _ = AttachConsole(Parent);
        }
    }

    public void Dispose() => _listening.Dispose();

    private void Tell(LogLevel level, string line)
    {
        var isFirst = level == LogLevel.Error && Interlocked.Increment(ref _errors) == 1;
        if (_options.IsDev ? !IsOver || level != LogLevel.Info : !_isPlayed || _options.IsStrict || _file == null)
        {
            Write(line);
        }
        else if (isFirst)
        {
            Write($"Something went wrong: {line.Split('\n')[0].TrimEnd()}. More stands in {_file}");
        }
    }

    private static void Write(string line)
    {
        try
        {
            Console.Error.WriteLine(line);
        }
        catch (IOException)
        {
            // The terminal was closed, and the game still has to end in order.
        }
    }

    [LibraryImport("kernel32")]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool AttachConsole(int process);
}
