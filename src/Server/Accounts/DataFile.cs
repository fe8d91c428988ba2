using Kesh.Runtime;
using Microsoft.Data.Sqlite;

namespace Kesh.Server.Accounts;

/// <summary>Checks and repairs the file with the players' data before it is used.</summary>
public static class DataFile
{
    /// <summary>Endings of the files that the server and the database use for the players' data.</summary>
    private static readonly string[] Endings =
    [
        "", ".lock", ".address", ".address.new", "-wal", "-shm", "-journal", Rebuilt, DataCopy.Unfinished, DataCopy.Ending,
        DataCopy.Ending + DataCopy.Unfinished, EarlierData.Unfinished,
    ];

    /// <summary>Ending of a complete new file that is about to replace a damaged one.</summary>
    private const string Rebuilt = ".rebuilt";

    private const int WrongFormat = 1;
    private const int Corrupt = 11;
    private const int Contradiction = 19;
    private const int WrongType = 20;
    private const int NotADatabase = 26;
    private const int Unreadable = 266;
    private const int CutOff = 522;
    private const int WrongSum = 8202;
    private const int DamagedDisk = 8458;

    /// <summary>
    /// Moves folders away that have the names of the server's data files, because the server couldn't write those files
    /// otherwise. Also creates the folder for the files.
    /// </summary>
    public static void MakeRoom(string file)
    {
        foreach (var ending in Endings)
        {
            DamagedFile.MakeRoom(Path.GetFullPath(file + ending));
        }
    }

    /// <summary>
    /// Replaces a damaged or lost data file with a new one. What can't be read from the old file comes from the latest
    /// backup, if possible.
    /// </summary>
    public static void ReplaceIfDamaged(string? file)
    {
        if (file == null)
        {
            return;
        }

        // If a complete new file exists, an earlier start of the server ended before it could put that file in place.
        // Only this is left to do.
        var damage = FindDamage(file);
        if (!File.Exists(file + Rebuilt))
        {
            if (damage == null)
            {
                return;
            }

            Rebuild(file);
        }

        if (File.Exists(file))
        {
            DamagedFile.PutAside(file, damage ?? "a rebuilt one takes its place");
        }

        var copy = file + DataCopy.Ending;
        if (File.Exists(copy) && Check(copy) is { } copyDamage)
        {
            DamagedFile.PutAside(copy, copyDamage);
        }

        DeleteLog(file);
        PatientFile.Move(file + Rebuilt, file);
    }

    /// <summary>
    /// Deletes the damaged files that were kept, because they may still contain data of deleted players.
    /// </summary>
    public static void DeleteDamaged(string file)
    {
        foreach (var damaged in Directory.GetFiles(Path.GetDirectoryName(Path.GetFullPath(file))!, $"{Path.GetFileName(file)}*.damaged-*"))
        {
            PatientFile.Delete(damaged);
        }
    }

    /// <summary>Describes the damage in a database file; returns null if there is none.</summary>
    internal static string? Check(string file)
    {
        try
        {
            using (var database = new Database(file, isOnlyRead: true))
            {
                // Don't use the quick check, because it doesn't notice wrong entries in an index. With such an index,
                // the server wouldn't find existing players and would give them new accounts.
                if (database.Get<string>("PRAGMA integrity_check(1)") != "ok")
                {
                    return "it fails the check";
                }

                if (database.Get<long>("PRAGMA user_version") is not (>= 0 and <= DataSteps.Most))
                {
                    return "no game can have written its version";
                }
            }

            // The check accepts many files whose last page is partly cut off. When the database reads that page, it
            // fails or finds zeros.
            return new FileInfo(file).Length % DataPages.Size == 0 ? null : "its end is missing";
        }
        catch (SqliteException error) when (MeansDamage(error))
        {
            return error.Message;
        }
    }

    /// <summary>
    /// Whether the database reports damaged data, and not a problem that may pass. For example, the disk may be full,
    /// or another program may have locked the file.
    /// </summary>
    internal static bool MeansDamage(SqliteException error) =>
        (error.SqliteExtendedErrorCode & 0xFF) is WrongFormat or Corrupt or Contradiction or WrongType or NotADatabase
        || error.SqliteExtendedErrorCode is Unreadable or CutOff or WrongSum or DamagedDisk;

    internal static bool HasContent(string file) => new FileInfo(file) is { Exists: true, Length: > 0 };

    /// <summary>Deletes a database file that no process is using, and its log.</summary>
    internal static void Delete(string file)
    {
        PatientFile.Delete(file);
        DeleteLog(file);
    }

    private static string? FindDamage(string file)
    {
        if (!HasContent(file))
        {
            // The data file is missing or empty. If there is a backup, the data have been lost; otherwise the server is
            // new.
            return Backup.Exists(file) ? "there is nothing in it" : null;
        }

        return Check(file);
    }

    private static void Rebuild(string file)
    {
        using var data = RescuedData.Read(file, DataVersion.Find(file, file));
        using (var backup = Backup.Open(file))
        {
            if (backup != null)
            {
                RescuedData.Complete(data, backup);
            }
        }

        RescuedData.Finish(data);
        var unfinished = file + DataCopy.Unfinished;
        Delete(unfinished);
        try
        {
            using (var written = new Database(unfinished))
            {
                data.CopyTo(written);
            }

            PatientFile.Move(unfinished, file + Rebuilt);
        }
        catch
        {
            // On a full disk the unfinished file would only take up space.
            Delete(unfinished);
            throw;
        }
    }

    private static void DeleteLog(string file)
    {
        foreach (var ending in (ReadOnlySpan<string>)["-wal", "-shm", "-journal"])
        {
            PatientFile.Delete(file + ending);
        }
    }
}
