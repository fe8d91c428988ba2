using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Microsoft.Data.Sqlite;

namespace Kesh.Server;

public sealed class DataStepTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-").FullName;

    private string DataFile => Path.Combine(_folder, "server.db");

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    /// <summary>
    /// In the data of an earlier version, offers have other ids. After the conversion, running offers must continue,
    /// and bought deals must stay bought.
    /// </summary>
    [Fact]
    public void The_conversion_gives_offers_new_ids_and_keeps_the_player_of_each_device()
    {
        Amf Place(int offer, int bought) => new() { ["offerId"] = offer, ["bought"] = bought };
        var state = new Amf
        {
            ["offers"] = new Amf { ["1"] = new Amf { ["duration"] = 77.0 }, ["8"] = new Amf { ["bought"] = 1 } },
            ["dailyOffers"] = new Amf { ["1"] = Place(4, 1), ["2"] = Place(6, 0) },
            ["bankPending"] = Amf.Parse(new[] { 8 }),
        };
        using (var earlier = new Database(DataFile))
        {
            earlier.Run("CREATE TABLE players (uid INTEGER PRIMARY KEY, device TEXT NOT NULL UNIQUE, state BLOB NOT NULL, hidden BLOB NOT NULL) STRICT");
            earlier.Run("INSERT INTO players VALUES (1000, 'device', ?1, ?2)", state.Encode(), Amf.NewArray().Encode());
        }

        using var accounts = new AccountStore(DataFile);
        state = accounts.Find(1000)!.State;
        Assert.Equal((77, 1), (state["offers"]["101"].GetInt("duration"), state["offers"]["108"].GetInt("bought")));
        Assert.Equal([104, 6], state["dailyOffers"].ToList().Select(place => place.GetInt("offerId")));
        Assert.False(state.ContainsKey("bankPending"));

        // The device still leads to its player, and a new device gets a new player.
        Assert.Equal(1000, accounts.FindOrCreate("device", static _ => throw new InvalidOperationException()).Uid);
        Assert.Equal(1001, accounts.FindOrCreate("other", static _ => Amf.NewArray()).Uid);
    }

    /// <summary>
    /// If a later step fails, for example on a full disk, the earlier version must still be able to read the data.
    /// </summary>
    [Fact]
    public void A_conversion_that_fails_leaves_the_data_as_they_were()
    {
        using var data = new Database(DataFile);
        DataSteps.Begin(data, 1);
        data.Run("INSERT INTO players VALUES (1000, 'device', ?1, ?2)", new Amf { ["bankPending"] = 1 }.Encode(), Amf.NewArray().Encode());

        // One of the steps creates a table of this name, so it fails.
        data.Run("CREATE TABLE deleted (uid INTEGER PRIMARY KEY) STRICT");
        Assert.Throws<SqliteException>(() => DataSteps.Take(data));
        Assert.Equal((1, "device"), (data.Get<long>("PRAGMA user_version"), data.Get<string>("SELECT device FROM players")));
        Assert.True(Amf.Decode(data.Get<byte[]>("SELECT state FROM players")!).ContainsKey("bankPending"));
    }

    /// <summary>
    /// All three events are over. The last one can still continue if authors make it longer.
    /// </summary>
    [Fact]
    public void The_conversion_marks_events_after_which_another_one_has_begun()
    {
        using var data = new Database(DataFile);
        DataSteps.Begin(data, 18);
        var events = new Amf { ["1"] = Event(start: 20), ["2"] = Event(start: 30), ["3"] = Event(start: 40) };
        data.Run("INSERT INTO players VALUES (1000, ?1, ?2)", new Amf { ["adventures"] = events }.Encode(), Amf.NewArray().Encode());
        DataSteps.Take(data);
        using var accounts = new AccountStore(DataFile);
        Assert.Equal(
            [true, true, false], accounts.Find(1000)!.State["adventures"].Content.Values.Select(static entry => entry.GetBool("isFollowed")));

        static Amf Event(int start) => new() { ["startTime"] = (double)start, ["openStages"] = 0 };
    }

    /// <summary>
    /// In earlier versions, the names of rivals moved along their numbers from season to season. In this season, the
    /// first rival had the name that now belongs to number 41.
    /// </summary>
    [Fact]
    public void The_conversion_keeps_the_names_of_rivals_in_saved_rankings()
    {
        using var data = new Database(DataFile);
        DataSteps.Begin(data, 17);
        var season = new DateTimeOffset(2027, 3, 1, 12, 0, 0, TimeSpan.Zero).ToUnixTimeSeconds();
        foreach (var (place, uid) in ((long, long)[])[(1, 1000), (2, 1), (3, 50)])
        {
            data.Run("INSERT INTO season_places VALUES (?1, ?2, ?3, 90, 90)", season, place, uid);
        }

        DataSteps.Take(data);
        Assert.Equal([1000, 41, 40], data.Read("SELECT uid FROM season_places ORDER BY place", static row => row.GetInt64(0)));
    }

    /// <summary>
    /// Earlier versions kept so many answers that they were nearly the whole file, which made the server slow.
    /// </summary>
    [Fact]
    public void The_conversion_keeps_only_the_latest_answers_and_makes_the_file_smaller()
    {
        using (new AccountStore(DataFile))
        {
        }

        using (var earlier = new Database(DataFile))
        {
            earlier.Together(() =>
            {
                for (var i = 0; i < 1000; i++)
                {
                    earlier.Run(
                        "INSERT INTO answers (uid, sq, content, reply, state_within) VALUES (?1, '', ?2, ?3, 0)",
                        1000 + (i % 2L), $"{i}", new byte[1000]);
                }
            });
            earlier.Run("PRAGMA user_version = 13");
        }

        var size = new FileInfo(DataFile).Length;
        using (new AccountStore(DataFile))
        {
        }

        using var data = new Database(DataFile);
        Assert.Equal(
            Enumerable.Range(800, 200).Select(static i => $"{i}"),
            data.Read("SELECT content FROM answers ORDER BY id", static row => row.GetString(0)));
        Assert.InRange(new FileInfo(DataFile).Length, 1, size / 3);
    }

    /// <summary>
    /// A new sign-in code removes devices that came later. Data of an earlier version don't contain the order, so none
    /// of their devices may be removed.
    /// </summary>
    [Fact]
    public void After_the_conversion_a_new_code_removes_only_devices_that_have_come_since()
    {
        using (new AccountStore(DataFile))
        {
        }

        using (var earlier = new Database(DataFile))
        {
            earlier.Run("ALTER TABLE devices DROP COLUMN place");
            earlier.Run("INSERT INTO devices (device, uid) VALUES ('phone', 1000), ('tablet', 1000)");
            earlier.Run("PRAGMA user_version = 13");
        }

        using var accounts = new AccountStore(DataFile);
        accounts.Ways.Lead("guest", 1000);
        Assert.Equal(["guest"], accounts.Ways.GiveNewCode(accounts.Ways.AddCode("code", DateTimeOffset.UnixEpoch), 1000, "phone"));
        Assert.Equal(1000, accounts.Ways.FindPlayer("tablet"));
    }

    /// <summary>
    /// After the conversion, players must not have to do a task again or be able to take a reward twice. Rewards that
    /// are still waiting must stay.
    /// </summary>
    [Fact]
    public void Challenges_and_events_continue_where_they_were_after_the_conversion()
    {
        using (new AccountStore(DataFile))
        {
        }

        Amf Stage(int complete, params int[] tasks)
        {
            var stage = new Amf { ["complete"] = complete, ["tasks"] = Amf.NewArray() };
            for (var i = 0; i < tasks.Length; i++)
            {
                stage["tasks"][$"{i + 1}"] = new Amf { ["status"] = tasks[i], ["value"] = 2 };
            }

            return stage;
        }

        var state = new Amf
        {
            ["challenges"] = new Amf
            {
                ["1"] = new Amf { ["stages"] = new Amf { ["1"] = Stage(1), ["2"] = Stage(1, 3, 3, 3), ["3"] = Stage(0, 3, 2, 1), ["4"] = Stage(0, 1) } },
            },
            ["adventures"] = new Amf { ["2"] = new Amf { ["rewards"] = new Amf { ["20"] = 1, ["200"] = 1 } } },
        };
        using (var earlier = new Database(DataFile))
        {
            earlier.Run("INSERT INTO players VALUES (1000, ?1, ?2)", state.Encode(), Amf.NewArray().Encode());
            earlier.Run("PRAGMA user_version = 7");
        }

        using var accounts = new AccountStore(DataFile);
        state = accounts.Find(1000)!.State;
        Assert.Equal(
            ["3", "3 3 3 3 3 3", "3 3 3 3 2", ""],
            state["challenges"]["1"]["stages"].Content.Values.Select(static stage =>
                string.Join(' ', stage["tasks"].Content.Values.Select(static task => task.GetInt("status")))));
        Assert.Equal(["20", "230"], state["adventures"]["2"]["rewards"].Content.Keys);
    }

    [Fact]
    public void The_conversion_corrects_names_and_keeps_community_rewards_from_being_paid_twice()
    {
        using (new AccountStore(DataFile))
        {
        }

        string[] names = [new('w', 200), "🐱 Anna", "李明"];
        using (var earlier = new Database(DataFile))
        {
            foreach (var (i, name) in names.Index())
            {
                var state = new Amf { ["uid"] = 1000 + i, ["name"] = name, ["communityRewards"] = new Amf { ["1"] = 2 + (i % 2), ["2"] = 3 - (i % 2) } };
                earlier.Run("INSERT INTO players VALUES (?1, ?2, ?3)", 1000 + i, state.Encode(), Amf.NewArray().Encode());
            }

            earlier.Run("PRAGMA user_version = 9");
        }

        using var accounts = new AccountStore(DataFile);
        Assert.Equal([new('w', 20), "Anna", "Player 1002"], names.Index().Select(entry => accounts.Find(1000 + entry.Index)!.State.GetString("name")));
        Assert.All(names.Index(), entry =>
        {
            var rewards = accounts.Find(1000 + entry.Index)!.State["communityRewards"];
            Assert.Equal((3, 1), (rewards.GetInt("1"), rewards.AssocSize()));
        });
    }
}
