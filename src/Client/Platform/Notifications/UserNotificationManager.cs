using System.Globalization;
using Kesh.Client.User;
using Kesh.Core.Collections;
using Kesh.Core.Events;
using R3;

namespace Kesh.Client.Platform.Notifications;

/// <summary>
/// Knows whether the game may send notifications. The player's setting in the game and the phone must both allow it.
/// </summary>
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

        // When another player logs in who has never changed this setting, notifications must be on.
        _disposable.Add(userInfo.Id.Where(static id => id > 0).DistinctUntilChanged().Subscribe(_ => Follow(isEnabledWithout: true)));
    }

    /// <summary>Whether the phone allows notifications; false until it has answered.</summary>
    public ReactiveProperty<bool> SystemNotificationsAreEnabled { get; } = new(false);

    /// <summary>
    /// Whether the player has notifications switched on in the game. This is stored on the server, so that it applies
    /// to all their devices.
    /// </summary>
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

    /// <param name="isEnabledWithout">
    /// Value to use if the player has no stored setting, or one that can't be read.
    /// </param>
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
