using Kesh.Runtime;
using Microsoft.Data.Sqlite;

namespace Kesh.Server.Accounts;

/// <summary>The file with the players' data, before anybody works with it.</summary>
public static class DataFile
{
    /// <summary>What the server, and the database, keep beside it.</summary>
    private static readonly string[] Endings = ["", ".lock", ".address", ".address.new", "-wal", "-shm", "-journal"];

    private const int Corrupt = 11;
    private const int NotADatabase = 26;

    /// <summary>Folders where the files belong would keep everybody out too.</summary>
    public static void MakeRoom(string file)
    {
        foreach (var ending in Endings)
        {
            DamagedFile.MakeRoom(Path.GetFullPath(file + ending));
        }
    }

    /// <summary>A damaged file would keep everybody out.</summary>
    public static void PutAsideIfDamaged(string? file)
    {
        if (file == null || FindDamage(file) is not { } damage)
        {
            return;
        }

        DamagedFile.PutAside(file, damage);
        foreach (var ending in (ReadOnlySpan<string>)["-wal", "-shm"])
        {
            File.Delete(file + ending);
        }
    }

    private static string? FindDamage(string file)
    {
        if (!File.Exists(file))
        {
            return null;
        }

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
