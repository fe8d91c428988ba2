/*
 * Checks PersistentSettings with real files, where two objects on one path play two processes or a
 * restart. An object keeps its changes in memory and merges them into the file when it saves,
 * guarded by a lock file. PersistentSettings.Save only begins this work and Flush waits for its
 * end, so the helper `Save` calls both before a test reads the file again.
 */
using System.Collections.Concurrent;
using Kesh.Testing;

namespace Kesh.Runtime.Tests;

public sealed class PersistentSettingsTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-").FullName;

    /// <summary>
    /// The folder "new" doesn't exist at first, so saving has to create it.
    /// </summary>
    private string FilePath => Path.Combine(_folder, "new", "settings.json");

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public void Only_saved_values_survive_a_restart()
    {
        var settings = new PersistentSettings(FilePath);
        settings.SetInt("int", -5);
        settings.SetFloat("float", 0.1f);
        settings.SetString("text", "ä|;\n");
        settings.SetString("gone", "x");
        settings.DeleteKey("gone");
        Save(settings);
        // This change isn't saved, so the next object must still read -5.
        settings.SetInt("int", 6);

        var next = new PersistentSettings(FilePath);
        Assert.Equal((-5, 0.1f, "ä|;\n"), (next.GetInt("int"), next.GetFloat("float"), next.GetString("text")));
        Assert.False(next.HasKey("gone"));
        Assert.Equal(3, next.GetInt("text", 3));
        next.DeleteAll();
        Save(next);
        Assert.False(new PersistentSettings(FilePath).HasKey("int"));
    }

    /// <summary>
    /// The contents are an empty file, one that is cut off, JSON that isn't an object, and values
    /// that aren't valid strings. A number without quotes counts as damage, too. Loading must not
    /// throw, and the next save must replace the file.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("{\"count\":\"1\",")]
    [InlineData("[1]")]
    [InlineData("null")]
    [InlineData("{\"count\":null}")]
    [InlineData("{\"count\":1}")]
    [InlineData("{\"count\":\"\\ud83c\"}")] // half of a character
    public void A_damaged_settings_file_counts_as_missing(string content)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(FilePath)!);
        File.WriteAllText(FilePath, content);
        using var log = new CapturedLog();
        var settings = new PersistentSettings(FilePath);
        Assert.False(settings.HasKey("count"));
        settings.SetInt("count", 2);
        Save(settings);
        Assert.Equal(2, new PersistentSettings(FilePath).GetInt("count"));
    }

    [Fact]
    public void Settings_that_cannot_be_written_are_logged_and_saved_the_next_time()
    {
        var settings = new PersistentSettings(FilePath);
        settings.SetInt("count", 1);
        // Saving needs this name for a file of its own, so a folder there makes it fail.
        Directory.CreateDirectory(FilePath + ".new");
        var lines = new ConcurrentQueue<string>();
        using (Log.AddSink((_, line) => lines.Enqueue(line)))
        {
            Save(settings);
            Assert.Single(lines, line => line.Contains(FilePath, StringComparison.Ordinal));
        }

        Directory.Delete(FilePath + ".new");
        // Nothing was set since the failure, so the change must still be waiting to be saved.
        Save(settings);
        Assert.Equal(1, new PersistentSettings(FilePath).GetInt("count"));
    }

    [Fact]
    public void Two_processes_that_start_together_agree_on_a_new_value()
    {
        var (first, second) = (new PersistentSettings(FilePath), new PersistentSettings(FilePath));
        second.SetInt("count", 1);
        Assert.Equal("a", first.GetOrKeep("id", static () => "a"));
        // The file already has "a", so the second object must drop its own "b". The call also
        // writes the count, which was set without a save.
        Assert.Equal("a", second.GetOrKeep("id", static () => "b"));
        var next = new PersistentSettings(FilePath);
        Assert.Equal(("a", 1), (next.GetString("id"), next.GetInt("count")));
        Assert.Equal([FilePath, FilePath + ".lock"], Directory.GetFiles(Path.GetDirectoryName(FilePath)!).Order());
    }

    [Fact]
    public void A_value_that_another_process_has_created_stays_even_if_a_save_is_running()
    {
        var (first, second) = (new PersistentSettings(FilePath), new PersistentSettings(FilePath));
        first.GetOrKeep("id", static () => "a");
        // Holds the lock like a process in the middle of a save. FileMode.Open needs an existing
        // lock file, which the first object's GetOrKeep has left behind.
        var others = new FileStream(FilePath + ".lock", FileMode.Open, FileAccess.ReadWrite, FileShare.None);
        second.SetInt("count", 1);
        second.Save();
        // The function lets go of the lock while the second object's save is still waiting for it.
        // Its "b" must then give way to the "a" in the file, whichever of the two writes goes
        // first.
        var id = second.GetOrKeep("id", () =>
        {
            others.Dispose();
            return "b";
        });
        Assert.Equal(("a", "a"), (id, new PersistentSettings(FilePath).GetString("id")));
    }

    [Fact]
    public void Saving_keeps_the_changes_of_other_processes()
    {
        var first = new PersistentSettings(FilePath);
        first.SetInt("both", 1);
        first.SetInt("gone", 1);
        Save(first);
        var second = new PersistentSettings(FilePath);
        second.SetInt("second", 2);
        second.DeleteKey("gone");
        Save(second);
        // The first object still has "gone" from its own save. It must write just what it has
        // changed since then, or the deleted key would come back.
        first.SetInt("first", 1);
        Save(first);
        var next = new PersistentSettings(FilePath);
        Assert.Equal((1, 1, 2, 0), (next.GetInt("both"), next.GetInt("first"), next.GetInt("second"), next.GetInt("gone")));
    }

    [Fact]
    public void Saving_does_not_block_the_game_while_another_process_has_the_file()
    {
        var settings = new PersistentSettings(FilePath);
        settings.SetInt("count", 1);
        Save(settings);
        using (new FileStream(FilePath + ".lock", FileMode.Open, FileAccess.ReadWrite, FileShare.None))
        {
            settings.SetInt("count", 2);
            settings.Save();
            // Save has returned although the lock is taken, and its work goes on once the using
            // has released it.
            Assert.False(settings.Saved.IsCompleted);
        }

        settings.Flush();
        Assert.Equal(2, new PersistentSettings(FilePath).GetInt("count"));
    }

    private static void Save(PersistentSettings settings)
    {
        settings.Save();
        settings.Flush();
    }
}
