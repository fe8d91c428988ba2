using Kesh.Client.Foundation.Login;
using Kesh.Client.Platform.Notifications;
using Kesh.Client.Platform.Social;
using Kesh.Client.Platform.Support;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Core.Time;
using Kesh.Net.Http;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Features.Settings;

/// <summary>The settings: sound and music, language, accounts, notifications and personal data.</summary>
[UiScreen(ScreenType.Settings)]
public sealed partial class SettingsWindow(
    UserInfo userInfo, SocialController social, UserNotificationManager notifications, SupportManager support, ShowcaseManager showcase,
    SessionManager sessionManager, Request request, ServerTime serverTime) : Window
{
    /// <summary>Whether the settings must be sent to the server before the window closes.</summary>
    private bool _wasChanged;

    private bool _isSaving;

    protected override void OnOpen(object? context)
    {
        (_wasChanged, _isSaving) = (false, false);
        OnClick(ButtonRole.Ok, Leave);
        OnClick(ButtonRole.Cancel, Leave);
        OnClick(ButtonRole.Exit, Leave);
        OnClick(ButtonRole.Lang, () => ScreenType.LanguageSelection.Open());
        OnClick(ButtonRole.Copy, CopyId);
        Follow(ToggleRole.Music, userInfo.IsMusicOn);
        Follow(ToggleRole.Sound, userInfo.IsSoundOn);
        WhileOpened.Add(userInfo.Id.Subscribe(id => SetTextValues(TextRole.UID, id)));
        _ = SetState(StateRole.Reset);
        var language = Storage.Languages.Values.FirstOrDefault(language => language.Language == userInfo.PrefsData.Lang);
        SetText(TextRole.Lang, language?.Title ?? userInfo.PrefsData.Lang);
        ShowAccounts();
        ShowPhone();
        ShowDeletion();
    }

    private void Follow(ToggleRole role, ReactiveProperty<bool> value)
    {
        WhileOpened.Add(value.Subscribe(GetToggle(role)!.SetIsOnWithoutNotify));
        OnChange(role, isOn =>
        {
            // Send each change at once, because the player may close the game without leaving this window.
            if (Take(value, isOn))
            {
                new SetUserSettingsCommand(userInfo).Send();
            }
        });
    }

    /// <summary>Applies a switch. Returns whether this was a change.</summary>
    private bool Take(ReactiveProperty<bool> value, bool isOn)
    {
        var isChange = value.Value != isOn;
        _wasChanged |= isChange;
        value.Value = isOn;
        return isChange;
    }

    private void Leave()
    {
        if (_isSaving)
        {
            return;
        }

        // Read the switches again, because a switch that is still sliding hasn't reported its new value yet.
        Take(userInfo.IsMusicOn, GetToggle(ToggleRole.Music)!.IsOn);
        Take(userInfo.IsSoundOn, GetToggle(ToggleRole.Sound)!.IsOn);
        TakeNotifications(GetToggle(ToggleRole.PushNotifications)!.IsOn);
        if (!_wasChanged)
        {
            CloseSelf();
            return;
        }

        (_isSaving, _wasChanged) = (true, false);
        var closed = Closed;
        new SetUserSettingsCommand(userInfo)
        {
            OnSuccess = _ => End(Leave),
            OnError = error =>
            {
                // The settings weren't saved. The server's next snapshot restores the old ones, and the player can
                // close the window with another click.
                Log.Error(error);
                End(() => ScreenType.Hint.Open(Storage.GetPhrase("SomethingWentWrong")));
            },
        }.Send();

        void End(Action next)
        {
            if (!closed.IsCancellationRequested)
            {
                _isSaving = false;
                next();
            }
        }
    }

    private void CopyId()
    {
        Stage.Clipboard.Text = $"{userInfo.Id.Value}";
        _ = SetState(StateRole.FadeIn);
    }
}
