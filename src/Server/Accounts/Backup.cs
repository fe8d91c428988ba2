using Kesh.Runtime;
using Microsoft.Data.Sqlite;

namespace Kesh.Server.Accounts;

/// <summary>
/// Players' data from which lost data can be restored: the copy of the data, or the data as they were before an update,
/// whichever are later.
/// </summary>
/// <param name="Data">The data in the current format, in memory.</param>
/// <param name="Time">When the data were saved.</param>
internal sealed record Backup(Database Data, DateTimeOffset Time) : IDisposable
{
    /// <summary>Whether there is a file with a backup, even if it can't be read.</summary>
    public static bool Exists(string dataFile) => Find(dataFile).Length > 0;

    /// <summary>
    /// Loads the latest backup. What is damaged in it comes from earlier ones, if possible. Returns null if there is no
    /// backup whose data can be loaded. Throws if a newer version of the game has written the copy.
    /// </summary>
    public static Backup? Open(string dataFile) => Open(dataFile, Find(dataFile));

    public void Dispose() => Data.Dispose();

    /// <summary>Returns the files with backups, the latest first.</summary>
    private static string[] Find(string dataFile)
    {
        var copy = dataFile + DataCopy.Ending;
        var earlier = EarlierData.FindReadable(dataFile).OrderByDescending(File.GetLastWriteTimeUtc).ThenByDescending(EarlierData.FindVersion).ToList();
        if (!File.Exists(copy))
        {
            return [.. earlier];
        }

        // The files' times may be wrong or equal, because many programs don't keep them when they copy a folder. But a
        // copy in a later format than the data of an update was certainly made after that update.
        var steps = DataVersion.Find(copy, dataFile) ?? DataSteps.Count;
        var later = earlier.FindAll(file => EarlierData.FindVersion(file) >= steps && File.GetLastWriteTimeUtc(file) >= File.GetLastWriteTimeUtc(copy));
        return [.. later, copy, .. earlier.Except(later)];
    }

    private static Backup? Open(string dataFile, ReadOnlySpan<string> files)
    {
        for (; files.Length > 0; files = files[1..])
        {
            var (file, time) = (files[0], File.GetLastWriteTimeUtc(files[0]));
            if (!DataFile.HasContent(file))
            {
                continue;
            }

            if (DataFile.Check(file) is { } damage)
            {
                Log.Warning($"#server# {file}, from which the players' data could be restored, is damaged too ({damage}): what can be read of it is used");
                var rescued = RescuedData.Read(file, DataVersion.Find(file, dataFile));
                using var earlier = Open(dataFile, files[1..]);
                if (earlier != null)
                {
                    RescuedData.Complete(rescued, earlier);
                }

                return new Backup(rescued, time);
            }

            if (Load(file, dataFile, time) is { } data)
            {
                // The check above doesn't look into the players' records.
                var rest = files[1..].ToArray();
                DamagedPlayers.Complete(data, () => Open(dataFile, rest));
                return new Backup(data, time);
            }
        }

        return null;
    }

    private static Database? Load(string file, string dataFile, DateTimeOffset time)
    {
        var data = new Database(null);
        try
        {
            using (var saved = new Database(file, isOnlyRead: true))
            {
                saved.CopyTo(data);
            }

            // After an update, the earlier version can only read the backup. Keep it as it was, because the server soon
            // replaces the copy.
            DataSteps.Take(data, version => EarlierData.KeepCopy(data, time, dataFile, version));
            return data;
        }
        catch (SqliteException error) when (DataFile.MeansDamage(error))
        {
            Log.Warning($"#server# The players' data in {file} can't be used: {error.Message}");
            data.Dispose();
            return null;
        }
        catch
        {
            data.Dispose();
            throw;
        }
    }
}
