using Kesh.Server.Leaders;
using Microsoft.Data.Sqlite;

namespace Kesh.Server.Accounts;

/// <summary>
/// Rebuilds the players' data from a damaged file. Uses the rows that can still be read, and fills gaps from an earlier
/// copy of the data.
/// </summary>
internal static class RescuedData
{
    /// <summary>
    /// Number of player ids and code numbers that stay unused after the highest known one, because lost players and
    /// codes may have had them.
    /// </summary>
    private const long MaxSinceCopy = 100_000;

    /// <summary>Puts all readable rows of a file into new tables, in the current format.</summary>
    /// <param name="file">A file that no process is using.</param>
    /// <param name="steps">
    /// Number of <see cref="DataSteps"/> that have been applied to the rows; null for all.
    /// </param>
    public static Database Read(string file, int? steps)
    {
        var pages = new DataPages(file);
        var data = new Database(null);
        try
        {
            DataSteps.Begin(data, steps);
            var tables = data.Read("SELECT name, wr FROM pragma_table_list WHERE strict", static row => (Name: row.GetString(0), IsIndex: row.GetBoolean(1)))
                .ConvertAll(table => new Table(table.Name, table.IsIndex, data.Read(
                    "SELECT name, type, [notnull] AND dflt_value IS NULL, pk FROM pragma_table_info(?1)",
                    static row => new Column(row.GetString(0), row.GetString(1), row.GetBoolean(2), row.GetBoolean(3)),
                    table.Name)));
            data.Together(() =>
            {
                foreach (var row in pages.ReadRows())
                {
                    // Lost devices can be recovered from the index players_of_devices, which repeats the whole table.
                    // Its entries end with a row id, which the table's own rows don't contain.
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

    /// <summary>
    /// Adds what the rescued data lack. Players whose own record was lost continue from the backup, and get a letter
    /// about it.
    /// </summary>
    /// <param name="data">The data from the damaged file.</param>
    public static void Complete(Database data, Backup backup) => data.Together(() =>
    {
        var copy = backup.Data;
        AddAll("deleted", "uid");
        data.Run("DELETE FROM players WHERE uid IN (SELECT uid FROM deleted)");
        var whole = FindWhole(data);
        var gone = data.Read("SELECT uid FROM deleted", static row => row.GetInt64(0)).ToHashSet();
        foreach (var uid in FindWhole(copy).Except(whole).Except(gone))
        {
            DamagedPlayers.GoBack(uid, backup, data);
        }

        AddAll("server", "id");
        AddAll("devices", "device", "uid");
        AddAll("codes", "number", "hash", "uid", "made");
        AddAll("season_places", "season", "place", "uid", "rating", "rating_max");

        // Add the answers to commands that games save on disk, because a game can repeat these commands much later.
        foreach (var answer in copy.Read("SELECT uid, content, reply, state_within FROM answers WHERE instr(content, ' ') = 0", GetValues))
        {
            data.Run(
                """
                INSERT INTO answers (uid, sq, content, reply, state_within) SELECT ?1, '', ?2, ?3, ?4
                    WHERE NOT EXISTS (SELECT 1 FROM answers WHERE uid = ?1 AND content = ?2)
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

    /// <summary>
    /// Sets incomplete rankings aside, and makes sure that ids of lost players and numbers of lost codes aren't used
    /// again.
    /// </summary>
    public static void Finish(Database data) => data.Together(() =>
    {
        // Set aside incomplete rankings, so that they aren't taken for complete ones. The server makes the previous
        // season's ranking again from the players' own records. A ranking that has lost only its last places isn't
        // recognised as incomplete if at least Rivals.Most places are left.
        data.Run(
            """
            UPDATE OR REPLACE season_places SET season = -abs(season) WHERE season IN
                (SELECT season FROM season_places GROUP BY season HAVING count(*) < max(max(place), ?1))
            """,
            (long)Rivals.Most);

        // Some rows may lack the order in which devices came to their player. If a new code removed devices by an
        // incomplete order, it could remove the owner's own.
        data.Run("UPDATE devices SET place = 0");

        // Ids of lost players and numbers of lost codes must not be used again.
        data.Run(
            """
            INSERT INTO deleted (uid) SELECT coalesce(max(uid), 0) + ?1 FROM (SELECT uid FROM players UNION ALL SELECT uid FROM deleted
                UNION ALL SELECT uid FROM devices UNION ALL SELECT uid FROM codes UNION ALL SELECT uid FROM season_places)
            """,
            MaxSinceCopy);
        data.Run("DELETE FROM sqlite_sequence WHERE name = 'codes'");
        data.Run("INSERT INTO sqlite_sequence SELECT 'codes', coalesce(max(number), 0) + ?1 FROM codes", MaxSinceCopy);
    });

    private static HashSet<long> FindWhole(Database data) =>
    [
        .. data.Read("SELECT uid, state, hidden FROM players", static row =>
                (Uid: row.GetInt64(0),
                    IsWhole: PlayerRecord.Read(row.GetFieldValue<byte[]>(1)) != null && PlayerRecord.Read(row.GetFieldValue<byte[]>(2)) != null))
            .Where(static player => player.IsWhole).Select(static player => player.Uid),
    ];

    /// <summary>Adds a row unless it would repeat a key or another unique value.</summary>
    private static void Insert(Database data, string table, IEnumerable<string> columns, object?[] values) => data.Run(
        $"INSERT OR IGNORE INTO {table} ({string.Join(", ", columns)}) VALUES ({string.Join(
            ", ", Enumerable.Range(1, values.Length).Select(static i => $"?{i}"))})",
        values);

    private static object[] GetValues(SqliteDataReader row)
    {
        var values = new object[row.FieldCount];
        row.GetValues(values);
        return values;
    }

    /// <param name="IsNeeded">Whether every row has a value in this column.</param>
    private sealed record Column(string Name, string Type, bool IsNeeded, bool IsKey);

    private sealed record Table(string Name, bool IsIndex, List<Column> Columns)
    {
        /// <summary>
        /// Whether the row belongs to this table. The types of its values are enough to tell, because they differ
        /// between all tables.
        /// </summary>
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
            // Skip the row in which the database itself remembers the highest code number. It would look like a device
            // with the name "codes".
            && row.Values is not ["codes", long];

        public void Add(Database data, DataRow row)
        {
            var values = row.Values.Zip(Columns, (value, column) => IsId(column) ? row.Id : value).ToArray();
            Insert(data, Name, Columns.Take(values.Length).Select(static column => column.Name), values);
        }

        private bool IsId(Column column) => column.IsKey && column.Type == "INTEGER" && !IsIndex;
    }
}
