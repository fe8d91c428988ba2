using Kesh.Runtime;
using Microsoft.Data.Sqlite;

namespace Kesh.Server.Accounts;

/// <summary>The players' data as they were at the last start, for the day when the file is damaged.</summary>
internal sealed class DataCopy(string dataFile)
{
    public const string Ending = ".copy";

    /// <summary>Files that are still being written.</summary>
    public const string Unfinished = ".new";

    private readonly string _file = dataFile + Ending;

    public bool Exists => File.Exists(_file);

    /// <summary>When it was made.</summary>
    public DateTimeOffset Time => File.GetLastWriteTimeUtc(_file);

    /// <summary>In place of the last one. False when it can't be written, as on a full disk; then the last one stays.</summary>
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

    /// <summary>What it holds, in the form that this game knows. Of a damaged copy that is what can still be read. Null if there is none.</summary>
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
