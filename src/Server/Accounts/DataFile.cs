using Kesh.Runtime;
using Microsoft.Data.Sqlite;

namespace Kesh.Server.Accounts;

/// <summary>The file with the players' data, before anybody works with it.</summary>
public static class DataFile
{
    private const int Corrupt = 11;
    private const int NotADatabase = 26;

    /// <summary>A damaged file would keep everybody out. It stays beside the new one, for whoever can still read it.</summary>
    public static void PutAsideIfDamaged(string? file)
    {
        if (!File.Exists(file) || FindDamage(file) is not { } damage)
        {
            return;
        }

        var aside = $"{file}.damaged-{DateTimeOffset.UtcNow.ToUnixTimeSeconds()}";
        File.Move(file, aside, overwrite: true);
        foreach (var ending in (ReadOnlySpan<string>)["-wal", "-shm"])
        {
            File.Delete(file + ending);
        }

        Log.Warning($"#server# The players' data are damaged ({damage}) and lie in {aside} now");
    }

    private static string? FindDamage(string file)
    {
        try
        {
            using var database = new SqliteConnection(new SqliteConnectionStringBuilder { DataSource = file, Pooling = false }.ToString());
            database.Open();
            using var check = database.CreateCommand();
            check.CommandText = "PRAGMA quick_check(1)";
            return check.ExecuteScalar() as string is "ok" ? null : "it fails the check";
        }
        catch (SqliteException error) when (error.SqliteErrorCode is NotADatabase or Corrupt)
        {
            return error.Message;
        }
    }
}
