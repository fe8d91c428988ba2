using Kesh.Runtime;
using Microsoft.Data.Sqlite;

namespace Kesh.Server.Accounts;

/// <summary>A data file with prepared statements. One thread at a time works with it.</summary>
internal sealed class Database : IDisposable
{
    private readonly SqliteConnection _connection;
    private readonly Dictionary<string, SqliteCommand> _statements = [];

    /// <param name="file">None for data that live as long as this object.</param>
    public Database(string? file)
    {
        var source = new SqliteConnectionStringBuilder { DataSource = file ?? ":memory:", Pooling = false };
        _connection = new SqliteConnection(source.ToString());
        _connection.Open();
        Run("PRAGMA journal_mode = WAL");
        Run("PRAGMA synchronous = NORMAL");

        // What is deleted must not stay readable in the file.
        Run("PRAGMA secure_delete = ON");
    }

    /// <summary>Values stand for ?1, ?2 … in the statement.</summary>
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

    /// <summary>All of it is kept, or nothing.</summary>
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
                // On a full disk the database has done it already. What is to be heard of is the disk.
            }

            throw;
        }
    }

    /// <summary>Everything in here, as it is now, in place of whatever the other one holds.</summary>
    public void CopyTo(Database other)
    {
        _connection.BackupDatabase(other._connection);

        // Closing would do it too, but say nothing of a disk that has no room for both the log and the file.
        other.Run("PRAGMA wal_checkpoint(TRUNCATE)");
    }

    /// <summary>Leaves nothing of what was deleted, also before deletions did so by themselves.</summary>
    public void Compact()
    {
        try
        {
            Run("VACUUM");
            Run("PRAGMA wal_checkpoint(TRUNCATE)");
        }
        catch (SqliteException error)
        {
            // A full disk has no room for it.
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
