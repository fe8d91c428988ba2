namespace Kesh.Runtime.Tests;

/// <summary>These tests run alone because all tests share the log.</summary>
[CollectionDefinition(nameof(LogFileTests), DisableParallelization = true)]
[Collection(nameof(LogFileTests))]
public sealed class LogFileTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-log").FullName;

    [Fact]
    public void Each_start_writes_a_new_log_file_and_keeps_the_previous_one()
    {
        using (Open())
        {
            Log.Info("one");
            Log.Error("two");
        }

        Log.Info("to nobody");
        using (Open())
        {
            Log.Info("three");
        }

        Assert.Equal(["one", "two"], Read("log.before.txt"));
        Assert.Equal(["three"], Read("log.txt"));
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

        Assert.InRange(new DirectoryInfo(_folder).EnumerateFiles().Sum(static part => part.Length), 1, 2100);
        Assert.Equal("line 999", Read("log.txt")[^1]);
    }

    [Fact]
    public void Opening_a_log_file_returns_null_if_it_cannot_be_created()
    {
        File.WriteAllText(Path.Combine(_folder, "taken"), "");
        Assert.Null(LogFile.Open(Path.Combine(_folder, "taken"), TimeProvider.System, "heading"));
    }

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    private LogFile Open(long mostBytes = 1_000_000) => LogFile.Open(_folder, TimeProvider.System, "version 7", mostBytes)!;

    /// <summary>Returns the lines after the heading without their times.</summary>
    private string[] Read(string name)
    {
        var lines = File.ReadAllLines(Path.Combine(_folder, name));
        Assert.All(lines, static line => Assert.Matches("^20[0-9]{2}-[01][0-9]-[0-3][0-9] [0-2][0-9]:", line));
        Assert.EndsWith(" version 7", lines[0]);
        return [.. lines.Skip(1).Select(static line => line[26..])];
    }
}
