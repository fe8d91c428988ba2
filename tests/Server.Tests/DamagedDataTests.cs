using System.Diagnostics;
using System.Text;
using Kesh.Core.Amf3;
using Kesh.Runtime;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Leaders;
using Kesh.Testing;
using Microsoft.Data.Sqlite;

namespace Kesh.Server;

/// <summary>Tests how the server repairs damaged data of players when it starts.</summary>
public sealed class DamagedDataTests : IDisposable
{
    private const int PageSize = 4096;

    private static readonly DateTimeOffset FirstDay = new(2027, 1, 1, 0, 0, 0, TimeSpan.Zero);

    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-").FullName;
    private readonly IDisposable _quiet = Log.AddSink((_, _) => { });

    private string DataFile => Path.Combine(_folder, "server.db");

    public void Dispose()
    {
        _quiet.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    /// <summary>
    /// A damaged player gets back the state that was copied at the last start. Replies that the server has saved since
    /// then are removed, because they don't fit that state.
    /// </summary>
    [Fact]
    public void A_damaged_player_is_restored_from_the_last_start_and_all_others_stay_as_they_are()
    {
        Play("anna", "boris");
        Play("anna", "boris", "vera");
        Damage("state", 1000);
        Damage("hidden", 1002);
        using var accounts = Start();

        var (anna, boris) = (accounts.Find(1000)!, accounts.Find(1001)!);
        Assert.Equal((1, 2), (anna.State.GetInt("count"), boris.State.GetInt("count")));
        Assert.Equal(FirstDay.AddDays(1).ToUnixTimeSeconds(), anna.State.GetLong("restoredFrom"));
        Assert.False(boris.State.ContainsKey("restoredFrom"));
        Assert.Equal(["1"], Numbers(anna));
        Assert.Equal(["1", "2"], Numbers(boris));

        // Vera joined after the copy was made, and so isn't in it. Vera starts again with the same id, which no other
        // player gets.
        Assert.Equal(1003, accounts.FindOrCreate("zoya", New).Uid);
        var vera = accounts.FindOrCreate("vera", New);
        Assert.Equal((1002, 0), (vera.Uid, vera.State.GetInt("count")));
        Assert.Equal(4, Directory.GetFiles(_folder, "*.damaged-*").Length);

        IEnumerable<string> Numbers(Account account) =>
            Enumerable.Range(1, 2).Select(static number => $"{number}").Where(number => accounts.FindAnswer(account, $"count;{number}") != null);
    }

    [Theory]
    [InlineData(false, 2)]
    [InlineData(true, 1)]
    public void A_damaged_or_missing_data_file_is_restored_as_far_as_possible(bool isGone, int count)
    {
        Play("anna");
        Play("anna", "boris");
        if (isGone)
        {
            File.Delete(DataFile);
        }
        else
        {
            // Damages a single page of the file.
            using var file = File.OpenWrite(DataFile);
            file.Position = PageSize;
            file.Write(new byte[PageSize]);
        }

        using var accounts = Start();
        var anna = accounts.FindOrCreate("anna", New);
        Assert.Equal((1000, count), (anna.Uid, anna.State.GetInt("count")));
        Assert.Equal(isGone ? FirstDay.AddDays(1).ToUnixTimeSeconds() : 0, anna.State.GetLong("restoredFrom", 0));

        // Boris joined after the copy was made, and so isn't in it. No other player gets Boris's id.
        Assert.InRange(accounts.FindOrCreate("vera", New).Uid, 1002, int.MaxValue);
        Assert.Equal(isGone ? 0 : 1, Directory.GetFiles(_folder, "*.damaged-*").Length);
    }

    /// <summary>
    /// Damages each page of the data file in turn, and one page of its copy at the same time. The pages contain, for
    /// example, players, devices or the list of all tables.
    /// </summary>
    /// <param name="apart">Number of pages between the damaged page of the data file and that of the copy.</param>
    /// <param name="least">
    /// What each player keeps at least: 2 for everything, 1 for the state at the last start, 0 for nothing.
    /// </param>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(7, 1)]
    public void Players_survive_a_damaged_page_in_the_data_and_in_its_copy(int apart, int least)
    {
        string[] players = [.. Enumerable.Range(0, 9).Select(static number => $"player {number}")];
        Play(players);
        Play(players);
        var (data, copy) = (File.ReadAllBytes(DataFile), File.ReadAllBytes(DataFile + ".copy"));
        var random = new Random(1);
        var pages = Math.Min(data.Length, copy.Length) / PageSize;
        for (var page = 0; page < pages; page++)
        {
            Directory.GetFiles(_folder).ToList().ForEach(File.Delete);
            File.WriteAllBytes(DataFile, Damage(data, page));
            File.WriteAllBytes(DataFile + ".copy", Damage(copy, (page + apart) % pages));
            using var accounts = Start();
            var found = players.Select(player => accounts.FindOrCreate(player, New)).ToList();
            Assert.Equal(Enumerable.Range(1000, players.Length), found.Select(static account => (int)account.Uid));

            // Only players with something on the damaged page lose progress.
            Assert.InRange(found.Count(static account => account.State.GetInt("count") < 2), 0, 4);
            Assert.InRange(found.Min(static account => account.State.GetInt("count")), least, 2);
            Assert.InRange(accounts.FindOrCreate("vera", New).Uid, 100_000, int.MaxValue);
        }

        byte[] Damage(byte[] file, int page)
        {
            var damaged = file.ToArray();
            random.NextBytes(damaged.AsSpan(page * PageSize, PageSize));
            return damaged;
        }
    }

    /// <summary>
    /// The database opens these files without an error. In the first case, their end is missing. In the second case,
    /// they seem to come from a newer version.
    /// </summary>
    [Theory]
    [InlineData(100, 0)]
    [InlineData(0, 4)]
    public void A_file_that_only_seems_to_be_intact_is_replaced(int missingAtEnd, int wrongInVersion)
    {
        Play("anna", "boris");
        Play("anna", "boris");
        foreach (var path in new[] { DataFile, DataFile + ".copy" })
        {
            var data = File.ReadAllBytes(path);
            data.AsSpan(60, wrongInVersion).Fill(0x55);
            File.WriteAllBytes(path, data[..^missingAtEnd]);
        }

        using var accounts = Start();
        Assert.Equal([1000L, 1001], new[] { "anna", "boris" }.Select(player => accounts.FindOrCreate(player, New).Uid));
        Assert.Equal(2, Directory.GetFiles(_folder, "*.damaged-*").Length);
    }

    /// <summary>
    /// After a crash, the latest commands are only in the database's log. If the first page of the data file is
    /// damaged, the database can't use its log. The server must recover the commands anyway.
    /// </summary>
    [Fact]
    public void The_latest_commands_can_be_recovered_from_the_databases_log()
    {
        Play("anna");
        byte[] data, log;
        using (var accounts = Start())
        {
            var anna = accounts.Find(1000)!;
            anna.State["count"] = 5;
            accounts.Save(anna);
            (data, log) = (Read(DataFile), Read(DataFile + "-wal"));
        }

        data.AsSpan(0, PageSize).Clear();
        File.WriteAllBytes(DataFile, data);
        File.WriteAllBytes(DataFile + "-wal", log);
        using var again = Start();
        Assert.Equal(5, again.FindOrCreate("anna", New).State.GetInt("count"));
    }

    /// <summary>
    /// The first page of the file contains its version. If this page is damaged, the server reads the version from the
    /// copy.
    /// </summary>
    [Fact]
    public void Damaged_data_of_an_earlier_version_is_still_converted()
    {
        using (var earlier = new Database(DataFile))
        {
            DataSteps.Begin(earlier, 1);
            earlier.Run(
                "INSERT INTO players VALUES (1000, 'anna', ?1, ?2)",
                new Amf { ["bankPending"] = 1, ["offers"] = new Amf { ["3"] = 1 } }.Encode(),
                Amf.NewArray().Encode());
        }

        File.Copy(DataFile, DataFile + ".copy");
        using (var file = File.OpenWrite(DataFile))
        {
            file.Write(new byte[PageSize]);
        }

        using var accounts = Start();
        var anna = accounts.FindOrCreate("anna", New);
        Assert.Equal((1000, "103"), (anna.Uid, Assert.Single(anna.State["offers"].Content).Key));
    }

    /// <summary>
    /// An incomplete ranking must count as missing, so that the server can make it again. Until then, the places that
    /// are left in it still count.
    /// </summary>
    [Theory]
    [InlineData("place = 3")]
    [InlineData("place > 40")]
    public void A_ranking_that_has_lost_places_does_not_count_as_complete(string lost)
    {
        const long Season = 1_000_000;
        using (var accounts = Start())
        {
            foreach (var season in new[] { Season, 2 * Season })
            {
                accounts.Lists.Add(season, Enumerable.Range(1, Rivals.Most).Select(static number => new SeasonPlace(number, 100, 100)));
            }
        }

        using (var data = new Database(DataFile))
        {
            data.Run($"DELETE FROM season_places WHERE season = {Season} AND {lost}");
            data.Run("PRAGMA user_version = -1");
        }

        File.Delete(DataFile + ".copy");
        using var again = Start();
        Assert.Equal((false, true), (again.Lists.Has(Season), again.Lists.Has(2 * Season)));
        Assert.Equal(20, again.Lists.GetPlace(Season, 20));
    }

    [Fact]
    public void A_server_that_is_killed_while_it_replaces_damaged_data_finishes_at_its_next_start()
    {
        Play("anna");
        Play("anna");
        File.Move(DataFile, DataFile + ".rebuilt");
        File.WriteAllText(DataFile + ".new", "half of it");
        using var accounts = Start();
        Assert.Equal(2, accounts.FindOrCreate("anna", New).State.GetInt("count"));
        Assert.False(File.Exists(DataFile + ".rebuilt"));
    }

    /// <summary>
    /// The database first writes to its log. On a nearly full disk, the log may fit, but not the file itself. Copying
    /// must fail then, so that the incomplete copy isn't used.
    /// </summary>
    [Fact]
    public void A_copy_is_completely_in_its_file_before_it_is_used()
    {
        Play("anna", "boris");
        var (file, moved) = (Path.Combine(_folder, "copy"), Path.Combine(_folder, "moved"));
        using var data = new Database(DataFile);
        using var copy = new Database(file);
        data.CopyTo(copy);
        File.Copy(file, moved);
        using var read = new Database(moved);
        Assert.Equal(2, read.Get<long>("SELECT count(*) FROM players"));
    }

    /// <summary>
    /// In some network folders, processes can't share memory, but the database's log needs that. Pipes in the place of
    /// the shared files have the same effect. Sound data must not count as damaged because of it.
    /// </summary>
    /// <param name="isKilled">Whether the latest command is still in the log that the previous server has left.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Players_keep_everything_in_a_folder_without_shared_memory(bool isKilled)
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Windows has no such pipes");
        Play("anna");
        byte[] data, log;
        using (var accounts = Start())
        {
            var anna = accounts.Find(1000)!;
            anna.State["count"] = 2;
            accounts.Save(anna);
            (data, log) = (Read(DataFile), Read(DataFile + "-wal"));
        }

        if (isKilled)
        {
            File.WriteAllBytes(DataFile, data);
            File.WriteAllBytes(DataFile + "-wal", log);
        }

        foreach (var ending in (string[])["-shm", ".copy-shm"])
        {
            using var making = Process.Start("mkfifo", DataFile + ending);
            making.WaitForExit();
        }

        Play("anna");
        Play("anna");
        using var again = Start();
        Assert.Equal(4, again.Find(1000)!.State.GetInt("count"));
        Assert.Equal(CopyResult.Made, new DataCopy(DataFile).Make(FirstDay));
        Assert.Empty(Directory.GetFiles(_folder, "*.damaged-*"));
    }

    /// <summary>If it stayed open, nobody could delete or replace it on Windows.</summary>
    [Fact]
    public void A_file_that_cannot_be_read_is_closed()
    {
        File.WriteAllText(DataFile, "unreadable");
        Assert.Throws<SqliteException>(() => new Database(DataFile));
        if (Directory.Exists("/proc/self/fd"))
        {
            Assert.DoesNotContain(DataFile, Directory.GetFiles("/proc/self/fd").Select(static file => new FileInfo(file).LinkTarget));
        }

        File.Delete(DataFile);
    }

    /// <summary>If the disk is too full to start the server, the error must say so.</summary>
    [Fact]
    public void A_full_disk_is_reported_and_leaves_no_partial_changes()
    {
        Play("anna");
        using var data = new Database(DataFile);
        data.Run($"PRAGMA max_page_count = {data.Get<long>("PRAGMA page_count") + 10}");
        var error = Assert.Throws<SqliteException>(() => data.Together(() =>
        {
            data.Run("UPDATE players SET state = ?1", new byte[10]);
            data.Run("INSERT INTO players VALUES (1001, ?1, ?1)", new byte[1_000_000]);
        }));
        Assert.Contains("full", error.Message, StringComparison.Ordinal);
        Assert.NotEqual(10, data.Get<long>("SELECT length(state) FROM players"));
    }

    /// <summary>
    /// A damaged player must not be converted. Otherwise, only the readable part of their data would be saved.
    /// </summary>
    [Fact]
    public void One_damaged_player_does_not_stop_the_conversion_of_the_others()
    {
        using (new AccountStore(DataFile))
        {
        }

        using (var earlier = new Database(DataFile))
        {
            var state = new Amf { ["adventures"] = new Amf { ["2"] = new Amf { ["rewards"] = new Amf { ["200"] = 1 } } } };
            var odd = new Amf { ["challenges"] = new Amf { ["1"] = new Amf { ["stages"] = new Amf { ["x"] = 1 } } } };
            foreach (var (uid, bytes) in new[] { (1000L, state.Encode()[..^3]), (1001, odd.Encode()), (1002, state.Encode()) })
            {
                earlier.Run("INSERT INTO players VALUES (?1, ?2, ?3)", uid, bytes, Amf.NewArray().Encode());
            }

            earlier.Run("PRAGMA user_version = 4");
            earlier.Run("DROP TABLE deleted");
            earlier.Run("ALTER TABLE codes DROP COLUMN made");
        }

        using var accounts = new AccountStore(DataFile);
        Assert.Equal([1001L, 1002], accounts.ReadAll().Select(static player => player.Uid));
        Assert.Throws<InvalidDataException>(() => accounts.Find(1000));
        Assert.Equal(["230"], accounts.Find(1002)!.State["adventures"]["2"]["rewards"].Content.Keys);
    }

    /// <summary>
    /// The server must also remove the player's data from the files beside the data file. This includes players whom an
    /// earlier version has deleted only in part.
    /// </summary>
    [Fact]
    public void Nothing_of_a_deleted_player_stays_readable()
    {
        Play("anna", "boris", "vera");
        Play("anna", "boris", "vera");
        using (var data = new SqliteConnection($"Data Source={DataFile};Pooling=False"))
        {
            data.Open();
            using var earlier = data.CreateCommand();
            earlier.CommandText =
                "PRAGMA secure_delete = OFF; DELETE FROM players WHERE uid = 1002; INSERT INTO deleted VALUES (1002); PRAGMA user_version = 9";
            earlier.ExecuteNonQuery();
        }

        Damage("state", 1001);
        Assert.Equal(["Name of anna", "Name of boris", "Name of vera"], FindNames());
        using var accounts = Start();
        Assert.Equal(["Name of anna", "Name of boris"], FindNames());
        accounts.Delete(1001);
        accounts.WipeDeleted();
        Assert.True(new DataCopy(DataFile).WipeDeleted(FirstDay));
        Assert.Equal(["Name of anna"], FindNames());

        IEnumerable<string> FindNames()
        {
            var texts = Directory.GetFiles(_folder).Select(static path => Encoding.Latin1.GetString(Read(path))).ToList();
            return new[] { "Name of anna", "Name of boris", "Name of vera" }.Where(name => texts.Exists(text => text.Contains(name, StringComparison.Ordinal)));
        }
    }

    /// <summary>
    /// The server runs for days. A damaged player loses only what they have done since the copy before the damage. The
    /// letter about it names the day of the data that they get back, not that of the last copy.
    /// </summary>
    [Fact]
    public void A_copy_made_while_the_server_runs_keeps_the_earlier_record_of_a_damaged_player()
    {
        Play("anna", "boris");
        using (var accounts = Start())
        {
            var (anna, boris) = (accounts.Find(1000)!, accounts.Find(1001)!);
            Renew(2);
            Renew(3);
            Damage("state", 1000);
            Renew(4);
            Renew(5);

            void Renew(int day)
            {
                foreach (var account in new[] { anna, boris }.Where(account => day < 4 || account == boris))
                {
                    account.State["count"] = day;
                    accounts.Save(account);
                }

                Assert.Equal(CopyResult.Made, new DataCopy(DataFile).Make(FirstDay.AddDays(day)));
            }
        }

        File.Delete(DataFile);
        using var again = Start();
        Assert.Equal([3, 5], new[] { 1000, 1001 }.Select(uid => again.Find(uid)!.State.GetInt("count")));
        Assert.Equal([3, 5], new[] { 1000, 1001 }.Select(uid =>
            (DateTimeOffset.FromUnixTimeSeconds(again.Find(uid)!.State.GetLong("restoredFrom")) - FirstDay).Days));
    }

    /// <summary>
    /// The copy must not be replaced by one of damaged data, even if a player has just been deleted. Otherwise, all
    /// players would lose what only the old copy still contains.
    /// </summary>
    [Theory]
    [InlineData("a page")]
    [InlineData("the first page")]
    [InlineData("everything")]
    public void Damaged_data_never_replace_their_copy(string damage)
    {
        Play("anna", "boris");
        Play("anna", "boris");
        var copy = File.ReadAllBytes(DataFile + ".copy");
        if (damage == "everything")
        {
            File.Delete(DataFile);
        }
        else
        {
            using var file = File.OpenWrite(DataFile);
            file.Position = damage == "a page" ? PageSize : 0;
            file.Write(new byte[PageSize]);
        }

        Assert.Equal(CopyResult.DataDamaged, new DataCopy(DataFile).Make(FirstDay));
        Assert.False(new DataCopy(DataFile).WipeDeleted(FirstDay));
        Assert.Equal(copy, File.ReadAllBytes(DataFile + ".copy"));
        Assert.Equal(damage != "everything", File.Exists(DataFile));
        Assert.Empty(Directory.GetFiles(_folder, "*.new*"));
    }

    [Fact]
    public void A_copy_is_renewed_every_hour_even_if_a_killed_server_has_left_half_of_one()
    {
        Play("anna");
        File.WriteAllText(DataFile + ".copy.new", "half of it");
        File.WriteAllText(DataFile + ".copy.new-wal", "half of it");
        var clock = new SteppedClock();
        using var accounts = new AccountStore(DataFile);
        using var game = new GameServer(accounts, new CommandTable(), new PlayerRules(new Content.Storage()), clock);
        using (var upkeep = new DataUpkeep(game, DataFile, TimeSpan.Zero, clock))
        {
            for (var hour = 0; hour < 3; hour++)
            {
                upkeep.Run();
                Assert.Equal(clock.Now, File.GetLastWriteTimeUtc(DataFile + ".copy"));
                clock.Now += TimeSpan.FromHours(1);
            }
        }

        Assert.Empty(Directory.GetFiles(_folder, "*.new*"));
    }

    /// <summary>
    /// The server was killed after it had deleted the player from the data file, but before it could do the same with
    /// the files beside it.
    /// </summary>
    [Fact]
    public void The_next_start_completes_an_interrupted_deletion()
    {
        Play("anna", "boris");
        Play("anna", "boris");
        File.Copy(DataFile, DataFile + ".damaged-1");
        var clock = new SteppedClock();
        using var accounts = new AccountStore(DataFile);
        accounts.Delete(1001);
        using var game = new GameServer(accounts, new CommandTable(), new PlayerRules(new Content.Storage()), clock);
        using var upkeep = new DataUpkeep(game, DataFile, TimeSpan.Zero, clock);
        upkeep.Run();
        Assert.False(File.Exists(DataFile + ".damaged-1"));
        using var backup = Backup.Open(DataFile)!;
        Assert.Equal([1000L], backup.Data.Read("SELECT uid FROM players", static row => row.GetInt64(0)));
    }

    private static Amf New(long uid) => new() { ["uid"] = (int)uid, ["filling"] = new string('x', 5000) };

    /// <summary>Reads a file, even while the database is using it.</summary>
    private static byte[] Read(string path)
    {
        using var file = new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite);
        var bytes = new byte[file.Length];
        file.ReadExactly(bytes);
        return bytes;
    }

    private AccountStore Start()
    {
        Accounts.DataFile.ReplaceIfDamaged(DataFile);
        var accounts = new AccountStore(DataFile);
        accounts.Repair();
        new DataCopy(DataFile).Make(FirstDay.AddDays(accounts.ReadAll().Select(static player => player.State.GetInt("count")).DefaultIfEmpty().Max()));
        return accounts;
    }

    /// <summary>Opens the data as a server does, and adds 1 to the count of each of these players.</summary>
    private void Play(params string[] players)
    {
        using var accounts = Start();
        foreach (var player in players)
        {
            var account = accounts.FindOrCreate(player, New);
            var count = account.State.GetInt("count") + 1;
            (account.State["count"], account.State["name"]) = (count, $"Name of {player}");
            accounts.Save(account, new Answer($"count;{count}", Amf.NewArray(), false));
        }
    }

    private void Damage(string column, long uid)
    {
        using var data = new Database(DataFile);
        data.Run($"UPDATE players SET {column} = substr({column}, 1, length({column}) - 3) WHERE uid = ?1", uid);
    }
}
