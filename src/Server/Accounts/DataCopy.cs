using Kesh.Runtime;
using Microsoft.Data.Sqlite;

namespace Kesh.Server.Accounts;

/// <summary>The players' data as they were at the last start, for the day when the file is damaged.</summary>
internal sealed class DataCopy(string dataFile)
{
    public const string Ending = ".copy";

    /// <summary>Files that are still being written.</summary>
    public const string Unfinished = ".new";

    /// <summary>So many newcomers no server has between two starts.</summary>
    private const long MostSinceCopy = 100_000;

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

    /// <summary>Writes a file with all players as they were. False without a copy that can be used.</summary>
    public bool Restore(string file)
    {
        using var copy = Open();
        if (copy == null)
        {
            return false;
        }

        DataSteps.ChangePlayers(copy, (state, _) => Restoration.Note(state, Time));

        // Who came since the copy was made is gone, and his number must not mean another.
        copy.Run(
            "INSERT INTO deleted (uid) SELECT coalesce(max(uid), 0) + ?1 FROM (SELECT uid FROM players UNION ALL SELECT uid FROM deleted)",
            MostSinceCopy);
        File.Delete(file);
        using var restored = new Database(file);
        copy.CopyTo(restored);
        return true;
    }

    /// <summary>What it holds, in the form that this game knows; none when there is no copy, or it is damaged too.</summary>
    public Database? Open()
    {
        if (!Exists)
        {
            return null;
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
