/*
 * Registers console commands that act on the account, the stored settings and the language.
 * Requests to the server go through Ask, which adds the session's id and key and turns refusals
 * into CommandRefused. Commands that change what the game has loaded finish by raising an event,
 * such as ReloadApp or ResetUser, and leave the restart to its subscribers. Register and
 * RegisterLast are separate so that the deleting commands can be added after those of other
 * classes.
 */
using System.Text.Json.Nodes;
using Kesh.Client.DevTools.Terminal;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Platform;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Net.Connection;
using Kesh.Net.Http;
using Kesh.Runtime;

namespace Kesh.Client.DevTools.Commands;

/// <summary>
/// Commands for the player's account, data and language, for reloading the game and for updates of the program.
/// </summary>
internal static class AccountCommands
{
    private static PersistentSettings Settings => ConsoleCommands.Get<PersistentSettings>();

    private static BuildUpdates BuildUpdates => ConsoleCommands.Get<BuildUpdates>();

    private static UserInfo User => ConsoleCommands.Get<UserInfo>();

    public static void Register()
    {
        ConsoleCommands.Add("reload", "reload game", Reload, ConsoleCategory.Common, ConsoleSection.Profile);
        // The throw is evaluated as an argument, before SetInt is called, so a refused port leaves
        // the stored one as it was. 65535 is accepted, 65536 is refused.
        ConsoleCommands.Add("fake_socket_port", "set fake port to socket connection", static (int port) =>
            Settings.SetInt(
                EsrvConnection.FakeSocketPortPref, port <= ushort.MaxValue ? port : throw new CommandRefused($"There is no port {port}")),
            ConsoleCategory.Common, ConsoleSection.Tools);
        // Does the same as user_import, with the preset that the content's game settings name, and
        // hides the log window first.
        ConsoleCommands.Add("playtest", "загрузить точку сохранени для плейтеста", static () =>
        {
            LogWindow.Hide();
            return Import(ConsoleCommands.Get<Storage>().GameSettings.PlaytestPresetId);
        }, ConsoleCategory.Common, ConsoleSection.Playtest);
        ConsoleCommands.Add("set_appcenter_update", "set_appcenter_update 0 / 1", static (int isOn) => BuildUpdates.SetOn(isOn != 0));
        ConsoleCommands.Add("appcenter_check_update", "проверить обновление билда", static () => BuildUpdates.Check());
        ConsoleCommands.Add("user_import", "Imports user from preset id", Import);
        ConsoleCommands.Add("user_presets", "Shown user presets", ListPresets);
        ConsoleCommands.Add("newuser", "clear user", NewUser);
        ConsoleCommands.Add("set_language", "set language", SetLanguage);
    }

    /// <summary>
    /// Adds commands that delete data for good. They come last in their section, so that developers don't choose them
    /// by accident.
    /// </summary>
    public static void RegisterLast()
    {
        ConsoleCommands.Add("user_wipe", "Wipes user", Wipe, ConsoleCategory.Common, ConsoleSection.Tools);
        ConsoleCommands.Add("clear_prefs", "Clear prefs", ClearPrefs, ConsoleCategory.Common, ConsoleSection.Tools);
    }

    /// <summary>
    /// Clears popups and the log window away before the event is raised, so that they don't cover
    /// the reloading game.
    /// </summary>
    private static void Reload()
    {
        ScreenCommands.CloseAllPopups();
        LogWindow.Hide();
        Streams.Raise(SyncEvent.ReloadApp);
    }

    /// <summary>
    /// The local settings are deleted and saved before the request is sent, so they are gone even
    /// if Ask throws.
    /// </summary>
    private static async Task Wipe()
    {
        ForgetSettings();
        await Ask("User:wipe");
    }

    private static async Task ListPresets()
    {
        var presets = await Ask("User:presets");
        ConsoleCommands.Tell($"List of available presets: {presets}");
    }

    private static async Task Import(int presetId)
    {
        // An unknown preset arrives as a normal answer that contains NO_PRESET. Listeners get the
        // event first, then the exception makes the command fail. After any other answer the game
        // reloads to work with the imported data.
        if ((await Ask("User:import", ("preset_id", presetId))).Contains("NO_PRESET", StringComparison.Ordinal))
        {
            Streams.Raise(DebugEvent.UserImportNotFound, presetId);
            throw new CommandRefused($"There is no preset {presetId}");
        }
        else
        {
            Reload();
        }
    }

    /// <summary>Sends a request about the player's own account. The key from the login proves who is asking.</summary>
    private static async Task<string> Ask(string action, params (string Name, JsonNode Value)[] more)
    {
        var session = ConsoleCommands.Get<SessionManager>().Session!;
        var data = new JsonObject { ["uid"] = session.Uid };
        foreach (var (name, value) in more)
        {
            data[name] = value;
        }

        // Set after the extra fields, so that a field named "key" among them can't replace the
        // session's key.
        data["key"] = session.Esrv!.Key;
        var answer = await ConsoleCommands.Get<Request>().MakeCustomRequest(
            action, session.Content!.ServerUrl!.OriginalString, data, json: false, post: false);
        // Refusals are recognised by these words in the text of the answer, in exactly this case.
        // Other texts go back to the caller, and Import relies on that for NO_PRESET.
        return answer.Contains("WRONG_KEY", StringComparison.Ordinal) || answer.Contains("UNKNOWN_ACTION", StringComparison.Ordinal)
            ? throw new CommandRefused($"The server refuses {action}: {answer}")
            : answer;
    }

    /// <summary>
    /// Sends no request itself, unlike Wipe: it clears the local settings and leaves the rest to
    /// the subscribers of ResetUser.
    /// </summary>
    private static void NewUser()
    {
        ForgetSettings();
        Streams.Raise(UiEvent.ResetUser);
    }

    private static void ClearPrefs()
    {
        // Replaces the preferences in memory as well, since ForgetSettings clears only the stored
        // settings.
        User.PrefsData = new PrefsData();
        ForgetSettings();
        ConsoleCommands.Get<Stage>().QuitApplication();
    }

    /// <summary>
    /// Deletes all stored settings, so a port set with fake_socket_port is lost too.
    /// </summary>
    private static void ForgetSettings()
    {
        Settings.DeleteAll();
        Settings.Save();
    }

    /// <summary>
    /// The id is a key of Storage.Languages, while the preferences keep the entry's Language value.
    /// Choosing the current language does nothing. Otherwise SaveUserPrefs is raised before
    /// ReloadApp, so that the new choice is handed over for saving before the reload is requested.
    /// </summary>
    private static void SetLanguage(int languageId)
    {
        if (!ConsoleCommands.Get<Storage>().Languages.TryGetValue(languageId, out var language))
        {
            throw new CommandRefused($"Bad language id {languageId}");
        }
        else if (User.PrefsData.Lang != language.Language)
        {
            User.PrefsData.Lang = language.Language;
            Streams.Raise(UiEvent.SaveUserPrefs);
            Streams.Raise(SyncEvent.ReloadApp);
        }
    }
}
