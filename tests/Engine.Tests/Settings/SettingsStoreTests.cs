/*
 * Checks that settings survive in a JSON file and that trouble with this file costs neither the
 * program nor the values in memory. Changes stay in memory until Flush or Dispose writes them, so
 * the tests open a second store on the same path to see what has really been saved. Each test has
 * its own folder.
 */
using Kesh.Engine.Settings;
using Kesh.Testing;

namespace Kesh.Engine.Tests.Settings;

public sealed class SettingsStoreTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-settings").FullName;

    /// <summary>
    /// The folder "deep" doesn't exist at first, so the store has to create it when it writes.
    /// </summary>
    private string FilePath => Path.Combine(_folder, "deep", "settings.json");

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public void Values_outlive_the_store_once_they_are_flushed()
    {
        var store = new SettingsStore(FilePath);
        store.SetInt("count", -7);
        store.SetFloat("volume", 0.1f);
        store.SetText("name", "Ünït \"1\"\n");
        store.Flush();
        // This comes after the flush and is not written, so the second store still finds -7.
        store.SetInt("count", 8);

        var again = new SettingsStore(FilePath);
        Assert.Equal((-7, 0.1f, "Ünït \"1\"\n"), (again.GetInt("count"), again.GetFloat("volume"), again.GetText("name")));
        // A text that is no number gives the default, just like a missing key.
        Assert.Equal((3, 3, "x", true), (again.GetInt("name", 3), again.GetInt("gone", 3), again.GetText("gone", "x"), again.Has("name")));

        again.Delete("name");
        again.Flush();
        Assert.False(new SettingsStore(FilePath).Has("name"));
        again.DeleteAll();
        // There is no Flush after DeleteAll, so it is Dispose that writes the change.
        again.Dispose();
        Assert.False(new SettingsStore(FilePath).Has("count"));
    }

    [Theory]
    [InlineData("")]
    [InlineData("{\"count\":\"1\",")]
    [InlineData("[1]")]
    [InlineData("null")]
    public void A_broken_file_starts_afresh(string content)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(FilePath)!);
        File.WriteAllText(FilePath, content);
        using var log = new CapturedLog();
        using (var store = new SettingsStore(FilePath))
        {
            // Even the value before the place where the text breaks off is not used.
            Assert.False(store.Has("count"));
            store.SetInt("count", 2);
        }

        Assert.Equal(2, new SettingsStore(FilePath).GetInt("count"));
    }

    [Fact]
    public void What_cannot_be_written_is_logged_and_kept_for_the_next_time()
    {
        var store = new SettingsStore(FilePath);
        store.SetInt("count", 1);
        // A folder at the path of the file makes writing fail.
        Directory.CreateDirectory(FilePath);
        using (var log = new CapturedLog())
        {
            store.Flush();
            Assert.Single(log.Lines);
        }

        Directory.Delete(FilePath);
        // No value was set in between, so the failed flush must have left the change marked as
        // unsaved.
        store.Flush();
        Assert.Equal(1, new SettingsStore(FilePath).GetInt("count"));
    }
}
