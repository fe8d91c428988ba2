/*
 * Keeps the notification switch and the two badges up to date through subscriptions held in
 * WhileOpened, and passes the player's own changes back to the managers. TakeNotifications serves
 * both the switch and Leave, which reads the switch once more before closing. The choice about
 * personal data goes straight to TOLVGDPR and marks the settings as changed.
 */
using Kesh.Client.Platform.Tolv;
using Kesh.Client.Ui.Roles;
using Kesh.Core.Events;
using R3;
using static Kesh.Client.Platform.Tolv.TOLVGDPR.TOLVCCPAUserPreference;

namespace Kesh.Client.Meta.Features.Settings;

/// <content>Notifications, personal data, support and the publisher's other games.</content>
public sealed partial class SettingsWindow
{
    private static readonly (InnerRefRole Row, StateRole Color)[] Colors =
    [
        (InnerRefRole.ToggleSound, StateRole.ToggleBlue), (InnerRefRole.ToggleMusic, StateRole.ToggleBlue),
        (InnerRefRole.ToggleNotifications, StateRole.ToggleBlue), (InnerRefRole.TogglePersonalInfo, StateRole.ToggleBeige),
    ];

    private void ShowPhone()
    {
        foreach (var (row, color) in Colors)
        {
            GetInnerRef(row)!.SetState(color);
        }

        ShowPersonalInfo();
        Streams.AddRange(
            WhileOpened,
            Streams.Subscribe<bool>(UiEvent.UserNotificationEnableChanged, _ => ShowNotifications()),
            notifications.SystemNotificationsAreEnabled.Subscribe(_ => ShowNotifications()),
            support.HasNewAnsweredSupportTicket.Subscribe(hasAnswer => ShowBadge(InnerRefRole.Support, hasAnswer)),
            showcase.NumNewEvents.Subscribe(count =>
            {
                // The text is "1" whatever the count, so three new events also show "1"; the count
                // only decides whether the badge is visible.
                GetInnerRef(InnerRefRole.OurGames)!.SetText(TextRole.Notification, "1");
                ShowBadge(InnerRefRole.OurGames, count > 0);
            }));
        OnChange(ToggleRole.PushNotifications, TakeNotifications);
        OnClick(ButtonRole.Support, static () => TOLVHaldenSupport.getInstance().show());
        OnClick(ButtonRole.OurGames, showcase.PresentShowcase);
    }

    private void ShowBadge(InnerRefRole role, bool isShown) =>
        GetInnerRef(role)!.SetState(isShown ? StateRole.ShowNotificationBadge : StateRole.HideNotificationBadge);

    /// <summary>
    /// Set without notifying, because otherwise showing a value would run TakeNotifications as if
    /// the player had moved the switch.
    /// </summary>
    private void ShowNotifications() => GetToggle(ToggleRole.PushNotifications)!.SetIsOnWithoutNotify(notifications.AreShown);

    private void TakeNotifications(bool isOn)
    {
        // Leave calls this with a value that may have been applied already, so the setting is
        // written only if it differs.
        if (notifications.AreShown != isOn)
        {
            notifications.IsNotificationsEnabled = isOn;
        }
    }

    /// <summary>
    /// Shows the switch for personal data only if the law gives players this choice. If the switch is on, no data is
    /// shared.
    /// </summary>
    private void ShowPersonalInfo()
    {
        var law = TOLVGDPR.getInstance();
        if (!law.shouldShowCCPAButton())
        {
            _ = SetState(StateRole.UserPreferenceNotSharing);
            return;
        }

        _ = SetState(StateRole.UserPreferenceShare);
        GetToggle(ToggleRole.PersonalInfo)!.SetIsOnWithoutNotify(
            law.getCurrentCCPAUserPrefrences() == TOLVCCPAUserPreferenceNotSharing);
        OnChange(ToggleRole.PersonalInfo, isOn =>
        {
            // Makes Leave send the settings to the server before the window closes, even if no
            // other switch was touched.
            _wasChanged = true;
            law.setUserChangedCCPAPrefrences(isOn ? TOLVCCPAUserPreferenceNotSharing : TOLVCCPAUserPreferenceShare);
        });
    }
}
