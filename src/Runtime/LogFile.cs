using System.Globalization;
using System.Text;

namespace Kesh.Runtime;

/// <summary>
/// Writes the log to a file, for finding faults. Each line is passed to the operating system at once, so that the file
/// also contains the last line before a crash. Later starts add their lines. When the file is full, its lines move to a
/// second file.
/// </summary>
public sealed class LogFile : IDisposable
{
    /// <summary>Maximum number of games that can run side by side and have a log file each.</summary>
    private const int MaxGames = 9;

    /// <summary>
    /// Keeps other games from writing to the file. On Windows, Read is enough for this, so other programs can still
    /// read the log. Other systems need None.
    /// </summary>
    private static readonly FileShare Share = OperatingSystem.IsWindows() ? FileShare.Read : FileShare.None;

    private readonly FileStream _file;
    private readonly TimeProvider _clock;
    private readonly string _heading;
    private readonly long _mostBytes;
    private readonly IDisposable _listening;
    private readonly Lock _gate = new();

    /// <param name="file">An open file without a buffer.</param>
    /// <inheritdoc cref="Open"/>
    internal LogFile(FileStream file, TimeProvider clock, string heading, long mostBytes)
    {
        (_file, _clock, _heading, _mostBytes) = (file, clock, heading, mostBytes);
        WriteLine(LogLevel.Info, _heading);
        _listening = Log.AddSink(Write);
    }

    public string Path => _file.Name;

    /// <summary>Returns the path of the file that the first running game uses.</summary>
    public static string PathIn(string folder) => System.IO.Path.Combine(folder, "log.txt");

    /// <summary>
    /// Opens a file that receives all log lines until it is disposed. Returns null if no file can be written, because a
    /// game can run without a log.
    /// </summary>
    /// <param name="folder">The folder for the files. It is created if it is missing.</param>
    /// <param name="clock">Provides the time for each line.</param>
    /// <param name="heading">First line of each start and each file, such as the version of the game.</param>
    /// <param name="mostBytes">
    /// Maximum size in bytes. The lines of a longer file move to the second file, which loses its older ones.
    /// </param>
    public static LogFile? Open(string folder, TimeProvider clock, string heading, long mostBytes = 10_000_000)
    {
        for (var game = 1; game <= MaxGames; game++)
        {
            var path = game == 1 ? PathIn(folder) : System.IO.Path.Combine(folder, $"log-{game}.txt");
            try
            {
                Directory.CreateDirectory(folder);
                return new LogFile(new FileStream(path, FileMode.OpenOrCreate, FileAccess.ReadWrite, Share, bufferSize: 0), clock, heading, mostBytes);
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                // Try the next file name, because another game uses this file or it can't be written.
            }
        }

        return null;
    }

    public void Dispose()
    {
        _listening.Dispose();
        lock (_gate)
        {
            _file.Dispose();
        }
    }

    private void Write(LogLevel level, string line)
    {
        lock (_gate)
        {
            // Another thread may still have this log as a listener when it is disposed.
            if (!_file.CanWrite)
            {
                return;
            }

            try
            {
                if (_file.Length > _mostBytes)
                {
                    SetAside();
                }

                WriteLine(level, line);
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                // The disk can't be used at all. The game continues without a log.
            }
        }
    }

    /// <summary>
    /// Adds a line. If that fails, for example on a full disk, the line is lost. There may be room again for the next
    /// one.
    /// </summary>
    private void WriteLine(LogLevel level, string line)
    {
        var text = string.Create(CultureInfo.InvariantCulture, $"{_clock.GetLocalNow():yyyy-MM-dd HH:mm:ss.fff} {Sign(level)} {line}{Environment.NewLine}");
        var end = _file.Length;
        try
        {
            _file.Position = end;
            _file.Write(Encoding.UTF8.GetBytes(text));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // Remove the part of the line that has found room.
            _file.SetLength(end);
        }
    }

    /// <summary>
    /// Moves all lines to the second file, as far as the disk has room for them. Then writes the heading into the first
    /// file.
    /// </summary>
    private void SetAside()
    {
        try
        {
            _file.Position = 0;
            using var before = PatientFile.Open(System.IO.Path.ChangeExtension(Path, ".before.txt"), FileMode.Create, FileAccess.Write, FileShare.Read);
            _file.CopyTo(before);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // Give up the lines that can't be moved. Otherwise the file would grow without a limit.
        }

        _file.SetLength(0);
        WriteLine(LogLevel.Info, _heading);
    }

    private static char Sign(LogLevel level) => level switch
    {
        LogLevel.Error => '!',
        LogLevel.Warning => '?',
        _ => ' ',
    };
}
