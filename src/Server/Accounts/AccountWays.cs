using System.Security.Cryptography;
using System.Text;

namespace Kesh.Server.Accounts;

/// <summary>
/// Finds players by their devices, or by a code with which they sign in on other devices. Only hashes of the codes are
/// saved. A player has at most one code, and a new code has no player yet.
/// </summary>
internal sealed class AccountWays(Database database)
{
    public long? FindPlayer(string device) =>
        database.Get<long>("SELECT uid FROM devices WHERE device = ?1", device) is > 0 and var uid ? uid : null;

    /// <summary>
    /// Makes the device log in as this player from now on. The data of the player who used it before stay as they are.
    /// </summary>
    public void Lead(string device, long uid) => database.Run(
        """
        INSERT INTO devices (device, uid, place) SELECT ?1, ?2, coalesce(max(place), 0) + 1 FROM devices WHERE uid = ?2
            ON CONFLICT (device) DO UPDATE SET uid = ?2, place = excluded.place WHERE uid <> ?2
        """,
        device, uid);

    /// <summary>
    /// Returns the ids of all players to whom a device leads. Players who can only return with their code aren't
    /// included.
    /// </summary>
    public HashSet<long> GetReachable() => [.. database.Read("SELECT DISTINCT uid FROM devices", static row => row.GetInt64(0))];

    /// <summary>
    /// Saves a new code and returns its public number. Also deletes codes that no player has taken within a day.
    /// </summary>
    public long AddCode(string code, DateTimeOffset now)
    {
        // Also delete codes that seem to come from more than a day in the future. Either the clock was ahead when they
        // were created, or it is behind now.
        database.Run("DELETE FROM codes WHERE uid IS NULL AND abs(made - ?1) > 24 * 60 * 60", now.ToUnixTimeSeconds());
        database.Run("INSERT INTO codes (hash, made) VALUES (?1, ?2)", Hash(code), now.ToUnixTimeSeconds());
        return database.Get<long>("SELECT last_insert_rowid()");
    }

    /// <summary>
    /// Returns the code's number and its player, who is null if the code is still new. Returns null for an unknown
    /// code.
    /// </summary>
    public (long Number, long? Uid)? FindCode(string code) => database.Read<(long, long?)?>(
        "SELECT number, uid FROM codes WHERE hash = ?1",
        static row => (row.GetInt64(0), row.IsDBNull(1) ? null : row.GetInt64(1)),
        Hash(code)).FirstOrDefault();

    /// <summary>Returns the number of the player's code; null if they have none.</summary>
    public long? FindCodeOf(long uid) =>
        database.Get<long>("SELECT number FROM codes WHERE uid = ?1", uid) is > 0 and var number ? number : null;

    /// <summary>
    /// Gives the code to a player, even if it belonged to another one. The new owner's earlier code becomes invalid.
    /// </summary>
    public void GiveCode(long number, long uid) => database.Together(() => SetCode(number, uid));

    /// <summary>
    /// Gives a new code to a player, and removes the devices that came to the player after the one that has asked for
    /// the code. Returns the removed devices.
    /// </summary>
    /// <remarks>
    /// In this way, players can shut out somebody who has used their old code. Earlier devices stay, because the one
    /// that asks may itself be a stranger's.
    /// </remarks>
    public List<string> GiveNewCode(long number, long uid, string device)
    {
        List<string> removed = [];
        database.Together(() =>
        {
            SetCode(number, uid);
            removed = database.Read(
                "SELECT device FROM devices WHERE uid = ?1 AND place > (SELECT place FROM devices WHERE device = ?2)",
                static row => row.GetString(0), uid, device);
            removed.ForEach(later => database.Run("DELETE FROM devices WHERE device = ?1", later));
        });
        return removed;
    }

    public void DropCode(long uid) => database.Run("DELETE FROM codes WHERE uid = ?1", uid);

    private void SetCode(long number, long uid)
    {
        database.Run("DELETE FROM codes WHERE uid = ?1 AND number <> ?2", uid, number);
        database.Run("UPDATE codes SET uid = ?1 WHERE number = ?2", uid, number);
    }

    private static byte[] Hash(string code) => SHA256.HashData(Encoding.UTF8.GetBytes(code));
}
