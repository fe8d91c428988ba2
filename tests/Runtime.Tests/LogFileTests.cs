/*
 * Checks LogFile by the files it leaves on disk. The tests open log files in a temporary folder,
 * write through the static Log, close the files and read them back. `Open` supplies the usual
 * settings, and `Read` checks the times and the first heading before lines are compared. Log
 * passes a line to all open log files, so tests running side by side would write into each other's
 * files.
 */
namespace Kesh.Runtime.Tests;

/// <summary>These tests run alone because all tests share the log.</summary>
[CollectionDefinition(nameof(LogFileTests), DisableParallelization = true)]
[Collection(nameof(LogFileTests))]
public sealed class LogFileTests : IDisposable
{
    private const string Heading = "version 7";

    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-log").FullName;

    [Fact]
    public void Later_starts_add_their_lines_to_the_log_file()
    {
        foreach (var start in new[] { "first", "second", "third" })
        {
            using (Open())
            {
                Log.Error($"{start} start");
            }

            // No log file is open here, so this line must be missing from the files.
            Log.Info("to nobody");
        }

        Assert.Equal(["first start", Heading, "second start", Heading, "third start"], Read("log.txt"));
    }

    [Fact]
    public void After_a_full_disk_the_log_continues_with_the_next_line_that_fits()
    {
        var disk = new SmallDisk(Path.Combine(_folder, "log.txt"));
        using (new LogFile(disk, TimeProvider.System, Heading, 1_000_000))
        {
            Log.Info("before");
            // Room limits a single write, not the whole file. The line needs 26 characters for the
            // time, 21 for the text and a line end, so a write of it stops after 30 bytes. The log
            // has to remove that piece, or `Read` would find it before "after".
            disk.Room = 30;
            Log.Info("this line doesn't fit");
            disk.Room = 1000;
            Log.Info("after");
        }

        Assert.Equal(["before", "after"], Read("log.txt"));
    }

    [Fact]
    public void Two_games_at_the_same_time_write_separate_log_files()
    {
        using (Open())
        using (Open())
        {
            Log.Info("both");
        }

        Assert.Equal(["both"], Read("log.txt"));
        Assert.Equal(["both"], Read("log-2.txt"));
    }

    [Fact]
    public void Log_files_stay_below_their_maximum_size()
    {
        using (Open(mostBytes: 1000))
        {
            for (var i = 0; i < 1000; i++)
            {
                Log.Info($"line {i}");
            }
        }

        // The thousand lines have more than 30,000 bytes, so old ones must have been dropped. 2100
        // leaves room for two files of about 1000 bytes.
        Assert.InRange(new DirectoryInfo(_folder).EnumerateFiles().Sum(static part => part.Length), 1, 2100);
        Assert.Equal("line 999", Read("log.txt")[^1]);
    }

    [Fact]
    public void Opening_a_log_file_returns_null_if_it_cannot_be_created()
    {
        // A file in the place of the folder prevents the log file's creation.
        File.WriteAllText(Path.Combine(_folder, "taken"), "");
        Assert.Null(LogFile.Open(Path.Combine(_folder, "taken"), TimeProvider.System, "heading"));
    }

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    private LogFile Open(long mostBytes = 1_000_000) => LogFile.Open(_folder, TimeProvider.System, Heading, mostBytes)!;

    /// <summary>Returns the lines after the heading without their times.</summary>
    private string[] Read(string name)
    {
        var lines = File.ReadAllLines(Path.Combine(_folder, name));
        Assert.All(lines, static line => Assert.Matches("^20[0-9]{2}-[01][0-9]-[0-3][0-9] [0-2][0-9]:", line));
        Assert.EndsWith($" {Heading}", lines[0]);
        // The time and the space after it take 26 characters. Headings of later starts stay in the
        // result, because only the first line is skipped.
        return [.. lines.Skip(1).Select(static line => line[26..])];
    }

    /// <summary>A file on a disk that has no room for all of a long line.</summary>
    private sealed class SmallDisk(string path) : FileStream(path, FileMode.Create, FileAccess.ReadWrite, FileShare.None, bufferSize: 0)
    {
        public int Room { get; set; } = 1000;

        public override void Write(ReadOnlySpan<byte> buffer)
        {
            base.Write(buffer[..Math.Min(buffer.Length, Room)]);
            if (buffer.Length > Room)
            {
                throw new IOException("No space left on device");
            }
        }
    }
}
