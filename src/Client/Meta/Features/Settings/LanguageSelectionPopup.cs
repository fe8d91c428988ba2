/*
 * Lists the languages that are marked as ready, with the current one in green, and hands a click
 * to Choose. Choose stores the language in the preferences and sends the settings to the server.
 * The app reloads only after the server has confirmed, and until then _isChosen turns further
 * clicks away.
 */
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Core.Events;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Features.Settings;

/// <summary>Lets players choose the language of the game, which then reloads.</summary>
[UiScreen(ScreenType.LanguageSelection)]
public sealed class LanguageSelectionPopup(UserInfo userInfo) : Window
{
    private bool _isChosen;

    protected override void OnOpen(object? context)
    {
        _isChosen = false;
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel);
        GetContainer(ContainerRole.Items)!.FillWithItems(Storage.Languages.Values.Where(static language => language.IsReady), (view, language) =>
        {
            view.SetText(TextRole.ButtonText, language.Title);
            view.SetState(StateRole.ContentText);
            view.SetState(language.Language == userInfo.PrefsData.Lang ? StateRole.ButtonGreen : StateRole.ButtonBlue);
            view.OnClick(ButtonRole.Select, () => Choose(language.Language));
        });
    }

    private void Choose(string language)
    {
        if (_isChosen)
        {
            return;
        }

        // Picking the current language only closes the window, with no command and no reload.
        if (language == userInfo.PrefsData.Lang)
        {
            CloseSelf();
            return;
        }

        _isChosen = true;
        // Set before the command is created, because the command takes its settings from userInfo.
        userInfo.PrefsData.Lang = language;
        Streams.Raise(UiEvent.SaveUserPrefs);
        new SetUserSettingsCommand(userInfo)
        {
            OnSuccess = _ =>
            {
                ScreenType.LanguageSelection.Close();
                Streams.Raise(ProfilerEvent.ProcessStarted, Process.LanguageChanging);
                Streams.Raise(SyncEvent.ReloadApp);
            },
            OnError = error =>
            {
                Log.Error(error);
                // Without this, Choose would ignore each later click until the window is opened
                // again.
                _isChosen = false;
                ScreenType.Hint.Open(Storage.GetPhrase("SomethingWentWrong"));
            },
        }.Send();
    }
}
