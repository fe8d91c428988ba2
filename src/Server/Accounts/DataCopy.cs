using Kesh.Runtime;
using Microsoft.Data.Sqlite;

namespace Kesh.Server.Accounts;

/// <summary>
/// A copy of the players' data, in case their file gets damaged. It is renewed at each start of the server, and after
/// players are deleted.
/// </summary>
internal sealed class DataCopy(string dataFile)
{
    public const string Ending = ".copy";

    /// <summary>Ending of files that are still being written.</summary>
    public const string Unfinished = ".new";

    private readonly string _file = dataFile + Ending;

    public bool Exists => File.Exists(_file);

    /// <summary>When the copy was made.</summary>
    public DateTimeOffset Time => File.GetLastWriteTimeUtc(_file);

    /// <summary>
    /// Replaces the copy. Returns false if it can't be written, for example on a full disk; the old copy stays then.
    /// </summary>
    public bool Make(Database data, DateTimeOffset now)
    {
        var unfinished = _file + Unfinished;
        try
        {
            File.Delete(unfinished);
            using (var copy = new Database(unfinished))
            {
                data.CopyTo(copy);
            }

            File.SetLastWriteTimeUtc(unfinished, now.UtcDateTime);
            File.Move(unfinished, _file, overwrite: true);
            return true;
        }
        catch (Exception error) when (error is SqliteException or IOException or UnauthorizedAccessException)
        {
            Log.Warning($"#server# The players' data couldn't be copied: {error.Message}");
            foreach (var ending in (ReadOnlySpan<string>)["", "-wal", "-shm"])
            {
                File.Delete(unfinished + ending);
            }

            return false;
        }
    }

    public void Delete() => File.Delete(_file);

    /// <summary>
    /// Returns the copy's data in the current format; null if there is no copy or its data can't be loaded. If the copy
    /// is damaged, returns what can still be read. Throws if a newer version of the game has written the copy.
    /// </summary>
    public Database? Open()
    {
        if (!Exists)
        {
            return null;
        }

        if (DataFile.Check(_file) is { } damage)
        {
            Log.Warning($"#server# The copy of the players' data is damaged too ({damage}): what can be read of it is used");
            return RescuedData.Read(_file, dataFile);
        }

        var opened = new Database(null);
        try
        {
            using (var copy = new Database(_file))
            {
                copy.CopyTo(opened);
            }

            DataSteps.Take(opened);
            return opened;
        }
        catch (SqliteException error)
        {
            Log.Warning($"#server# The copy of the players' data can't be used: {error.Message}");
            opened.Dispose();
            return null;
        }
    }
}
