using System.Globalization;

namespace Kesh.Runtime;

/// <summary>
/// All that is logged, for those who look for a fault. Each line is on its way to the disk before the game goes on, so the
/// last one before a crash is there too. What the start before has written stays beside it.
/// </summary>
public sealed class LogFile : IDisposable
{
    /// <summary>Games that run side by side have a file each. Those beyond do without.</summary>
    private const int MostGames = 9;

    /// <summary>Nobody else may write it. Only on Windows would more keep readers out too.</summary>
    private static readonly FileShare Share = OperatingSystem.IsWindows() ? FileShare.Read : FileShare.None;

    private readonly FileStream _file;
    private readonly TimeProvider _clock;
    private readonly long _mostBytes;
    private readonly IDisposable _listening;
    private readonly Lock _gate = new();
    private StreamWriter? _writer;

    private LogFile(FileStream file, TimeProvider clock, long mostBytes)
    {
        (_file, _clock, _mostBytes) = (file, clock, mostBytes);
        _writer = new StreamWriter(file) { AutoFlush = true };
        try
        {
            SetAside();
        }
        catch
        {
            file.Dispose();
            throw;
        }

        _listening = Log.AddSink(Write);
    }

    public string Path => _file.Name;

    /// <summary>The place of the first game's file.</summary>
    public static string PathIn(string folder) => System.IO.Path.Combine(folder, "log.txt");

    /// <summary>Listens until it is disposed. None when nothing can be written there: a game needs no log.</summary>
    /// <param name="folder">Made when it is missing.</param>
    /// <param name="clock">For the time before each line.</param>
    /// <param name="mostBytes">A longer file begins anew.</param>
    public static LogFile? Open(string folder, TimeProvider clock, long mostBytes = 10_000_000)
    {
        for (var game = 1; game <= MostGames; game++)
        {
            var path = game == 1 ? PathIn(folder) : System.IO.Path.Combine(folder, $"log-{game}.txt");
            try
            {
                Directory.CreateDirectory(folder);
                return new LogFile(new FileStream(path, FileMode.OpenOrCreate, FileAccess.ReadWrite, Share), clock, mostBytes);
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                // Another game is writing it, or nobody may.
            }
        }

        return null;
    }

    public void Dispose()
    {
        _listening.Dispose();
        lock (_gate)
        {
            _writer = null;
            _file.Dispose();
        }
    }

    private void Write(LogLevel level, string line)
    {
        lock (_gate)
        {
            try
            {
                if (_writer != null && _file.Length > _mostBytes)
                {
                    SetAside();
                }

                _writer?.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{_clock.GetLocalNow():HH:mm:ss.fff} {Sign(level)} {line}"));
            }
            catch (IOException)
            {
                // The disk is full: the game goes on without.
                _writer = null;
            }
        }
    }

    /// <summary>The file's lines go into the one beside it, in place of older ones.</summary>
    private void SetAside()
    {
        if (_file.Length > 0)
        {
            _file.Position = 0;
            using (var before = File.Create(System.IO.Path.ChangeExtension(Path, ".before.txt")))
            {
                _file.CopyTo(before);
            }

            _file.SetLength(0);
        }
    }

    private static char Sign(LogLevel level) => level switch
    {
        LogLevel.Error => '!',
        LogLevel.Warning => '?',
        _ => ' ',
    };
}
