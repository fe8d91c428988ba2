using Kesh.Client.Foundation.Login;
using Kesh.Client.Ui.Phrases;
using Kesh.Content.Facts;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Looks up a text on the content server, where it may be newer than in the game.</summary>
internal static class PhraseCommands
{
    public static void Register() => ConsoleCommands.Add(
        "phrase", "Tells the content server's phrase of this code", LookUp, ConsoleCategory.Common, ConsoleSection.Tools);

    private static async Task LookUp(string code)
    {
        var own = ConsoleCommands.Get<DB>().GetFirst<BuildSettings>().PhrasesUrl;
        PhraseContainer.ServerUrl = own.Length > 0 ? own : $"{ConsoleCommands.Get<Auth>().ContentUrl}Storage/";
        string? phrase;
        try
        {
            // Use another thread, because each lookup waits for a download.
            phrase = await Task.Run(() =>
            {
                StorageLocalizationProvider.Refresh();
                return StorageLocalizationProvider.Contains(code) ? LocalizationUtils.GetPhrase(code) : null;
            });
        }
        catch (Exception error) when (error is HttpRequestException or TaskCanceledException or InvalidOperationException)
        {
            throw new CommandRefused($"{PhraseContainer.ServerUrl} has no phrases: {error.Message}");
        }

        ConsoleCommands.Tell($"{code}: {phrase ?? throw new CommandRefused($"There is no phrase {code}")}");
    }
}
