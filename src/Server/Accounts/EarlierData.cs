using System.Globalization;
using Kesh.Runtime;
using Microsoft.Data.Sqlite;

namespace Kesh.Server.Accounts;

/// <summary>
/// The players' data as they were before an update converted them. Earlier versions of the game can't read converted
/// data, so the owner of the server needs these files to return to an earlier version.
/// </summary>
internal static class EarlierData
{
    /// <summary>Ending of a file that is still being written.</summary>
    public const string Unfinished = ".version" + DataCopy.Unfinished;

    /// <summary>Ending of the files. The number of steps in <see cref="DataSteps"/> follows.</summary>
    private const string Ending = ".version-";

    /// <summary>Maximum number of files. The oldest ones are deleted.</summary>
    private const int Most = 2;

    private const int DiskFull = 13;

    /// <summary>Converts the data to the current format, and keeps them as they were.</summary>
    /// <exception cref="OutdatedGameException">A newer version of the game has changed the file.</exception>
    public static void Convert(Database data, string dataFile)
    {
        try
        {
            DataSteps.Take(data, version => Keep(data, dataFile, version));
        }
        catch (SqliteException error) when (error.SqliteErrorCode == DiskFull && Find(dataFile) is { Length: > 0 } files)
        {
            // The conversion needs room for its log. Without these files, players can still play.
            Log.Warning(
                "#server# The disk is too full to convert the players' data and also keep them as they were. "
                + $"Earlier versions of the game can't read them any more, and these files are deleted: {string.Join(", ", files)}");
            Array.ForEach(files, DataFile.Delete);
            DataSteps.Take(data);
        }
    }

    /// <summary>
    /// Saves the data in a file beside the data file. If that fails, for example on a full disk, it only logs a
    /// warning, so that players can still play.
    /// </summary>
    /// <param name="version">The number of steps that have been applied to the data.</param>
    /// <param name="time">When the data were saved; null for now.</param>
    public static void Keep(Database data, string dataFile, long version, DateTimeOffset? time = null)
    {
        var file = FindPath(dataFile, version);
        try
        {
            DataFile.Delete(dataFile + Unfinished);

            // This leaves out the remains of deleted players, which a copy of the file would contain.
            data.Run("VACUUM INTO ?1", dataFile + Unfinished);
            if (time != null)
            {
                File.SetLastWriteTimeUtc(dataFile + Unfinished, time.Value.UtcDateTime);
            }

            PatientFile.Move(dataFile + Unfinished, file);
            foreach (var older in Find(dataFile).Where(other => other != file).OrderByDescending(File.GetLastWriteTimeUtc).Skip(Most - 1))
            {
                DataFile.Delete(older);
            }

            Log.Info($"#server# This version of the game converts the players' data. {file} keeps them as they were");
        }
        catch (Exception error) when (error is SqliteException or IOException or UnauthorizedAccessException)
        {
            Log.Warning(
                $"#server# The players' data couldn't be saved before their conversion: {error.Message.TrimEnd('.')}. "
                + "Earlier versions of the game can't read them any more");
            DeleteUnfinished(dataFile);
        }
    }

    /// <summary>
    /// Saves the data of a copy like <see cref="Keep"/>, unless there is already a file with later data of the same
    /// version. There is one if the data were damaged soon after an update. A power cut can have damaged that file too.
    /// </summary>
    /// <param name="time">When the copy was made.</param>
    public static void KeepCopy(Database copy, DateTimeOffset time, string dataFile, long version)
    {
        var file = FindPath(dataFile, version);
        if (!File.Exists(file) || File.GetLastWriteTimeUtc(file) < time.UtcDateTime || DataFile.Check(file) != null)
        {
            Keep(copy, dataFile, version, time);
        }
    }

    /// <summary>Returns the files whose data this version of the game can convert.</summary>
    public static IEnumerable<string> FindReadable(string dataFile) =>
        Find(dataFile).Where(static file => FindVersion(file) <= DataSteps.Count);

    /// <summary>
    /// Returns the number of steps that had been applied to the data when the file was made; null if it is another kind
    /// of file.
    /// </summary>
    public static int? FindVersion(string file) =>
        file.LastIndexOf(Ending, StringComparison.Ordinal) is var at and >= 0
        && int.TryParse(file.AsSpan(at + Ending.Length), NumberStyles.None, CultureInfo.InvariantCulture, out var version) ? version : null;

    /// <summary>Removes deleted players from all files. If that fails for a file, deletes the file.</summary>
    public static void WipeDeleted(string dataFile)
    {
        DataFile.Delete(dataFile + Unfinished);
        var files = Find(dataFile);
        if (files.Length == 0 || !DataFile.HasContent(dataFile))
        {
            return;
        }

        List<long> deleted;
        using (var data = new Database(dataFile, isOnlyRead: true))
        {
            deleted = data.Read("SELECT uid FROM deleted", static row => row.GetInt64(0));
        }

        foreach (var file in files)
        {
            try
            {
                var time = File.GetLastWriteTimeUtc(file);
                Wipe(file, deleted);
                File.SetLastWriteTimeUtc(file, time);
            }
            catch (Exception error) when (error is SqliteException or IOException or UnauthorizedAccessException)
            {
                Log.Warning($"#server# {file} is deleted, because deleted players can't be removed from it: {error.Message}");
                DataFile.Delete(file);
            }
        }
    }

    /// <summary>Deletes what <see cref="Keep"/> has written before it failed.</summary>
    private static void DeleteUnfinished(string dataFile)
    {
        try
        {
            DataFile.Delete(dataFile + Unfinished);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // On Windows, another program may just be reading the file. WipeDeleted or the next conversion deletes it.
        }
    }

    private static void Wipe(string file, List<long> deleted)
    {
        using var earlier = new Database(file);
        var tables = earlier.Read("SELECT name FROM sqlite_master WHERE type = 'table'", static row => row.GetString(0));
        earlier.Together(() =>
        {
            foreach (var uid in deleted)
            {
                foreach (var table in AccountStore.PlayerTables.Intersect(tables))
                {
                    earlier.Run($"DELETE FROM {table} WHERE uid = ?1", uid);
                }

                if (tables.Contains("deleted"))
                {
                    earlier.Run("INSERT OR IGNORE INTO deleted (uid) VALUES (?1)", uid);
                }
            }
        });
        earlier.Rewrite();
    }

    private static string FindPath(string dataFile, long version) => $"{dataFile}{Ending}{version}";

    private static string[] Find(string dataFile)
    {
        var path = Path.GetFullPath(dataFile) + Ending;
        return [.. Directory.GetFiles(Path.GetDirectoryName(path)!, Path.GetFileName(path) + "*").Where(static file => FindVersion(file) != null)];
    }
}
