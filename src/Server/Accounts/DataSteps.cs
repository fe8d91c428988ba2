using System.Globalization;
using Kesh.Core.Amf3;
using Kesh.Core.Text;
using Kesh.Net.Login;
using Kesh.Runtime;

namespace Kesh.Server.Accounts;

/// <summary>
/// Carries the players' data over from any earlier game to this one. A data file knows how many of the steps it has seen,
/// and only the others change it.
/// </summary>
internal static class DataSteps
{
    /// <summary>More than there will ever be: a file that claims to have seen more is damaged, and doesn't come from a newer game.</summary>
    public const int Most = 1000;

    /// <summary>Players' files have seen these: add new ones at the end, and leave those that stand as they are.</summary>
    private static readonly Action<Database>[] Steps =
    [
        CreateTables, AddWhatCommandsSaid, MoveOffers, SeparateDevices, MakeRoomForApron, AddDeleted, AddWhenCodesWereMade,
        MoveCareer, MoveEventRewards, ShortenNames, JoinYards, AddSeasonPlaces, KeepDevicesTwice,
    ];

    /// <exception cref="OutdatedGameException">A later game has changed the file.</exception>
    public static void Take(Database database)
    {
        var seen = database.Get<long>("PRAGMA user_version");
        if (seen > Steps.Length)
        {
            throw new OutdatedGameException(
                $"The players' data come from a newer game (their version is {seen}, this game knows {Steps.Length}): update this one.");
        }

        Take(database, (int)seen, Steps.Length);

        if (seen < Steps.Length && database.Get<long>("SELECT count(*) FROM deleted") > 0)
        {
            // Earlier games left it readable.
            database.Compact();
        }
    }

    /// <summary>Makes the tables as they were after some of the steps.</summary>
    /// <param name="database">Has none yet.</param>
    /// <param name="seen">Number of steps; null for all.</param>
    public static void Begin(Database database, int? seen)
    {
        Take(database, 0, Math.Clamp(seen ?? Steps.Length, 1, Steps.Length));
        if (seen > Steps.Length)
        {
            // A newer version of the game wrote these rows, and only it knows what they mean.
            database.Run($"PRAGMA user_version = {seen}");
        }
    }

    private static void Take(Database database, int from, int to)
    {
        for (var step = from; step < to; step++)
        {
            database.Together(() =>
            {
                Steps[step](database);
                database.Run($"PRAGMA user_version = {step + 1}");
            });
        }
    }

    /// <summary>
    /// All devices can be on one page. If it gets damaged in the data and in the copy, players are still found through this index, see
    /// <see cref="RescuedData"/>.
    /// </summary>
    private static void KeepDevicesTwice(Database database) => database.Run("CREATE INDEX IF NOT EXISTS players_of_devices ON devices (device, uid)");

    /// <summary>Lists of earlier seasons are worked out once more, from what the players remember.</summary>
    private static void AddSeasonPlaces(Database database) => database.Run("""
        CREATE TABLE IF NOT EXISTS season_places (
            season INTEGER NOT NULL,
            place INTEGER NOT NULL,
            uid INTEGER NOT NULL,
            rating INTEGER NOT NULL,
            rating_max INTEGER NOT NULL,
            PRIMARY KEY (season, place)) STRICT, WITHOUT ROWID
        """);

    /// <summary>For steps that change what is known of each player: the state that travels, and what only the server sees.</summary>
    public static void ChangePlayers(Database database, Action<Amf, Amf> change)
    {
        var players = database.Read("SELECT uid, state, hidden FROM players", static row =>
            (Uid: row.GetInt64(0), State: PlayerRecord.Read(row.GetFieldValue<byte[]>(1)), Hidden: PlayerRecord.Read(row.GetFieldValue<byte[]>(2))));
        foreach (var (uid, state, hidden) in players)
        {
            // What is damaged stays as it is until it is repaired.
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
                // One player's oddity must not keep all others out.
                Log.Error($"#server# The player {uid} can't be carried over to this game and stays as he was", error);
                continue;
            }

            database.Run("UPDATE players SET state = ?1, hidden = ?2 WHERE uid = ?3", state.Encode(), hidden.Encode(), uid);
        }
    }

    /// <summary>One page was a community for each language, and paid for both.</summary>
    private static void JoinYards(Database database) => ChangePlayers(database, static (state, _) =>
    {
        if (state.ContainsKey("communityRewards") && state["communityRewards"] is var rewards && rewards.ContainsKey("2"))
        {
            rewards["1"] = Math.Max(rewards.GetInt("1"), rewards.GetInt("2"));
            rewards.Unset("2");
        }
    });

    /// <summary>Names could have 200 letters, also such as no font of the game has.</summary>
    private static void ShortenNames(Database database) => ChangePlayers(database, static (state, _) =>
        state["name"] = PlayerName.Fit(state.GetString("name")) ?? PlayerName.Nameless(state.GetLong("uid")));

    /// <summary>
    /// The points that lead to an event's later rewards rose. Who has taken one, while the event runs, doesn't get it a second time.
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
    /// The first challenge's stages got more tasks, and others. What is complete stays so. Who is in the middle of a stage has as many tasks
    /// left as before, and who has none behind him begins with the new ones.
    /// </summary>
    private static void MoveCareer(Database database) => ChangePlayers(database, static (state, _) =>
    {
        const int open = 1;
        const int taken = 3;
        const int wholeGoal = 1_000_000; // The game shows no more than what a task asks for.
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

    /// <summary>Nobody knows it of those that stand: they count as old, and go with the next new one unless they belong to somebody.</summary>
    private static void AddWhenCodesWereMade(Database database) =>
        database.Run("ALTER TABLE codes ADD COLUMN made INTEGER NOT NULL DEFAULT 0");

    private static void AddDeleted(Database database) => database.Run("CREATE TABLE deleted (uid INTEGER PRIMARY KEY) STRICT");

    /// <summary>
    /// A stage came in front of the first challenge's others. Who is through with the tutorial doesn't need it, and goes on where he was.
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

    /// <summary>Each player had one device. Now several may lead to him, and so may a code. Numbers of codes never come again.</summary>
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

    /// <summary>Answers from before it have none.</summary>
    private static void AddWhatCommandsSaid(Database database) => database.Run("ALTER TABLE answers ADD COLUMN said TEXT");

    /// <summary>
    /// Offers had the numbers of items in the bank, so a payment could mean either. Now they begin at 101. Deals of the day that
    /// aren't taken keep the old numbers, which mean nothing any more: others come in their place. Purchases that were only
    /// noted, and never handed out, would keep their items from being sold.
    /// </summary>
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

    /// <summary>The first games made them without counting steps.</summary>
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
