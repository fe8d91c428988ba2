using System.Globalization;
using Kesh.Client.User;
using Kesh.Core.Collections;
using Kesh.Core.Events;
using R3;

namespace Kesh.Client.Platform.Notifications;

/// <summary>Whether the game may notify the player: he decides here and in his phone's own settings.</summary>
public sealed class UserNotificationManager : IDisposable
{
    public const string IS_NOTIFICATIONS_ENABLED = "NotificationsEnabled";

    private readonly UserInfo _userInfo;
    private readonly CompositeDisposable _disposable = [];
    private bool _isNotificationEnabled = true;

    public UserNotificationManager(UserInfo userInfo)
    {
        _userInfo = userInfo;
        _disposable.Add(userInfo.KeyValue.Changes.Subscribe(change =>
        {
            if (change is { Kind: ChangeKind.Added or ChangeKind.Replaced, Key: IS_NOTIFICATIONS_ENABLED })
            {
                Follow(isEnabledWithout: _isNotificationEnabled);
            }
        }));

        // Somebody else may play now, who has never touched the switch.
        _disposable.Add(userInfo.Id.Where(static id => id > 0).DistinctUntilChanged().Subscribe(_ => Follow(isEnabledWithout: true)));
    }

    /// <summary>What the phone says; false until it has said something.</summary>
    public ReactiveProperty<bool> SystemNotificationsAreEnabled { get; } = new(false);

    /// <summary>The player's own switch, which follows him from device to device.</summary>
    public bool IsNotificationsEnabled
    {
        get => _isNotificationEnabled;
        set
        {
            if (_isNotificationEnabled != value)
            {
                _isNotificationEnabled = value;
                _userInfo.SetValue(IS_NOTIFICATIONS_ENABLED, value ? "1" : "0");
            }

            Streams.Raise(UiEvent.UserNotificationEnableChanged, value);
        }
    }

    public bool AreShown => SystemNotificationsAreEnabled.Value && _isNotificationEnabled;

    public void Dispose() => _disposable.Dispose();

    /// <param name="isEnabledWithout">What holds if the player has no such note, or one that nobody can read.</param>
    private void Follow(bool isEnabledWithout)
    {
        var isEnabled = _userInfo.KeyValue.TryGetValue(IS_NOTIFICATIONS_ENABLED, out var text)
            && int.TryParse(text, CultureInfo.InvariantCulture, out var number) ? number > 0 : isEnabledWithout;
        if (_isNotificationEnabled != isEnabled)
        {
            _isNotificationEnabled = isEnabled;
            Streams.Raise(UiEvent.UserNotificationEnableChanged, isEnabled);
        }
    }
}
