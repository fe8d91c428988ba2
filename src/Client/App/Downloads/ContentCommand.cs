/*
 * Registers a console command that fetches changed templates into the running game. Update checks
 * the request, lets Read download through StorageDataManager, then closes what is open and returns
 * to the home tab. Every refusal is thrown as CommandRefused.
 */
using Kesh.Client.DevTools;
using Kesh.Client.DevTools.Commands;
using Kesh.Client.Meta.Home;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Net.Http;

namespace Kesh.Client.App.Downloads;

/// <summary>Lets authors see their changes to the content without restarting the game.</summary>
public sealed class ContentCommand(StorageDataManager content)
{
    public void Register() => ConsoleCommands.Add(
        "update_content", "reads a template anew, such as cards; all that have changed without a name", Update);

    private async Task Update(string template = "")
    {
        // An empty name means all templates.
        if (template.Length > 0 && !Storage.Templates.Any(known => known.Identifier == template))
        {
            throw new CommandRefused($"There is no template \"{template}\"");
        }

        // Allow updates only in the home scene, because a battle must use the same content from start to end.
        ScreenCommands.Demand(ScreenType.Home);
        // Leaving the scene cancels the update before any record changes. The subscription is
        // disposed before the source, so the event can't cancel a disposed one.
        using var left = new CancellationTokenSource();
        using var leaving = Streams.Subscribe(SyncEvent.SceneUnloaded, left.Cancel);
        var changed = await Read(template, left.Token);
        // The list is also empty while another load is running.
        if (changed.Count == 0)
        {
            throw new CommandRefused("The server has nothing new");
        }

        // Reached only after records have changed; a refusal or cancellation leaves open screens
        // alone.
        Streams.Raise(DebugEvent.CloseAllPopups);
        Streams.Raise(UiEvent.CloseAllScreens);
        MainMenuTabs.Home.Activate();
        ConsoleCommands.Tell($"New: {string.Join(", ", changed)}. The server keeps what it had until it starts again.");
    }

    /// <summary>
    /// Translates only failed requests; a cancellation passes through to the caller.
    /// </summary>
    private async Task<IReadOnlyList<string>> Read(string template, CancellationToken left)
    {
        try
        {
            return await content.UpdateStoragePart(template, left);
        }
        catch (HttpRequestFailed error)
        {
            throw new CommandRefused($"The server doesn't answer: {error.Message}");
        }
    }
}
