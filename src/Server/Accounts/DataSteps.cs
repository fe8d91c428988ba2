using System.Globalization;
using Kesh.Core.Amf3;
using Kesh.Core.Text;
using Kesh.Net.Login;
using Kesh.Runtime;
using Kesh.Server.Seasons;

namespace Kesh.Server.Accounts;

/// <summary>
/// Converts the players' data from every earlier version of the game, in steps. A data file contains the number of
/// steps that have been applied to it, so that only the later ones are applied.
/// </summary>
internal static class DataSteps
{
    /// <summary>
    /// Upper limit for the number of steps. A file that claims more is damaged, because there will never be so many.
    /// </summary>
    public const int Most = 1000;

    /// <summary>
    /// The steps in order. They have been applied to existing data files, so add new steps at the end and never change
    /// an old one.
    /// </summary>
    private static readonly Action<Database>[] Steps =
    [
        CreateTables, AddWhatCommandsSaid, MoveOffers, SeparateDevices, MakeRoomForApron, AddDeleted, AddWhenCodesWereMade,
        MoveCareer, MoveEventRewards, ShortenNames, JoinYards, AddSeasonPlaces, KeepDevicesTwice, KeepFewerAnswers,
        AddServerId, AddOrderOfDevices, AddSeasonDetails, KeepNamesOfRivals, MarkFollowedEvents,
    ];

    /// <summary>Number of steps that this version of the game knows.</summary>
    public static int Count => Steps.Length;

    /// <param name="isDue">
    /// Called with the number of steps that the data have already seen, before data with content are converted.
    /// </param>
    /// <exception cref="OutdatedGameException">A newer version of the game has changed the file.</exception>
    public static void Take(Database database, Action<long>? isDue = null)
    {
        var seen = database.Get<long>("PRAGMA user_version");
        if (seen > Steps.Length)
        {
            throw new OutdatedGameException(
                $"The players' data come from a newer game (their version is {seen}, this game knows {Steps.Length}): update this one.");
        }

        if (seen < Steps.Length && database.Get<long>("SELECT count(*) FROM sqlite_master") > 0)
        {
            isDue?.Invoke(seen);
        }

        Take(database, (int)seen, Steps.Length);

        if (seen < Steps.Length
            && (database.Get<long>("SELECT count(*) FROM deleted") > 0
                || database.Get<long>("PRAGMA freelist_count") > database.Get<long>("PRAGMA page_count") / 2))
        {
            // Earlier versions left deleted data readable in the file, or the steps have emptied most of it.
            database.Compact();
        }
    }

    /// <summary>Creates the tables, without any players, as they were after a certain number of steps.</summary>
    /// <param name="database">An empty database.</param>
    /// <param name="seen">The number of steps; null for all.</param>
    public static void Begin(Database database, int? seen)
    {
        Take(database, 0, Math.Clamp(seen ?? Steps.Length, 1, Steps.Length));
        if (seen > Steps.Length)
        {
            // The rows for these tables come from a newer version of the game, and only that version can understand
            // them. Save its number of steps, so that Take refuses the data.
            database.Run($"PRAGMA user_version = {seen}");
        }
    }

    /// <summary>
    /// Applies all steps in one transaction. If the process is killed meanwhile, the data are still as the earlier
    /// version left them.
    /// </summary>
    private static void Take(Database database, int from, int to)
    {
        if (from < to)
        {
            database.Together(() =>
            {
                for (var step = from; step < to; step++)
                {
                    Steps[step](database);
                }

                database.Run($"PRAGMA user_version = {to}");
            });
        }
    }

    /// <summary>
    /// Marks events that are over and after which another one has begun. Until now, the server found them by their
    /// starts. If the clock was wrong, several may have the same start; then the one that is running is the latest.
    /// </summary>
    private static void MarkFollowedEvents(Database database) => ChangePlayers(database, static (state, _) =>
    {
        var events = state.ContainsKey("adventures") ? state["adventures"].Content.Values : [];
        foreach (var earlier in events.OrderBy(static entry => (entry.GetDouble("startTime"), entry.GetInt("openStages"))).SkipLast(1)
            .Where(static entry => entry.GetInt("openStages") == 0))
        {
            earlier["isFollowed"] = 1;
        }
    });

    /// <summary>
    /// Deletes all but the latest 100 answers of each player that can be found by their content. Earlier versions kept
    /// 1000, which made up nearly the whole file.
    /// </summary>
    private static void KeepFewerAnswers(Database database)
    {
        // Without the index, the rows are deleted more than twice as fast.
        database.Run("DROP INDEX IF EXISTS answers_of_player");
        database.Run(
            """
            DELETE FROM answers WHERE id IN
                (SELECT id FROM (SELECT id, row_number() OVER (PARTITION BY uid ORDER BY id DESC) AS place FROM answers WHERE content IS NOT NULL)
                WHERE place > 100)
            """);
        database.Run("CREATE INDEX answers_of_player ON answers (uid, content)");
    }

    /// <summary>
    /// Gives the rivals in saved rankings new numbers, because their names now depend only on the number. Before, the
    /// names moved along the numbers, by one for each day from the year 1 to the start of the season.
    /// </summary>
    private static void KeepNamesOfRivals(Database database)
    {
        const long daysToUnix = 719_162;
        const long rivals = 50;
        database.Run(
            "UPDATE season_places SET uid = (uid - 1 + abs(season) / 86400 + ?1) % ?2 + 1 WHERE uid BETWEEN 1 AND ?2", daysToUnix, rivals);
    }

    /// <summary>
    /// Adds the title and start of the season in which the player last played. Until then, the seasons began on the
    /// first day of March, June, September and December, at noon.
    /// </summary>
    private static void AddSeasonDetails(Database database) => ChangePlayers(database, static (state, _) =>
    {
        if (state.GetDouble(PlayedSeason.Time) <= 0)
        {
            return;
        }

        var time = DateTime.UnixEpoch.AddSeconds(state.GetDouble(PlayedSeason.Time));
        string[] titles = ["Season_winter", "Season_spring", "Season_summer", "Season_autumn"];
        var start = new DateTime(time.Year, time.Month, 1, 12, 0, 0, DateTimeKind.Utc).AddMonths(-(time.Month % 3));
        start = start > time ? start.AddMonths(-3) : start;
        PlayedSeason.SaveDetails(state, titles[start.Month % 12 / 3], start);
    });

    /// <summary>
    /// Adds the order in which devices came to their player. All devices that are already there count as equally old,
    /// because their order isn't known.
    /// </summary>
    private static void AddOrderOfDevices(Database database)
    {
        if (database.Get<long>("SELECT count(*) FROM pragma_table_info('devices') WHERE name = 'place'") == 0)
        {
            database.Run("ALTER TABLE devices ADD COLUMN place INTEGER NOT NULL DEFAULT 0");
        }
    }

    /// <summary>
    /// Adds the table for the server's lasting id. It starts empty, because data that are rescued from a damaged file
    /// must keep their id.
    /// </summary>
    private static void AddServerId(Database database) => database.Run("CREATE TABLE IF NOT EXISTS server (id TEXT PRIMARY KEY) STRICT");

    /// <summary>
    /// Adds an index that repeats the whole table of devices on other pages of the file. The table may fit on a single
    /// page. If that page is damaged in both the data file and its backup copy, players are still found through the
    /// index; see <see cref="RescuedData"/>.
    /// </summary>
    private static void KeepDevicesTwice(Database database) => database.Run("CREATE INDEX IF NOT EXISTS players_of_devices ON devices (device, uid)");

    /// <summary>
    /// Adds the table for the final rankings of seasons. It starts empty: the server works out the previous season's
    /// ranking from the players' records.
    /// </summary>
    private static void AddSeasonPlaces(Database database) => database.Run("""
        CREATE TABLE IF NOT EXISTS season_places (
            season INTEGER NOT NULL,
            place INTEGER NOT NULL,
            uid INTEGER NOT NULL,
            rating INTEGER NOT NULL,
            rating_max INTEGER NOT NULL,
            PRIMARY KEY (season, place)) STRICT, WITHOUT ROWID
        """);

    /// <summary>
    /// Changes the record of each player, except damaged ones. The delegate receives two parts: the state that is sent
    /// to the game, and the hidden part that only the server knows.
    /// </summary>
    public static void ChangePlayers(Database database, Action<Amf, Amf> change)
    {
        // Read one player at a time, because the records of thousands of players would need gigabytes of memory.
        foreach (var uid in database.Read("SELECT uid FROM players", static row => row.GetInt64(0)))
        {
            var (state, hidden) = database.Read(
                "SELECT state, hidden FROM players WHERE uid = ?1",
                static row => (PlayerRecord.Read(row.GetFieldValue<byte[]>(0)), PlayerRecord.Read(row.GetFieldValue<byte[]>(1))),
                uid).FirstOrDefault();

            // Damaged records stay as they are until they are repaired.
            if (state == null || hidden == null)
            {
                continue;
            }

            try
            {
                change(state, hidden);
            }
            catch (Exception error)
            {
                // If one record can't be converted, all other players must still be able to play.
                Log.Error($"#server# The player {uid} can't be carried over to this game and stays as he was", error);
                continue;
            }

            database.Run("UPDATE players SET state = ?1, hidden = ?2 WHERE uid = ?3", state.Encode(), hidden.Encode(), uid);
        }
    }

    /// <summary>
    /// Merges two communities into one. Both were the same web page in different languages, and each gave its own
    /// reward.
    /// </summary>
    private static void JoinYards(Database database) => ChangePlayers(database, static (state, _) =>
    {
        if (state.ContainsKey("communityRewards") && state["communityRewards"] is var rewards && rewards.ContainsKey("2"))
        {
            rewards["1"] = Math.Max(rewards.GetInt("1"), rewards.GetInt("2"));
            rewards.Unset("2");
        }
    });

    /// <summary>
    /// Shortens names, and removes characters that aren't allowed in them. Names used to have up to 200 characters.
    /// </summary>
    private static void ShortenNames(Database database) => ChangePlayers(database, static (state, _) =>
        state["name"] = PlayerName.Fit(state.GetString("name")) ?? PlayerName.Nameless(state.GetLong("uid")));

    /// <summary>
    /// Adapts the list of rewards that players have taken in events. The list identifies a reward by the points that it
    /// needs, and the later rewards need more points now. Without this step, players could take them twice.
    /// </summary>
    private static void MoveEventRewards(Database database) => ChangePlayers(database, static (state, _) =>
    {
        var moved = new Dictionary<string, string> { ["200"] = "230", ["320"] = "380", ["480"] = "560", ["680"] = "820", ["920"] = "1150" };
        foreach (var (_, adventure) in state.ContainsKey("adventures") ? state["adventures"].Content : [])
        {
            var rewards = Amf.NewArray();
            foreach (var (points, taken) in adventure["rewards"].Content)
            {
                rewards[moved.GetValueOrDefault(points, points)] = taken;
            }

            adventure["rewards"] = rewards;
        }
    });

    /// <summary>
    /// Adapts the first challenge to stages with more tasks. Complete stages stay complete. In a partly finished stage,
    /// the player has as many tasks left as before.
    /// </summary>
    private static void MoveCareer(Database database) => ChangePlayers(database, static (state, _) =>
    {
        const int open = 1;
        const int taken = 3;
        const int wholeGoal = 1_000_000; // Above any task's goal. The game never shows more than the goal.
        if (!state.ContainsKey("challenges") || !state["challenges"].ContainsKey("1"))
        {
            return;
        }

        var stages = state["challenges"]["1"]["stages"];
        foreach (var (number, before, now) in new[] { ("1", 1, 1), ("2", 3, 6), ("3", 3, 6), ("4", 3, 8) })
        {
            if (!stages.ContainsKey(number))
            {
                continue;
            }

            var (stage, tasks) = (stages[number], Amf.NewArray());
            var isComplete = stage.GetBool("complete");
            for (var task = 1; task <= now && (isComplete || StatusOf(1) != open); task++)
            {
                var earlier = task - (now - before);
                var status = isComplete || earlier < 1 ? taken : StatusOf(earlier);
                if (status != open)
                {
                    tasks[$"{task}"] = new Amf { ["status"] = status, ["value"] = wholeGoal };
                }
            }

            if (now != before || isComplete)
            {
                stage["tasks"] = tasks;
            }

            int StatusOf(int task) => stage["tasks"].ContainsKey($"{task}") ? stage["tasks"][$"{task}"].GetInt("status") : open;
        }
    });

    /// <summary>
    /// Adds the creation time of sign-in codes. Existing codes count as old, so those that belong to no player are
    /// deleted when the next code is created.
    /// </summary>
    private static void AddWhenCodesWereMade(Database database) =>
        database.Run("ALTER TABLE codes ADD COLUMN made INTEGER NOT NULL DEFAULT 0");

    private static void AddDeleted(Database database) => database.Run("CREATE TABLE deleted (uid INTEGER PRIMARY KEY) STRICT");

    /// <summary>
    /// Adapts progress in the first challenge to its new first stage. Players who have finished the tutorial don't need
    /// that stage, so they skip it and continue where they were.
    /// </summary>
    private static void MakeRoomForApron(Database database) => ChangePlayers(database, static (state, _) =>
    {
        const int lessons = 2;
        if (!state.ContainsKey("challenges") || !state["challenges"].ContainsKey("1"))
        {
            return;
        }

        var stages = Amf.NewArray();
        if (state.GetInt("tutorialPhaseIndex") >= lessons)
        {
            stages["1"] = new Amf { ["complete"] = 1, ["tasks"] = Amf.NewArray() };
        }

        foreach (var (number, stage) in state["challenges"]["1"]["stages"].Content)
        {
            stages[$"{int.Parse(number, CultureInfo.InvariantCulture) + 1}"] = stage;
        }

        state["challenges"]["1"]["stages"] = stages;
    });

    /// <summary>
    /// Gives devices a table of their own, because several devices can now lead to one player. Also adds the table of
    /// sign-in codes, whose numbers are never used again.
    /// </summary>
    private static void SeparateDevices(Database database)
    {
        database.Run("CREATE TABLE devices (device TEXT PRIMARY KEY, uid INTEGER NOT NULL) STRICT");
        database.Run("INSERT INTO devices SELECT device, uid FROM players");
        database.Run("CREATE TABLE players_without_devices (uid INTEGER PRIMARY KEY, state BLOB NOT NULL, hidden BLOB NOT NULL) STRICT");
        database.Run("INSERT INTO players_without_devices SELECT uid, state, hidden FROM players");
        database.Run("DROP TABLE players");
        database.Run("ALTER TABLE players_without_devices RENAME TO players");
        database.Run("CREATE TABLE codes (number INTEGER PRIMARY KEY AUTOINCREMENT, hash BLOB NOT NULL UNIQUE, uid INTEGER UNIQUE) STRICT");
    }

    /// <summary>
    /// Adds a column to the saved answers for a fingerprint of the command, which no longer gets values.
    /// </summary>
    private static void AddWhatCommandsSaid(Database database) => database.Run("ALTER TABLE answers ADD COLUMN said TEXT");

    /// <summary>
    /// Adds 100 to the numbers of offers. Offers used to have the same numbers as items in the bank, so a payment could
    /// mean either.
    /// </summary>
    /// <remarks>
    /// A daily offer that hasn't been bought keeps its old number. That number is invalid now, so the server draws new
    /// daily offers later. Purchases that were never delivered are removed, because they would keep their items from
    /// being sold.
    /// </remarks>
    private static void MoveOffers(Database database) => ChangePlayers(database, static (state, _) =>
    {
        const int moved = 100;
        var offers = Amf.NewArray();
        foreach (var (id, offer) in Part("offers"))
        {
            offers[$"{int.Parse(id, CultureInfo.InvariantCulture) + moved}"] = offer;
        }

        state["offers"] = offers;
        foreach (var (_, place) in Part("dailyOffers"))
        {
            if (place.GetBool("bought"))
            {
                place["offerId"] = place.GetInt("offerId") + moved;
            }
        }

        state.Unset("bankPending");

        AmfContent Part(string name) => state.ContainsKey(name) ? state[name].Content : [];
    });

    /// <summary>
    /// Creates the first tables. They may exist already, because the first versions of the game created them without
    /// counting steps.
    /// </summary>
    private static void CreateTables(Database database)
    {
        database.Run("""
            CREATE TABLE IF NOT EXISTS players (
                uid INTEGER PRIMARY KEY,
                device TEXT NOT NULL UNIQUE,
                state BLOB NOT NULL,
                hidden BLOB NOT NULL) STRICT
            """);
        database.Run("""
            CREATE TABLE IF NOT EXISTS answers (
                id INTEGER PRIMARY KEY,
                uid INTEGER NOT NULL,
                sq TEXT NOT NULL,
                content TEXT,
                reply BLOB NOT NULL,
                state_within INTEGER NOT NULL) STRICT
            """);
        database.Run("CREATE INDEX IF NOT EXISTS answers_of_player ON answers (uid, content)");
    }
}
