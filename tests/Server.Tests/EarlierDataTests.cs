using System.Text;
using Kesh.Core.Amf3;
using Kesh.Runtime;
using Kesh.Server.Accounts;
using Kesh.Testing;

namespace Kesh.Server;

/// <summary>Tests the files that keep the players' data as they were before an update.</summary>
public sealed class EarlierDataTests : IDisposable
{
    private const string Name = "server.db";

    private static readonly string[] Players = ["anna", "boris", "vera"];

    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-").FullName;
    private readonly CapturedLog _log = new();

    /// <summary>Another program that is reading one of the files.</summary>
    private Database? _reader;

    private string DataFile => Path.Combine(_folder, Name);

    public void Dispose()
    {
        _reader?.Dispose();
        _log.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    [Fact]
    public void An_update_keeps_the_data_of_the_latest_two_versions_as_they_were()
    {
        Start("anna");
        Assert.Equal([Name], FindFiles());
        foreach (var version in new[] { 14, 16, 15 })
        {
            Age(version);
            Start($"player of version {version}");
        }

        Assert.Equal([Name, $"{Name}.version-15", $"{Name}.version-16"], FindFiles());

        // The file still has the earlier version's number, and only the players of that time.
        using var earlier = new Database($"{DataFile}.version-16");
        Assert.Equal((16, 2), (earlier.Get<long>("PRAGMA user_version"), earlier.Get<long>("SELECT count(*) FROM players")));
    }

    /// <summary>
    /// If the disk is full, the database reports an error. In this test, a damaged page that players don't need causes
    /// the error.
    /// </summary>
    [Theory]
    [InlineData("version-16")]
    [InlineData("version.new")]
    [InlineData(null)]
    public void Players_can_play_after_an_update_even_if_their_earlier_data_cannot_be_kept(string? blocked)
    {
        Start("anna");
        Age(16);
        if (blocked != null)
        {
            Directory.CreateDirectory($"{DataFile}.{blocked}");
        }
        else
        {
            AddDamagedPage();
        }

        Start("boris");
        Assert.Contains(_log.Lines, static line => line.Contains("couldn't be saved before their conversion", StringComparison.Ordinal));
        Assert.Equal([Name], FindFiles());
    }

    [Fact]
    public void If_the_data_are_damaged_at_an_update_the_copy_of_the_earlier_version_is_kept()
    {
        Start("anna");
        Age(16);
        new DataCopy(DataFile).Make(DateTimeOffset.UnixEpoch);
        File.WriteAllText(DataFile, "unreadable");
        Accounts.DataFile.ReplaceIfDamaged(DataFile);
        Start("boris");
        using var earlier = new Database($"{DataFile}.version-16");
        Assert.Equal((16, 1), (earlier.Get<long>("PRAGMA user_version"), earlier.Get<long>("SELECT count(*) FROM players")));
    }

    /// <summary>The server hasn't renewed the copy since the update, so the copy is older than the kept data.</summary>
    [Theory]
    [InlineData(false, 2)]
    [InlineData(true, 1)]
    public void If_the_data_are_damaged_soon_after_an_update_the_complete_data_of_the_earlier_version_stay_unless_they_are_damaged_too(
        bool isDamagedToo, int players)
    {
        Start("anna");
        Age(16);
        new DataCopy(DataFile).Make(DateTimeOffset.UtcNow.AddHours(-1));
        Start("boris");
        Age(16);
        Start("vera");
        File.WriteAllText(DataFile, "unreadable");
        if (isDamagedToo)
        {
            File.WriteAllText($"{DataFile}.version-16", "unreadable");
        }

        Accounts.DataFile.ReplaceIfDamaged(DataFile);
        using var earlier = new Database($"{DataFile}.version-16");
        Assert.Equal((16, players), (earlier.Get<long>("PRAGMA user_version"), earlier.Get<long>("SELECT count(*) FROM players")));
    }

    /// <summary>
    /// Anna is in the copy, which is older than the update. Boris has come since, and so is only in the data that were
    /// kept at the update. Vera has come after the update.
    /// </summary>
    /// <param name="trouble">See <see cref="Spoil(string)"/>.</param>
    [Theory]
    [InlineData(": unreadable", "anna boris")]
    [InlineData(": missing", "anna boris")]
    [InlineData(": empty, .copy: missing", "anna boris")]
    [InlineData(": missing, .copy: unreadable", "anna boris")]
    [InlineData(": unreadable, .version-16: unreadable", "anna")]
    [InlineData(": unreadable, .version-16: empty", "anna")]
    [InlineData(": unreadable, .version-16: without anna's record", "anna boris")]
    [InlineData(": without boris's record", "anna boris vera")]
    [InlineData(": missing, .copy: renewed", "anna boris vera")]
    [InlineData(": missing, .version-16: given a wrong time, .copy: renewed", "anna boris vera")]
    [InlineData(": missing, .version-16: given the copy's time", "anna boris")]
    [InlineData(": missing, .version-16: read by another program", "anna boris")]
    [InlineData(": unreadable, .copy: unreadable, .version-16: unreadable", "")]
    public void If_the_data_are_damaged_soon_after_an_update_players_continue_from_the_latest_backup(string trouble, string found)
    {
        Start("anna");
        Age(16);
        new DataCopy(DataFile).Make(DateTimeOffset.UtcNow.AddHours(-1));
        Start("boris");
        Age(16);
        Start("vera");
        Spoil(trouble);

        // The server is killed right after it has restored the data, and starts again.
        for (var start = 0; start < 2; start++)
        {
            Accounts.DataFile.ReplaceIfDamaged(DataFile);
            using var accounts = new AccountStore(DataFile);
            accounts.Repair();
            Assert.Equal(found, string.Join(' ', Players.Where((_, i) => accounts.Peek(1000 + i)?.GetString("name") == $"Name of {Players[i]}")));
        }
    }

    /// <summary>
    /// Only the first page of a file contains its version. The conversion adds 1 to the number of a stage, so a second
    /// one would be visible.
    /// </summary>
    /// <param name="trouble">See <see cref="Spoil(string)"/>.</param>
    [Theory]
    [InlineData(": without its first page")]
    [InlineData(": without its first page, .copy: without its first page")]
    [InlineData(": missing, .copy: without its first page, .version-4: unreadable")]
    [InlineData(": missing, .copy: missing, .version-4: without its first page")]
    public void Data_that_are_damaged_soon_after_an_update_are_converted_exactly_once(string trouble)
    {
        using (var earlier = new Database(DataFile))
        {
            DataSteps.Begin(earlier, 4);
            earlier.Run(
                "INSERT INTO players VALUES (1000, ?1, ?2)",
                new Amf { ["challenges"] = new Amf { ["1"] = new Amf { ["stages"] = new Amf { ["7"] = 1 } } } }.Encode(),
                Amf.NewArray().Encode());
        }

        new DataCopy(DataFile).Make(DateTimeOffset.UtcNow.AddHours(-1));
        Start();
        Spoil(trouble);
        Accounts.DataFile.ReplaceIfDamaged(DataFile);
        using var accounts = new AccountStore(DataFile);
        Assert.Equal(["8"], accounts.Find(1000)!.State["challenges"]["1"]["stages"].Content.Keys);
    }

    /// <summary>The players' letters name this date.</summary>
    [Fact]
    public void Data_that_are_restored_twice_have_the_same_date_both_times()
    {
        Start("anna");
        Age(16);
        Start();
        var date = new DateTime(2026, 5, 4, 3, 2, 1, DateTimeKind.Utc);
        File.SetLastWriteTimeUtc($"{DataFile}.version-16", date);
        for (var time = 0; time < 2; time++)
        {
            Spoil(": missing");
            Accounts.DataFile.ReplaceIfDamaged(DataFile);
            using var accounts = new AccountStore(DataFile);
            Assert.Equal(date, DateTime.UnixEpoch.AddSeconds(accounts.Find(1000)!.State.GetLong("restoredFrom")));
        }
    }

    /// <summary>The disk has room for the earlier data, but then not enough for the conversion.</summary>
    [Fact]
    public void Earlier_data_are_given_up_if_the_conversion_needs_their_room()
    {
        Start("anna");
        Age(14);
        using (var data = new Database(DataFile))
        {
            data.Run("DROP TABLE server");
            data.Rewrite();
            data.Run($"PRAGMA max_page_count = {data.Get<long>("PRAGMA page_count")}");
            using (Log.AddSink((_, line) =>
            {
                if (line.Contains("too full", StringComparison.Ordinal))
                {
                    data.Run("PRAGMA max_page_count = 1000");
                }
            }))
            {
                EarlierData.Convert(data, DataFile);
            }
        }

        Assert.Equal([Name], FindFiles());
        Start("anna");
        Assert.Equal([Name], FindFiles());
    }

    [Fact]
    public void Deleted_players_disappear_from_the_data_of_earlier_versions()
    {
        Start("anna", "boris");
        Age(15);
        Start();
        Age(16);
        DateTime[] times;
        using (var accounts = new AccountStore(DataFile))
        {
            // The next update deletes the older file, so a deletion must not change which one that is.
            File.SetLastWriteTimeUtc($"{DataFile}.version-15", DateTime.UnixEpoch);
            times = FindTimes();
            File.WriteAllText($"{DataFile}.version-9", "unreadable");
            File.WriteAllText($"{DataFile}.version.new", "boris");
            accounts.Delete(1001);
            accounts.WipeDeleted();
            Assert.True(new DataCopy(DataFile).WipeDeleted(DateTimeOffset.UnixEpoch));
        }

        Assert.Equal([Name, $"{Name}.copy", $"{Name}.version-15", $"{Name}.version-16"], FindFiles());
        Assert.Equal(times, FindTimes());
        Assert.All(FindFiles(), file =>
        {
            var text = Encoding.Latin1.GetString(File.ReadAllBytes(Path.Combine(_folder, file)));
            Assert.Contains("Name of anna", text, StringComparison.Ordinal);
            Assert.DoesNotContain("boris", text, StringComparison.Ordinal);
        });

        // If the owner returns to an earlier version, a new player must not get the id of the deleted one.
        using var earlier = new AccountStore($"{DataFile}.version-15");
        Assert.Equal(1002, earlier.FindOrCreate("vera", static _ => Amf.NewArray()).Uid);

        DateTime[] FindTimes() => [.. new[] { 15, 16 }.Select(version => File.GetLastWriteTimeUtc($"{DataFile}.version-{version}"))];
    }

    /// <summary>Starts the server and lets these players log in.</summary>
    private void Start(params string[] players)
    {
        using var accounts = new AccountStore(DataFile);
        foreach (var player in players)
        {
            accounts.FindOrCreate(player, uid => new Amf { ["uid"] = (int)uid, ["name"] = $"Name of {player}" });
        }
    }

    /// <summary>Marks the data as those of an earlier version.</summary>
    private void Age(int version)
    {
        using var data = new Database(DataFile);
        data.Run($"PRAGMA user_version = {version}");
    }

    private void AddDamagedPage()
    {
        long start;
        using (var data = new Database(DataFile))
        {
            data.Run("CREATE TABLE other AS SELECT 1");
            start = data.Get<long>("SELECT (rootpage - 1) * page_size FROM sqlite_master, pragma_page_size WHERE name = 'other'");
        }

        using var file = File.OpenWrite(DataFile);
        file.Position = start;
        file.Write(new byte[100]);
    }

    private IEnumerable<string> FindFiles() => Directory.GetFiles(_folder).Select(static file => Path.GetFileName(file)).Order(StringComparer.Ordinal);

    /// <param name="trouble">
    /// What has happened to the files. The parts are separated by commas, and each names a file's ending and what is
    /// wrong with it. The data file has no ending.
    /// </param>
    private void Spoil(string trouble)
    {
        foreach (var part in trouble.Split(", ").Select(static part => part.Split(": ")).Reverse())
        {
            Spoil(DataFile + part[0], part[1]);
        }
    }

    private void Spoil(string file, string what)
    {
        switch (what)
        {
            case "missing":
                File.Delete(file);
                break;
            case "renewed":
                new DataCopy(DataFile).Make(DateTimeOffset.UtcNow.AddHours(1));
                break;
            case "given a wrong time":
                File.SetLastWriteTimeUtc(file, DateTime.UtcNow.AddHours(2));
                break;
            case "given the copy's time":
                File.SetLastWriteTimeUtc(file, File.GetLastWriteTimeUtc(DataFile + ".copy"));
                break;
            case "read by another program":
                _reader = new Database(file, isOnlyRead: true);
                _reader.Run("BEGIN");
                _reader.Get<long>("SELECT count(*) FROM players");
                break;
            case "without its first page":
                var time = File.GetLastWriteTimeUtc(file);
                using (var data = File.OpenWrite(file))
                {
                    data.Write(new byte[4096]);
                }

                File.SetLastWriteTimeUtc(file, time);
                break;
            case "unreadable" or "empty":
                File.WriteAllText(file, what == "empty" ? "" : what);
                break;
            default:
                using (var data = new Database(file))
                {
                    var player = Array.FindIndex(Players, name => what.Contains(name, StringComparison.Ordinal));
                    data.Run("UPDATE players SET state = substr(state, 1, 3) WHERE uid = ?1", 1000L + player);
                }

                break;
        }
    }
}
