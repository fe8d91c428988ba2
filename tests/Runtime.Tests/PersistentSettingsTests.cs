using Kesh.Testing;

namespace Kesh.Runtime.Tests;

public sealed class PersistentSettingsTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-").FullName;

    private string FilePath => Path.Combine(_folder, "new", "settings.json");

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public void Values_outlive_the_process_once_saved()
    {
        var settings = new PersistentSettings(FilePath);
        settings.SetInt("int", -5);
        settings.SetFloat("float", 0.1f);
        settings.SetString("text", "ä|;\n");
        settings.SetString("gone", "x");
        settings.DeleteKey("gone");
        settings.Save();
        settings.SetInt("int", 6);

        var next = new PersistentSettings(FilePath);
        Assert.Equal((-5, 0.1f, "ä|;\n"), (next.GetInt("int"), next.GetFloat("float"), next.GetString("text")));
        Assert.False(next.HasKey("gone"));
        Assert.Equal(3, next.GetInt("text", 3));
        next.DeleteAll();
        next.Save();
        Assert.False(new PersistentSettings(FilePath).HasKey("int"));
    }

    [Theory]
    [InlineData("")]
    [InlineData("{\"count\":\"1\",")]
    [InlineData("[1]")]
    [InlineData("null")]
    public void A_damaged_file_counts_as_none(string content)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(FilePath)!);
        File.WriteAllText(FilePath, content);
        using var log = new CapturedLog();
        var settings = new PersistentSettings(FilePath);
        Assert.False(settings.HasKey("count"));
        settings.SetInt("count", 2);
        settings.Save();
        Assert.Equal(2, new PersistentSettings(FilePath).GetInt("count"));
    }

    [Fact]
    public void What_cannot_be_written_is_logged_and_kept_for_the_next_time()
    {
        var settings = new PersistentSettings(FilePath);
        settings.SetInt("count", 1);
        Directory.CreateDirectory(FilePath + ".new");
        using (var log = new CapturedLog())
        {
            settings.Save();
            Assert.Single(log.Lines);
        }

        Directory.Delete(FilePath + ".new");
        settings.Save();
        Assert.Equal(1, new PersistentSettings(FilePath).GetInt("count"));
    }

    [Fact]
    public void Two_processes_that_begin_at_once_keep_the_same()
    {
        var (first, second) = (new PersistentSettings(FilePath), new PersistentSettings(FilePath));
        second.SetInt("count", 1);
        Assert.Equal("a", first.GetOrKeep("id", static () => "a"));
        Assert.Equal("a", second.GetOrKeep("id", static () => "b"));
        var next = new PersistentSettings(FilePath);
        Assert.Equal(("a", 1), (next.GetString("id"), next.GetInt("count")));
        Assert.Single(Directory.GetFiles(Path.GetDirectoryName(FilePath)!));
    }
}
