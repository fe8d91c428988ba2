using System.Globalization;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Login;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Net.Http;
using Kesh.Runtime;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Commands that send, save or copy the log.</summary>
internal static class LogCommands
{
    /// <summary>Random number that distinguishes the logs of different runs of the game.</summary>
    private static readonly long Session = Random.Shared.NextInt64();

    public static void Register()
    {
        ConsoleCommands.Add("send_logs", "send logs", static () => Upload(LogHistory.GetText()));
        ConsoleCommands.Add("save_logs", "Saves logs to a file", Save, ConsoleCategory.Common, ConsoleSection.Tools);
        ConsoleCommands.Add("copy_logs", "Copies logs to clipboard", static () =>
            ConsoleCommands.Get<Stage>().Clipboard.Text = LogHistory.GetText(), ConsoleCategory.Common, ConsoleSection.Tools);
    }

    /// <summary>
    /// Uploads a text for developers and reports its address to the server. The address is also copied to the
    /// clipboard, so that the player can pass it on.
    /// </summary>
    public static async Task Upload(string logs)
    {
        var address = string.Create(
            CultureInfo.InvariantCulture,
            $"{ConsoleCommands.Get<Auth>().LogsUploadUrl}logs_{ConsoleCommands.Get<UserInfo>().Id.Value}_{Session}.txt");
        string link;
        try
        {
            link = (await ConsoleCommands.Get<Request>().UploadText(address, logs)).Replace("\n", "", StringComparison.Ordinal);
        }
        catch (Exception error) when (error is HttpRequestFailed or UriFormatException)
        {
            throw new CommandRefused($"The log can't be sent: {error.Message}");
        }

        LogHistory.TellForConsole(() => Log.Info(link));
        new SendLogsCommand(link) { OnSuccess = static _ => Log.Info("Log url uploaded to server") }.Send();
        ConsoleCommands.Get<Stage>().Clipboard.Text = link;
        Streams.Raise(UiEvent.ShowNotification, "Ссылка на логи скопирована");
    }

    private static void Save()
    {
        var options = ConsoleCommands.Get<GameOptions>();
        var folder = Path.Combine(options.DataFolder, "logs");
        Directory.CreateDirectory(folder);
        var file = Path.Combine(folder, string.Create(CultureInfo.InvariantCulture, $"{options.Clock.GetLocalNow():yyyy-MM-dd_HH-mm-ss}.txt"));
        File.WriteAllText(file, LogHistory.GetText());
        ConsoleCommands.Tell($"Logs saved to {file}");
    }
}
