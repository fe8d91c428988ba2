namespace Kesh.Server.Accounts;

/// <summary>
/// Finds out how many <see cref="DataSteps"/> have been applied to a file with players' data. Only the file's first
/// page contains this number. If that page is destroyed, the files beside it show the number.
/// </summary>
internal static class DataVersion
{
    /// <param name="file">The data file, its copy or data from before an update.</param>
    /// <returns>The number of steps; null if probably all have been applied.</returns>
    public static int? Find(string file, string dataFile)
    {
        if ((EarlierData.FindVersion(file) ?? new DataPages(file).Steps) is { } steps)
        {
            return steps;
        }

        // An update keeps the earlier data. If that was after the copy was made, the update has converted the data file
        // since, but not the copy.
        var copy = dataFile + DataCopy.Ending;
        var copied = File.GetLastWriteTimeUtc(copy);
        var updates = EarlierData.FindReadable(dataFile).Where(kept => File.GetLastWriteTimeUtc(kept) > copied).Select(EarlierData.FindVersion);
        if (file == copy)
        {
            var inData = new DataPages(dataFile).Steps;
            return updates.Where(from => from < (inData ?? int.MaxValue)).Min() ?? inData;
        }

        var inCopy = new DataPages(copy).Steps;
        return updates.Any(from => from >= (inCopy ?? 0)) ? null : inCopy;
    }
}
