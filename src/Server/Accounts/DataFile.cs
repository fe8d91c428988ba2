using Kesh.Runtime;
using Microsoft.Data.Sqlite;

namespace Kesh.Server.Accounts;

/// <summary>The file with the players' data, before anybody works with it.</summary>
public static class DataFile
{
    /// <summary>What the server, and the database, keep beside it.</summary>
    private static readonly string[] Endings =
    [
        "", ".lock", ".address", ".address.new", "-wal", "-shm", "-journal", DataCopy.Unfinished, DataCopy.Ending,
        DataCopy.Ending + DataCopy.Unfinished,
    ];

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

    /// <summary>A damaged file would keep everybody out. What it held at the last start comes in its place.</summary>
    public static void GoBackIfDamaged(string? file)
    {
        if (file == null || FindDamage(file) is not { } damage)
        {
            return;
        }

        // It is whole before the damaged file goes: whatever happens in between, the next start finds one of them.
        var restored = file + DataCopy.Unfinished;
        var isKept = new DataCopy(file).Restore(restored);
        if (File.Exists(file))
        {
            DamagedFile.PutAside(file, damage);
        }

        foreach (var ending in (ReadOnlySpan<string>)["-wal", "-shm"])
        {
            File.Delete(file + ending);
        }

        if (isKept)
        {
            File.Move(restored, file);
        }
    }

    /// <summary>What was put aside still tells of players who want to be forgotten.</summary>
    public static void DeleteDamaged(string file)
    {
        foreach (var damaged in Directory.GetFiles(Path.GetDirectoryName(Path.GetFullPath(file))!, $"{Path.GetFileName(file)}*.damaged-*"))
        {
            File.Delete(damaged);
        }
    }

    private static string? FindDamage(string file)
    {
        if (new FileInfo(file) is not { Exists: true, Length: > 0 })
        {
            // Nobody has played yet, or all is lost.
            return File.Exists(file + DataCopy.Ending) ? "there is nothing in it" : null;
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
