namespace Kesh.Runtime.Tests;

public sealed class PersistentSettingsTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-").FullName;

    private string File => Path.Combine(_folder, "new", "settings.json");

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public void Values_outlive_the_process_once_saved()
    {
        var settings = new PersistentSettings(File);
        settings.SetInt("int", -5);
        settings.SetFloat("float", 0.25f);
        settings.SetString("text", "ä|;\n");
        settings.SetString("gone", "x");
        settings.DeleteKey("gone");
        settings.Save();
        settings.SetInt("int", 6);

        var next = new PersistentSettings(File);
        Assert.Equal((-5, 0.25f, "ä|;\n"), (next.GetInt("int"), next.GetFloat("float"), next.GetString("text")));
        Assert.False(next.HasKey("gone"));
        Assert.Equal(3, next.GetInt("text", 3));
    }

    [Fact]
    public void A_damaged_file_counts_as_none()
    {
        new PersistentSettings(File).Save();
        System.IO.File.WriteAllText(File, "{\"a\":");
        using var quiet = Log.AddSink((_, _) => { });
        Assert.False(new PersistentSettings(File).HasKey("a"));
    }
}
