using Kesh.Runtime;
using Microsoft.Data.Sqlite;

namespace Kesh.Server.Accounts;

/// <summary>
/// The database with the players' data. It keeps its statements prepared. Only one thread may use it at a time.
/// </summary>
internal sealed class Database : IDisposable
{
    private const int NoSharedFile = 4618;
    private const int NoRoomToShare = 4874;
    private const int NoSharedLock = 5130;
    private const int NoSharedMemory = 5386;

    /// <summary>
    /// How long a connection waits while another one locks the file, in milliseconds. Without a log, they lock each
    /// other out for a moment.
    /// </summary>
    private const int Patience = 10_000;

    private readonly SqliteConnection _connection;
    private readonly Dictionary<string, SqliteCommand> _statements = [];

    /// <param name="file">Path of the file; null to keep the data in memory.</param>
    /// <param name="isOnlyRead">
    /// Whether nothing will be written. If so, the file keeps its time, and a server can use it meanwhile.
    /// </param>
    public Database(string? file, bool isOnlyRead = false)
    {
        try
        {
            _connection = isOnlyRead ? Open(file) : Open(file, "journal_mode = WAL", "synchronous = NORMAL");
        }
        catch (SqliteException error) when (error.SqliteExtendedErrorCode is NoSharedFile or NoRoomToShare or NoSharedLock or NoSharedMemory)
        {
            // In some network folders, processes can't share memory, which the log needs. Do without the log there. The
            // file may still have one, and only a connection that excludes all others can read it.
            _connection = isOnlyRead
                ? Open(file, "locking_mode = EXCLUSIVE")
                : Open(file, "locking_mode = EXCLUSIVE", "journal_mode = DELETE", "locking_mode = NORMAL");
        }
    }

    /// <summary>Runs a statement in which the values replace ?1, ?2 and so on.</summary>
    public void Run(string statement, params ReadOnlySpan<object?> values) => Prepare(statement, values).ExecuteNonQuery();

    public T? Get<T>(string statement, params ReadOnlySpan<object?> values) =>
        Prepare(statement, values).ExecuteScalar() is T value ? value : default;

    public List<T> Read<T>(string statement, Func<SqliteDataReader, T> read, params ReadOnlySpan<object?> values)
    {
        var found = new List<T>();
        using var rows = Prepare(statement, values).ExecuteReader();
        while (rows.Read())
        {
            found.Add(read(rows));
        }

        return found;
    }

    /// <summary>Runs several statements as one transaction.</summary>
    public void Together(Action work)
    {
        Run("BEGIN");
        try
        {
            work();
            Run("COMMIT");
        }
        catch
        {
            try
            {
                Run("ROLLBACK");
            }
            catch (SqliteException)
            {
                // On a full disk, the database may already have undone the transaction. In this case, the rollback
                // fails too. Ignore this second error, and report the first.
            }

            throw;
        }
    }

    /// <summary>Replaces the other database's content with a copy of this one's.</summary>
    public void CopyTo(Database other)
    {
        _connection.BackupDatabase(other._connection);
        other.Finish();
    }

    /// <summary>
    /// Moves the database's log into its file. Closing the database would do this too, but wouldn't report a full disk.
    /// </summary>
    public void Finish() => Run("PRAGMA wal_checkpoint(TRUNCATE)");

    /// <summary>Rewrites the file without the remains of deleted data.</summary>
    public void Rewrite()
    {
        Run("VACUUM");
        Finish();
    }

    /// <summary>
    /// Does the same as <see cref="Rewrite"/>, but if it fails, for example on a full disk, only logs a warning.
    /// </summary>
    public void Compact()
    {
        try
        {
            Rewrite();
        }
        catch (SqliteException error)
        {
            // For example, a full disk has no room for the rewritten file.
            Log.Warning($"#server# The players' data couldn't be made smaller: {error.Message}");
        }
    }

    public void Dispose()
    {
        foreach (var statement in _statements.Values)
        {
            statement.Dispose();
        }

        _connection.Dispose();
    }

    /// <summary>Opens a file and reads from it. If the file can't be used, it is closed again.</summary>
    private static SqliteConnection Open(string? file, params ReadOnlySpan<string> settings)
    {
        var source = new SqliteConnectionStringBuilder { DataSource = file ?? ":memory:", Pooling = false };
        var connection = new SqliteConnection(source.ToString());
        try
        {
            connection.Open();
            Run($"PRAGMA busy_timeout = {Patience}");

            // Deleted data must not stay readable in the file.
            Run("PRAGMA secure_delete = ON");
            foreach (var setting in settings)
            {
                Run($"PRAGMA {setting}");
            }

            Run("SELECT count(*) FROM sqlite_master");
            return connection;
        }
        catch
        {
            // On Windows, an open file can't be deleted or replaced.
            connection.Dispose();
            throw;
        }

        void Run(string statement)
        {
            using var command = connection.CreateCommand();
            command.CommandText = statement;
            command.ExecuteScalar();
        }
    }

    private SqliteCommand Prepare(string text, ReadOnlySpan<object?> values)
    {
        if (!_statements.TryGetValue(text, out var statement))
        {
            statement = _connection.CreateCommand();
            statement.CommandText = text;
            for (var i = 1; i <= values.Length; i++)
            {
                statement.Parameters.Add(new SqliteParameter { ParameterName = $"?{i}" });
            }

            _statements.Add(text, statement);
        }

        for (var i = 0; i < values.Length; i++)
        {
            statement.Parameters[i].Value = values[i] ?? DBNull.Value;
        }

        return statement;
    }
}
