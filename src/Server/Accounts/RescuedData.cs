using Microsoft.Data.Sqlite;

namespace Kesh.Server.Accounts;

/// <summary>
/// Players' data made of what is still readable in a damaged file, and of the copy where that isn't enough. Nobody has to know which page
/// was damaged: a row is there or not.
/// </summary>
internal static class RescuedData
{
    /// <summary>Maximum number of players that may have joined since the copy was made. Real servers have far fewer.</summary>
    private const long MostSinceCopy = 100_000;

    /// <summary>Puts all readable rows of a file into new tables, in the form that this game knows.</summary>
    /// <param name="file">Nobody works with it.</param>
    /// <param name="sibling">Tells which form the rows have if the file itself can't say so: the two are of one age as a rule.</param>
    public static Database Read(string file, string sibling)
    {
        var pages = new DataPages(file);
        var data = new Database(null);
        try
        {
            DataSteps.Begin(data, pages.Steps ?? new DataPages(sibling).Steps);
            var tables = data.Read("SELECT name, wr FROM pragma_table_list WHERE strict", static row => (Name: row.GetString(0), IsIndex: row.GetBoolean(1)))
                .ConvertAll(table => new Table(table.Name, table.IsIndex, data.Read(
                    "SELECT name, type, [notnull] AND dflt_value IS NULL, pk FROM pragma_table_info(?1)",
                    static row => new Column(row.GetString(0), row.GetString(1), row.GetBoolean(2), row.GetBoolean(3)),
                    table.Name)));
            data.Together(() =>
            {
                foreach (var row in pages.ReadRows())
                {
                    // One index has all that the table of devices has, and its row ids.
                    var found = row is { IsFromIndex: true, Values: [string device, long uid, long] } ? new DataRow(false, 0, [device, uid]) : row;
                    tables.Find(table => table.Fits(found))?.Add(data, found);
                }
            });
            DataSteps.Take(data);
            return data;
        }
        catch
        {
            data.Dispose();
            throw;
        }
    }

    /// <summary>Adds what the rescued data lack. Players whose own record was lost continue from the copy, and find a letter about it.</summary>
    /// <param name="data">From the damaged file.</param>
    /// <param name="copy">The copy that was made at the last start.</param>
    /// <param name="time">When the copy was made.</param>
    public static void Complete(Database data, Database copy, DateTimeOffset time) => data.Together(() =>
    {
        AddAll("deleted", "uid");
        data.Run("DELETE FROM players WHERE uid IN (SELECT uid FROM deleted)");
        var whole = FindWhole(data);
        var gone = data.Read("SELECT uid FROM deleted", static row => row.GetInt64(0)).ToHashSet();
        foreach (var uid in FindWhole(copy).Except(whole).Except(gone))
        {
            DamagedPlayers.GoBack(uid, copy, time, data);
        }

        AddAll("devices", "device", "uid");
        AddAll("codes", "number", "hash", "uid", "made");
        AddAll("season_places", "season", "place", "uid", "rating", "rating_max");

        // Commands of earlier runs that games may still repeat. Their numbers mean others by now.
        foreach (var answer in copy.Read("SELECT uid, '', said, content, reply, state_within FROM answers WHERE content IS NOT NULL", GetValues))
        {
            data.Run(
                """
                INSERT INTO answers (uid, sq, said, content, reply, state_within) SELECT ?1, ?2, ?3, ?4, ?5, ?6
                    WHERE NOT EXISTS (SELECT 1 FROM answers WHERE uid = ?1 AND content = ?4)
                """,
                answer);
        }

        void AddAll(string table, params string[] columns)
        {
            foreach (var row in copy.Read($"SELECT {string.Join(", ", columns)} FROM {table}", GetValues))
            {
                Insert(data, table, columns, row);
            }
        }
    });

    /// <summary>Makes sure that what is still missing can't do any harm.</summary>
    public static void Finish(Database data) => data.Together(() =>
    {
        // A list with gaps would be taken for a complete one. If it is removed, it is made again from the players' own records.
        data.Run("DELETE FROM season_places WHERE season IN (SELECT season FROM season_places GROUP BY season HAVING count(*) < max(place))");

        // Numbers that may have been given to players and codes that are lost must not mean others.
        data.Run(
            """
            INSERT INTO deleted (uid) SELECT coalesce(max(uid), 0) + ?1 FROM (SELECT uid FROM players UNION ALL SELECT uid FROM deleted
                UNION ALL SELECT uid FROM devices UNION ALL SELECT uid FROM codes UNION ALL SELECT uid FROM season_places)
            """,
            MostSinceCopy);
        data.Run("DELETE FROM sqlite_sequence WHERE name = 'codes'");
        data.Run("INSERT INTO sqlite_sequence SELECT 'codes', coalesce(max(number), 0) + ?1 FROM codes", MostSinceCopy);
    });

    private static HashSet<long> FindWhole(Database data) =>
    [
        .. data.Read("SELECT uid, state, hidden FROM players", static row =>
                (Uid: row.GetInt64(0), IsWhole: PlayerRecord.Read(row.GetFieldValue<byte[]>(1)) != null && PlayerRecord.Read(row.GetFieldValue<byte[]>(2)) != null))
            .Where(static player => player.IsWhole).Select(static player => player.Uid),
    ];

    /// <summary>Adds a row unless there already is one with the same key.</summary>
    private static void Insert(Database data, string table, IEnumerable<string> columns, object?[] values) => data.Run(
        $"INSERT OR IGNORE INTO {table} ({string.Join(", ", columns)}) VALUES ({string.Join(", ", Enumerable.Range(1, values.Length).Select(static i => $"?{i}"))})",
        values);

    private static object[] GetValues(SqliteDataReader row)
    {
        var values = new object[row.FieldCount];
        row.GetValues(values);
        return values;
    }

    /// <param name="IsNeeded">There is no row without a value here.</param>
    /// <param name="IsKey">Part of what tells rows apart.</param>
    private sealed record Column(string Name, string Type, bool IsNeeded, bool IsKey);

    private sealed record Table(string Name, bool IsIndex, List<Column> Columns)
    {
        /// <summary>No two of our tables have rows that look alike: so a row tells by itself to which it belongs.</summary>
        public bool Fits(DataRow row) =>
            row.IsFromIndex == IsIndex && row.Values.Length <= Columns.Count && !Columns.Skip(row.Values.Length).Any(static column => column.IsNeeded)
            && row.Values.Zip(Columns, (value, column) => IsId(column) ? value == null : value switch
            {
                null => !column.IsNeeded,
                long => column.Type == "INTEGER",
                string => column.Type == "TEXT",
                byte[] => column.Type == "BLOB",
                _ => false,
            }).All(static fits => fits)
            // The database itself notes in this form which numbers it has given to codes.
            && row.Values is not ["codes", long];

        public void Add(Database data, DataRow row)
        {
            var values = row.Values.Zip(Columns, (value, column) => IsId(column) ? row.Id : value).ToArray();
            Insert(data, Name, Columns.Take(values.Length).Select(static column => column.Name), values);
        }

        private bool IsId(Column column) => column.IsKey && column.Type == "INTEGER" && !IsIndex;
    }
}
