/*
 * Shows the texts of an AlertContext and reports back through its callbacks: OnRead runs on a
 * click on Ok, and OnClose is handed to the window as OnAfterClose.
 */
using Kesh.Client.Platform.Ads;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content;

namespace Kesh.Client.Meta.Features.Popups;

/// <summary>Shows a message with an Ok button.</summary>
[UiScreen(ScreenType.PopupAlert)]
public sealed class PopupAlertWindow : Window
{
    /// <summary>Tells the player if a video couldn't be shown.</summary>
    public static void ShowVideoErrorNotificationIfNeeded(VideoAdResult result, Storage storage) => AdUtils.ShowNoVideo(result, storage);

    protected override void OnOpen(object? context)
    {
        // With no context, or one of another type, a new AlertContext is used, so the code below
        // needs no null check.
        var alert = context as AlertContext ?? new AlertContext();
        OnAfterClose = alert.OnClose;

        var hasTitle = !string.IsNullOrEmpty(alert.Title);
        GetText(TextRole.Title)?.SetActive(hasTitle);
        if (GetObject(ObjectRole.Top) is { } heading)
        {
            heading.ActiveSelf = hasTitle;
        }

        SetText(TextRole.Title, alert.Title);
        SetText(TextRole.Description, alert.Description);
        OnClick(ButtonRole.Ok, () =>
        {
            // OnRead runs before the window starts to close, and only for Ok.
            alert.OnRead?.Invoke();
            CloseSelf();
        });
    }
}
