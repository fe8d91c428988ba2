using Kesh.Client.App.Player;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Net.Connection;
using Kesh.Runtime;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Begin anew, with the same player or another one, in this language or another one.</summary>
internal static class AccountCommands
{
    private static PersistentSettings Settings => ConsoleCommands.Get<PersistentSettings>();

    private static UserInfo User => ConsoleCommands.Get<UserInfo>();

    public static void Register()
    {
        ConsoleCommands.Add("reload", "reload game", Reload, ConsoleCategory.Common, ConsoleSection.Profile);
        ConsoleCommands.Add("clear_prefs", "Clear prefs", ClearPrefs, ConsoleCategory.Common, ConsoleSection.Tools);
        ConsoleCommands.Add("fake_socket_port", "set fake port to socket connection", static (int port) =>
            Settings.SetInt(EsrvConnection.FakeSocketPortPref, port), ConsoleCategory.Common, ConsoleSection.Tools);
        ConsoleCommands.Add("newuser", "clear user", NewUser);
        ConsoleCommands.Add("set_language", "set language", SetLanguage);
    }

    private static void Reload()
    {
        ScreenCommands.CloseAllPopups();
        Streams.Raise(SyncEvent.ReloadApp);
    }

    private static void NewUser()
    {
        ForgetSettings();
        Streams.Raise(UiEvent.ResetUser);
    }

    private static void ClearPrefs()
    {
        User.PrefsData = new PrefsData();
        ForgetSettings();
        ConsoleCommands.Get<Stage>().QuitApplication();
    }

    private static void ForgetSettings()
    {
        Settings.DeleteAll();
        Settings.Save();
    }

    private static void SetLanguage(int languageId)
    {
        if (!ConsoleCommands.Get<Storage>().Languages.TryGetValue(languageId, out var language))
        {
            Log.Error($"Bad language id {languageId}");
        }
        else if (User.PrefsData.Lang != language.Language)
        {
            User.PrefsData.Lang = language.Language;
            Streams.Raise(UiEvent.SaveUserPrefs);
            Streams.Raise(SyncEvent.ReloadApp);
        }
    }
}
