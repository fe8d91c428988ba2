using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Text;
using Kesh.Core.Time;
using Kesh.Engine.Input;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using R3;

namespace Kesh.Client.Meta.Features.Profile;

/// <summary>Lets players change their name, avatar and frame.</summary>
[UiScreen(ScreenType.EditProfile)]
public sealed class EditProfileWindow(UserInfo userInfo, ServerTime serverTime, FeatureNotice notice) : Window
{
    /// <summary>
    /// The name that the code last wrote into the input. If the input contains another text, the player has typed it.
    /// </summary>
    private string _shownNick = "";

    /// <summary>The text of the input from which the player's name was last made.</summary>
    private string _takenText = "";

    private TextInput Username => GetTextInput(TextInputRole.Username)!.InputField;

    protected override void OnOpen(object? context)
    {
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel);
        OnClick(ButtonRole.ChangeFrame, () => ScreenType.SelectFrame.Open());
        OnClick(ButtonRole.Left, () => ScreenType.SelectFrame.Open());
        OnClick(ButtonRole.ChangeAvatar, () => ScreenType.SelectAvatar.Open());
        OnClick(ButtonRole.Right, () => ScreenType.SelectAvatar.Open());
        OnClick(ButtonRole.ChangeName, () => SetEditMode(!Username.IsEditable));
        (Username.MaxLength, Username.Takes) = (PlayerName.LongestName, PlayerName.IsSign);
        Username.Text = userInfo.Nick.Value;
        _shownNick = _takenText = Username.Text;
        WhileOpened.Add(userInfo.Avatar.Subscribe(_ => UpdateView()));
        WhileOpened.Add(userInfo.AvatarFrame.Subscribe(_ => UpdateView()));
        WhileOpened.Add(userInfo.Nick.Subscribe(_ => UpdateView()));
        WhileOpened.Add(Observable.FromEvent<string>(h => Username.Ended += h, h => Username.Ended -= h).Subscribe(OnTypingEnded));
        WhileOpened.Add(Observable.FromEvent(h => Username.Refused += h, h => Username.Refused -= h).Subscribe(_ => OnRefused()));
        var touches = Username.Node.GetOrAdd<PointerEvents>();
        WhileOpened.Add(Observable.FromEvent<PointerEvent>(h => touches.Click += h, h => touches.Click -= h).Subscribe(_ => OnNameClick()));
        SetEditMode(false);
        EverySecond(UpdateTimersAndCheckExpired);
    }

    protected override void OnClose()
    {
        // The window may be closed more than once, but the name must be sent only once.
        if (IsOpened)
        {
            SendNickIfChanged();
        }
    }

    private void SetEditMode(bool isEditable)
    {
        Username.IsEditable = isEditable;
        GetImage(ImageRole.Background)!.Node.ActiveSelf = isEditable;
        if (isEditable)
        {
            Username.Activate();
            Username.SelectAll();
        }
        else
        {
            Username.Deactivate();
        }
    }

    /// <summary>Starts the typing. While the player is typing, a click only moves the caret.</summary>
    private void OnNameClick()
    {
        if (!Username.IsEditable)
        {
            SetEditMode(true);
        }
    }

    private void OnRefused() => Explain(Username.Text.Length < Username.MaxLength ? "Edit_name_sign" : "Edit_name_long");

    private void Explain(string phrase) => notice.Show(Username.Node.Rect!, Storage.GetPhrase(phrase));

    private void OnTypingEnded(string name)
    {
        SetEditMode(false);

        // Without a letter or digit, the name won't be accepted, so show the one that the player keeps.
        if (PlayerName.Fit(name) == null)
        {
            Username.Text = _takenText;
        }

        // Don't wait until the window closes, because the player may close the game before.
        SendNickIfChanged();
    }

    private void UpdateView()
    {
        UpdateTimersAndCheckExpired();
        if (userInfo is { Avatar.Value: { } avatar, AvatarFrame.Value: { } frame })
        {
            Refs.FillAvatarView(avatar.Path, frame.Path);
        }

        // Change the input only if the player hasn't typed anything. Otherwise, their text would be lost when they
        // choose an avatar.
        if (Username.Text == _shownNick)
        {
            Username.Text = userInfo.Nick.Value;
            _shownNick = _takenText = Username.Text;
        }
    }

    private void UpdateTimersAndCheckExpired()
    {
        Check(userInfo.Avatar, userInfo.LastAvatar, userInfo.AvailableAvatarsExpireDates, TextRole.AvatarInfo);
        Check(userInfo.AvatarFrame, userInfo.LastAvatarFrame, userInfo.AvailableAvatarsFramesExpireDates, TextRole.FrameInfo);
    }

    private void Check(ReactiveProperty<IAvatarPart?> item, ReactiveProperty<IAvatarPart?> last, Dictionary<int, DateTime> ends, TextRole info)
    {
        var end = item.Value is { } part ? ends.GetValueOrDefault(part.Id) : DateTime.MaxValue;
        if (end < serverTime.UtcNow && last.Value != null)
        {
            end = DateTime.MaxValue;
            item.Value = last.Value;
        }

        if (end < DateTime.MaxValue)
        {
            SetTimeLeft(info, end - serverTime.UtcNow);
        }
        else
        {
            SetText(info, Storage.GetPhrase("PopupEditProfileIndefinetly"));
        }
    }

    private void SendNickIfChanged()
    {
        if (Username.Text != _takenText && PlayerName.Fit(Username.Text) is { } name && name != userInfo.Nick.Value)
        {
            _takenText = Username.Text;
            userInfo.Nick.Value = name;
            Streams.Raise(UiEvent.SaveUserPrefs);
            new SetUserSettingsCommand(userInfo).Send();
        }
    }
}
