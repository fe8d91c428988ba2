using System.Text;
using System.Text.RegularExpressions;

namespace Kesh.Server.Web;

/// <summary>Logs that players send when they need help. They lie beside the players' data, the newest ones.</summary>
internal sealed partial class SentLogs(string? dataFile)
{
    private const int MostFiles = 100;

    private readonly string? _folder = dataFile == null ? null : Path.Combine(Path.GetDirectoryName(Path.GetFullPath(dataFile))!, "logs");

    /// <summary>Keeps what is sent and answers with its address, or shows what was kept.</summary>
    public async Task<WebAnswer> Answer(string method, string name, byte[] body, string webAddress)
    {
        if (_folder == null || !FileName().IsMatch(name))
        {
            return WebAnswer.NotFound;
        }

        var path = Path.Combine(_folder, name);
        if (method != "PUT")
        {
            return File.Exists(path) ? WebAnswer.Text(await File.ReadAllBytesAsync(path)) : WebAnswer.NotFound;
        }

        Directory.CreateDirectory(_folder);
        await File.WriteAllBytesAsync(path, body);
        foreach (var old in new DirectoryInfo(_folder).GetFiles().OrderByDescending(static file => file.LastWriteTimeUtc).Skip(MostFiles))
        {
            old.Delete();
        }

        return WebAnswer.Text(Encoding.UTF8.GetBytes($"{webAddress}/logs/{name}\n"));
    }

    /// <summary>Player and run of the game. Nobody guesses a run.</summary>
    [GeneratedRegex(@"^logs_\d{0,20}_\d{1,20}\.txt\z", RegexOptions.CultureInvariant)]
    private static partial Regex FileName();
}
