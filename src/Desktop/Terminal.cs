using System.Runtime.InteropServices;
using Kesh.Runtime;

namespace Kesh.Desktop;

/// <summary>
/// Writes log lines to the terminal from which the game was started. Developers see all of them while the game runs.
/// While there is a log file, players only see that something went wrong and where the file is.
/// </summary>
internal sealed partial class Terminal : IDisposable
{
    private const int Parent = -1;

    private readonly Options _options;
    private readonly bool _isPlayed;
    private readonly string? _file;
    private readonly IDisposable _listening;
    private int _errors;

    /// <param name="isPlayed">Whether this is the game itself, not a tool or a server.</param>
    /// <param name="file">Path of the log file; null if there is none.</param>
    public Terminal(Options options, bool isPlayed, string? file)
    {
        (_options, _isPlayed, _file) = (options, isPlayed, file);
        _listening = Log.AddSink(Tell, options.IsDev ? LogLevel.Info : LogLevel.Warning);
    }

    public int Errors => _errors;

    /// <summary>Whether the game is closing. From then on, developers only see warnings and errors.</summary>
    public bool IsOver { get; set; }

    /// <summary>
    /// Connects the game with the terminal from which it was started. Needed on Windows, where the game has no terminal
    /// of its own. Call it before anything is written.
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
            // The terminal was closed. The game must still end properly.
        }
    }

    [LibraryImport("kernel32")]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool AttachConsole(int process);
}
