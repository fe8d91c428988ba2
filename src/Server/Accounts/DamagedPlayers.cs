using Kesh.Runtime;
using Microsoft.Data.Sqlite;

namespace Kesh.Server.Accounts;

/// <summary>
/// Repairs the data of players whose records can't be read completely. These players continue from the latest backup,
/// or start again if their records can't be read from any. All other players keep everything.
/// </summary>
internal static class DamagedPlayers
{
    /// <param name="data">The players' data, which no game uses yet.</param>
    /// <param name="file">Path of the data file. The damaged records are saved beside it.</param>
    public static void Repair(Database data, string file)
    {
        var damaged = Find(data);
        foreach (var (uid, state, hidden) in damaged)
        {
            PutAside(state, $"{file}.{uid}.state");
            PutAside(hidden, $"{file}.{uid}.hidden");
        }

        GoBack(damaged, () => Backup.Open(file), data);
    }

    /// <summary>
    /// Called for a new copy of the data before it replaces the previous one. Damaged players keep their records from
    /// the previous copy.
    /// </summary>
    public static void KeepEarlier(Database next, string dataFile)
    {
        var damaged = Find(next);
        if (damaged.Count > 0)
        {
            var players = string.Join(", ", damaged.Select(static player => player.Uid));
            Log.Warning($"#server# Records of players are damaged ({players}): the next start mends them");
            GoBack(damaged, () => Backup.Open(dataFile), next);
        }
    }

    /// <summary>Replaces damaged records in a backup with those of an earlier one.</summary>
    /// <param name="openEarlier">Called only if there are damaged records.</param>
    public static void Complete(Database backup, Func<Backup?> openEarlier) => GoBack(Find(backup), openEarlier, backup);

    /// <summary>
    /// Replaces a player's record and saved answers with those in the backup. What can't be read from the backup is
    /// deleted.
    /// </summary>
    /// <param name="backup">Null if there is none or it can't be used.</param>
    public static void GoBack(long uid, Backup? backup, Database data)
    {
        // The effects of commands since the backup was made are lost, so their answers must go too. Otherwise the same
        // commands would only get their old answers and change nothing.
        data.Run("DELETE FROM answers WHERE uid = ?1", uid);
        data.Run("DELETE FROM players WHERE uid = ?1", uid);
        if (backup != null)
        {
            TakeOver(uid, backup.Data, backup.Time, data);
        }
    }

    private static void GoBack(List<DamagedPlayer> players, Func<Backup?> open, Database data)
    {
        if (players.Count > 0)
        {
            using var backup = open();
            data.Together(() => players.ForEach(player => GoBack(player.Uid, backup, data)));
        }
    }

    private static List<DamagedPlayer> Find(Database data) =>
        [.. data.Read("SELECT uid, state, hidden FROM players", FindDamage).OfType<DamagedPlayer>()];

    private static DamagedPlayer? FindDamage(SqliteDataReader row)
    {
        var (state, hidden) = (row.GetFieldValue<byte[]>(1), row.GetFieldValue<byte[]>(2));
        return PlayerRecord.Read(state) == null || PlayerRecord.Read(hidden) == null ? new DamagedPlayer(row.GetInt64(0), state, hidden) : null;
    }

    private static void PutAside(byte[] record, string path)
    {
        File.WriteAllBytes(path, record);
        DamagedFile.PutAside(path, "a player's record is damaged");
    }

    private static void TakeOver(long uid, Database kept, DateTimeOffset time, Database data)
    {
        foreach (var (bytes, hidden) in kept.Read(
            "SELECT state, hidden FROM players WHERE uid = ?1", static row => (row.GetFieldValue<byte[]>(0), row.GetFieldValue<byte[]>(1)), uid))
        {
            if (PlayerRecord.Read(bytes) is { } state && PlayerRecord.Read(hidden) != null)
            {
                Restoration.Note(state, time);
                data.Run("INSERT INTO players (uid, state, hidden) VALUES (?1, ?2, ?3)", uid, state.Encode(), hidden);
            }
        }

        const string columns = "uid, sq, said, content, reply, state_within";
        foreach (var answer in kept.Read($"SELECT {columns} FROM answers WHERE uid = ?1 ORDER BY id", static row =>
        {
            var values = new object[row.FieldCount];
            row.GetValues(values);
            return values;
        }, uid))
        {
            data.Run($"INSERT INTO answers ({columns}) VALUES (?1, ?2, ?3, ?4, ?5, ?6)", answer);
        }
    }

    private sealed record DamagedPlayer(long Uid, byte[] State, byte[] Hidden);
}
