using Kesh.Runtime;
using Microsoft.Data.Sqlite;

namespace Kesh.Server.Accounts;

/// <summary>
/// A copy of the players' data, in case their file gets damaged. It can be renewed while a server uses the data.
/// <see cref="DataUpkeep"/> decides when.
/// </summary>
internal sealed class DataCopy(string dataFile)
{
    public const string Ending = ".copy";

    /// <summary>Ending of files that are still being written.</summary>
    public const string Unfinished = ".new";

    private readonly string _file = dataFile + Ending;

    public bool Exists => File.Exists(_file);

    /// <summary>
    /// Whether the copy still contains players who have been deleted, for example because the server was killed before
    /// it could call <see cref="WipeDeleted"/>. Returns false if the copy can't be read.
    /// </summary>
    public bool HasDeleted()
    {
        if (!Exists || !DataFile.HasContent(dataFile))
        {
            return false;
        }

        try
        {
            using var copy = new Database(_file, isOnlyRead: true);
            copy.Run("ATTACH ?1 AS data", dataFile);
            return copy.Get<long>("SELECT count(*) FROM players WHERE uid IN (SELECT uid FROM data.deleted)") > 0;
        }
        catch (SqliteException error)
        {
            Log.Warning($"#server# The copy of the players' data can't be searched for deleted players: {error.Message}");
            return false;
        }
    }

    /// <summary>
    /// Replaces the copy, after checking the new one completely. If that fails, the old copy stays. This doesn't
    /// disturb a server that is using the data.
    /// </summary>
    public CopyResult Make(DateTimeOffset now)
    {
        var unfinished = _file + Unfinished;
        try
        {
            DataFile.Delete(unfinished);
            if (Write(unfinished) is { } damage)
            {
                Log.Error($"#server# The players' data are damaged ({damage}): the server's next start repairs them, and needs the old copy for it");
                DataFile.Delete(unfinished);
                return CopyResult.DataDamaged;
            }

            File.SetLastWriteTimeUtc(unfinished, now.UtcDateTime);
            PatientFile.Move(unfinished, _file);
            return CopyResult.Made;
        }
        catch (Exception error) when (error is SqliteException or IOException or UnauthorizedAccessException)
        {
            Log.Warning(
                $"#server# The players' data couldn't be copied: {error.Message.TrimEnd('.')}. Is the disk full? "
                + "The copy is needed to repair damaged data");
            DataFile.Delete(unfinished);
            return error is SqliteException cause && DataFile.MeansDamage(cause) ? CopyResult.DataDamaged : CopyResult.NotWritten;
        }
    }

    /// <summary>
    /// Removes deleted players from the files beside the data file: replaces the copy, deletes damaged files that were
    /// kept, and changes those from before an update. If a new copy can't be written, for example on a full disk,
    /// deletes the old one.
    /// </summary>
    /// <returns>
    /// False if the old copy had to stay because the data are damaged. It may contain deleted players.
    /// </returns>
    public bool WipeDeleted(DateTimeOffset now)
    {
        // Replace the copy last, because HasDeleted recognises by it that the work isn't finished.
        DataFile.DeleteDamaged(dataFile);
        EarlierData.WipeDeleted(dataFile);
        var result = Make(now);
        if (result == CopyResult.NotWritten)
        {
            PatientFile.Delete(_file);
        }

        return result != CopyResult.DataDamaged;
    }

    /// <summary>Writes and checks a new copy. Returns the damage if the data are damaged.</summary>
    private string? Write(string file)
    {
        if (!DataFile.HasContent(dataFile))
        {
            // Opening the data would create an empty file, whose copy would replace the good one.
            return "there is nothing in their file";
        }

        using var copy = new Database(file);
        using (var data = new Database(dataFile, isOnlyRead: true))
        {
            data.CopyTo(copy);
        }

        if (DataFile.Check(file) is { } damage)
        {
            return damage;
        }

        // The check above doesn't look into the players' records.
        DamagedPlayers.KeepEarlier(copy, dataFile);
        copy.Finish();
        return null;
    }
}
