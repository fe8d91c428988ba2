namespace Kesh.Runtime.Tests;

/// <summary>Alone, since all tests share the log.</summary>
[CollectionDefinition(nameof(LogFileTests), DisableParallelization = true)]
[Collection(nameof(LogFileTests))]
public sealed class LogFileTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-log").FullName;

    [Fact]
    public void Each_start_has_a_new_file_and_leaves_the_last_one_beside_it()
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
    public void Games_side_by_side_write_files_of_their_own()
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
    public void A_long_evening_does_not_fill_the_disk()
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
    public void A_place_that_takes_no_file_is_no_reason_not_to_play()
    {
        File.WriteAllText(Path.Combine(_folder, "taken"), "");
        Assert.Null(LogFile.Open(Path.Combine(_folder, "taken"), TimeProvider.System));
    }

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    private LogFile Open(long mostBytes = 1_000_000) => LogFile.Open(_folder, TimeProvider.System, mostBytes)!;

    private string[] Read(string name) =>
        [.. File.ReadLines(Path.Combine(_folder, name)).Select(static line => line[15..])];
}
