using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;
using Kesh.Runtime;

namespace Kesh.Server.Web;

/// <summary>Keeps the newest logs that developers' games upload, in a folder beside the players' data.</summary>
internal sealed partial class SentLogs(string? dataFile)
{
    private const int MaxFiles = 100;

    private readonly string? _folder = dataFile == null ? null : Path.Combine(Path.GetDirectoryName(Path.GetFullPath(dataFile))!, "logs");

    /// <summary>
    /// Saves a log that is uploaded with PUT, and returns its address. For other methods, returns the saved log with
    /// this name.
    /// </summary>
    public async Task<WebAnswer> Answer(string method, string name, byte[] body, Uri address)
    {
        if (_folder == null || FileName().Match(name) is not { Success: true } parts)
        {
            return WebAnswer.NotFound;
        }

        if (method != "PUT")
        {
            var path = Path.Combine(_folder, name);
            return File.Exists(path) ? WebAnswer.Text(await File.ReadAllBytesAsync(path)) : WebAnswer.NotFound;
        }

        Directory.CreateDirectory(_folder);
        await using (var file = CreateFile(parts.Groups["run"].Value))
        {
            await file.WriteAsync(body);
            name = Path.GetFileName(file.Name);
        }

        foreach (var old in new DirectoryInfo(_folder).GetFiles().OrderByDescending(static file => file.LastWriteTimeUtc).Skip(MaxFiles))
        {
            // If another program has it open, the next log deletes it.
            _ = PatientFile.TryDelete(old.FullName);
        }

        return WebAnswer.Text(Encoding.UTF8.GetBytes($"{new Uri(address, $"logs/{name}")}\n"));
    }

    /// <summary>
    /// Matches a log's file name: the player's id, a number for the game's run and, from the run's second log on, the
    /// log's own number. The run's number is random, so that strangers can't guess the name.
    /// </summary>
    [GeneratedRegex(@"^(?<run>logs_\d{0,20}_\d{1,20})(_(?<number>\d{1,9}))?\.txt\z", RegexOptions.CultureInvariant)]
    private static partial Regex FileName();

    /// <summary>Creates a new file for each log, even if several arrive at once.</summary>
    private FileStream CreateFile(string run)
    {
        var last = Directory.GetFiles(_folder!, $"{run}*.txt").Select(Path.GetFileName)
            .Select(static known => FileName().Match(known!)).Where(known => known.Groups["run"].Value == run)
            .Select(static known => int.TryParse(known.Groups["number"].Value, CultureInfo.InvariantCulture, out var number) ? number : 1)
            .DefaultIfEmpty().Max();
        for (var number = last + 1; ; number++)
        {
            var path = Path.Combine(_folder!, number == 1 ? $"{run}.txt" : $"{run}_{number}.txt");
            try
            {
                return new FileStream(path, FileMode.CreateNew);
            }
            catch (IOException) when (File.Exists(path))
            {
                // Another log has just taken this name.
            }
        }
    }
}
