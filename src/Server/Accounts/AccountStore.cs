using Kesh.Core.Amf3;
using Microsoft.Data.Sqlite;

namespace Kesh.Server.Accounts;

/// <summary>
/// The players' data. A command's outcome is one statement and so one transaction: the process may be killed at any
/// moment. The caller makes sure that one thread at a time works here.
/// </summary>
public sealed class AccountStore : IDisposable
{
    /// <summary>Small numbers are bots.</summary>
    private const long FirstUid = 1000;

    private readonly SqliteConnection _database;
    private readonly SqliteCommand _save;
    private readonly Dictionary<long, Account> _accounts = [];

    public AccountStore(string? file)
    {
        var source = new SqliteConnectionStringBuilder { DataSource = file ?? ":memory:", Pooling = false };
        _database = new SqliteConnection(source.ToString());
        _database.Open();
        Run("PRAGMA journal_mode = WAL");
        Run("PRAGMA synchronous = NORMAL");
        Run("""
            CREATE TABLE IF NOT EXISTS players (
                uid INTEGER PRIMARY KEY,
                device TEXT NOT NULL UNIQUE,
                state BLOB NOT NULL,
                hidden BLOB NOT NULL,
                last_sq TEXT,
                last_reply BLOB) STRICT
            """);
        _save = Prepare(
            "UPDATE players SET state = $state, hidden = $hidden, last_sq = $sq, last_reply = $reply WHERE uid = $uid",
            "$state", "$hidden", "$sq", "$reply", "$uid");
        _save.Prepare();
    }

    /// <summary>
    /// The account of a device; a new one gets the state that <paramref name="create"/> makes for its number.
    /// </summary>
    public Account FindOrCreate(string device, Func<long, Amf> create)
    {
        using var find = Prepare("SELECT uid FROM players WHERE device = $device", "$device");
        find.Parameters[0].Value = device;
        if (find.ExecuteScalar() is long known)
        {
            return Find(known)!;
        }

        using var next = Prepare("SELECT max(coalesce(max(uid) + 1, 0), $first) FROM players", "$first");
        next.Parameters[0].Value = FirstUid;
        var uid = (long)next.ExecuteScalar()!;
        using var insert = Prepare(
            "INSERT INTO players (uid, device, state, hidden) VALUES ($uid, $device, $state, $hidden)",
            "$uid", "$device", "$state", "$hidden");
        Set(insert, uid, device, create(uid).Encode(), Amf.NewArray().Encode());
        insert.ExecuteNonQuery();
        return Find(uid)!;
    }

    public Account? Find(long uid)
    {
        if (_accounts.TryGetValue(uid, out var account))
        {
            return account;
        }

        using var load = Prepare("SELECT state, hidden, last_sq, last_reply FROM players WHERE uid = $uid", "$uid");
        load.Parameters[0].Value = uid;
        using var row = load.ExecuteReader();
        if (!row.Read())
        {
            return null;
        }

        account = new Account(uid, row.GetFieldValue<byte[]>(0), row.GetFieldValue<byte[]>(1))
        {
            LastSq = row.IsDBNull(2) ? null : row.GetString(2),
            LastReply = row.IsDBNull(3) ? null : row.GetFieldValue<byte[]>(3),
        };
        _accounts.Add(uid, account);
        return account;
    }

    /// <summary>
    /// Writes what the last command changed, together with its reply; commands without effect cost nothing.
    /// </summary>
    public void Save(Account account)
    {
        if (account.Changes() is { } changes)
        {
            Write(account, changes.State, changes.Hidden);
        }
    }

    /// <summary>A new run of the game counts its commands from the beginning.</summary>
    public void ForgetLastCommand(Account account)
    {
        (account.LastSq, account.LastReply) = (null, null);
        Write(account, account.State.Encode(), account.Hidden.Encode());
    }

    public void Dispose()
    {
        _save.Dispose();
        _database.Dispose();
    }

    private static void Set(SqliteCommand command, params ReadOnlySpan<object?> values)
    {
        for (var i = 0; i < values.Length; i++)
        {
            command.Parameters[i].Value = values[i] ?? DBNull.Value;
        }
    }

    private void Write(Account account, byte[] state, byte[] hidden)
    {
        Set(_save, state, hidden, account.LastSq, account.LastReply, account.Uid);
        _save.ExecuteNonQuery();
        account.MarkSaved(state, hidden);
    }

    private SqliteCommand Prepare(string text, params ReadOnlySpan<string> parameters)
    {
        var command = _database.CreateCommand();
        command.CommandText = text;
        foreach (var name in parameters)
        {
            command.Parameters.Add(new SqliteParameter { ParameterName = name });
        }

        return command;
    }

    private void Run(string text)
    {
        using var command = Prepare(text);
        command.ExecuteNonQuery();
    }
}
