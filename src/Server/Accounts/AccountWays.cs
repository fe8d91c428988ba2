using System.Security.Cryptography;
using System.Text;

namespace Kesh.Server.Accounts;

/// <summary>
/// What leads to the players: the device decides who plays on it, and a code lets other devices join him. Of codes only a hash is
/// kept. A player has one at most; one that belongs to nobody is new.
/// </summary>
internal sealed class AccountWays(Database database)
{
    public long? FindPlayer(string device) =>
        database.Get<long>("SELECT uid FROM devices WHERE device = ?1", device) is > 0 and var uid ? uid : null;

    /// <summary>From now on this player plays on the device. Whoever did so before stays as he is.</summary>
    public void Lead(string device, long uid) => database.Run(
        "INSERT INTO devices (device, uid) VALUES (?1, ?2) ON CONFLICT (device) DO UPDATE SET uid = ?2", device, uid);

    /// <summary>The players to whom a device leads; all others were left behind.</summary>
    public HashSet<long> GetReachable() => [.. database.Read("SELECT DISTINCT uid FROM devices", static row => row.GetInt64(0))];

    /// <summary>
    /// Keeps a new code, and gives it the number by which anybody may know it. Those that nobody has taken for a day go.
    /// </summary>
    public long AddCode(string code, DateTimeOffset now)
    {
        // The device's clock may have been ahead when they were made.
        database.Run("DELETE FROM codes WHERE uid IS NULL AND abs(made - ?1) > 24 * 60 * 60", now.ToUnixTimeSeconds());
        database.Run("INSERT INTO codes (hash, made) VALUES (?1, ?2)", Hash(code), now.ToUnixTimeSeconds());
        return database.Get<long>("SELECT last_insert_rowid()");
    }

    /// <summary>None for a code that this server doesn't know. The player is null if it is still nobody's.</summary>
    public (long Number, long? Uid)? FindCode(string code) => database.Read<(long, long?)?>(
        "SELECT number, uid FROM codes WHERE hash = ?1", static row => (row.GetInt64(0), row.IsDBNull(1) ? null : row.GetInt64(1)), Hash(code)).FirstOrDefault();

    /// <summary>The number of the player's code.</summary>
    public long? FindCodeOf(long uid) =>
        database.Get<long>("SELECT number FROM codes WHERE uid = ?1", uid) is > 0 and var number ? number : null;

    /// <summary>Takes the code from whomever it belonged to. The one that the player had before leads nowhere any more.</summary>
    public void GiveCode(long number, long uid) => database.Together(() =>
    {
        database.Run("DELETE FROM codes WHERE uid = ?1 AND number <> ?2", uid, number);
        database.Run("UPDATE codes SET uid = ?1 WHERE number = ?2", uid, number);
    });

    /// <summary>The player's code leads nowhere any more.</summary>
    public void DropCode(long uid) => database.Run("DELETE FROM codes WHERE uid = ?1", uid);

    private static byte[] Hash(string code) => SHA256.HashData(Encoding.UTF8.GetBytes(code));
}
