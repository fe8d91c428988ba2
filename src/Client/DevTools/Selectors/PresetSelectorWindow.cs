/*
 * Fetches the presets from the session's server and imports the one that the developer selects.
 * OnOpen empties the list and starts Fill without waiting for it. Fill adds the rows in the order
 * that Presets.Read gives, and Show connects each row's button to the user_import command.
 */
using Kesh.Client.Foundation.Login;
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Net.Http;
using Kesh.Runtime;

namespace Kesh.Client.DevTools.Selectors;

/// <summary>Replaces the player's data with one of the server's presets.</summary>
[UiScreen(ScreenType.PresetSelector)]
public sealed class PresetSelectorWindow(SessionManager sessionManager, Request request) : Window
{
    /// <summary>
    /// Number of the latest opening. Fill compares it with its own number after the request, so
    /// that a late answer to an earlier opening doesn't add its rows too.
    /// </summary>
    private int _opening;

    protected override void OnOpen(object? context)
    {
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel);
        GetScroller(ScrollerRole.Items)!.Clear();
        Fill(++_opening).Forget("#console# The server's presets");
    }

    private async Task Fill(int opening)
    {
        var answer = await request.MakeCustomRequest(
            "User:presets", sessionManager.Session!.Content!.ServerUrl!.OriginalString, null, json: true, post: false);
        if (opening != _opening || !ScreenType.PresetSelector.IsOpened())
        {
            return;
        }

        var list = GetScroller(ScrollerRole.Items)!;
        foreach (var preset in Presets.Read(answer))
        {
            list.AddItem(ScrollerItemRole.Item, preset, Show);
        }

        list.ReloadData();
    }

    private void Show(ScrollerRow<Preset> row)
    {
        row.View!.SetText(TextRole.Title, $"ID {row.Data.Id}: {row.Data.Title}");
        row.WhileVisible.Add(row.View.GetButton(ButtonRole.Select)!.Subscribe(() =>
        {
            CloseSelf();
            DebugLogConsole.Run($"user_import {row.Data.Id}");
        }));
    }
}
