/*
 * Has two modes, chosen once on opening by comparing the server time with the start of the
 * maintenance in the session. The active mode shows the end time and starts a loop that raises
 * ReloadApp when the maintenance is over. The announced mode counts down to the start every
 * second. The buttons are set up after that, in the same way for both modes, and whether the
 * player may close the window is decided anew at each click.
 */
using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Meta.Features.Community;
using Kesh.Client.Platform;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Net.Login;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Features.Maintenance;

/// <summary>
/// Announces maintenance of the servers. If the player logged in after its start, they can't close the window, and the
/// game reloads when the maintenance ends.
/// </summary>
[UiScreen(ScreenType.TechWorks)]
public sealed class TechWorksWindow(
    UserInfo userInfo, SessionManager sessionManager, Slot<Storage> storage, ServerTime serverTime, IAppLinks links) : Window
{
    private const int FramesBetweenLooks = 60;

    /// <summary>
    /// Read anew on each access, so the loop and the countdown follow a replaced session. There
    /// must be a session whenever this window is open.
    /// </summary>
    private Session Session => sessionManager.Session!;

    private string Language => userInfo.PrefsData.Lang ?? "en";

    protected override void OnOpen(object? context)
    {
        if (Session.TechWorksStarted(serverTime.UtcNow))
        {
            ShowActive();
        }
        else
        {
            ShowAnnounced();
        }

        foreach (var role in (ReadOnlySpan<ButtonRole>)[ButtonRole.Continue, ButtonRole.Exit, ButtonRole.Overlay])
        {
            GetButton(role)?.Subscribe(OnExitClick).AddTo(WhileOpened);
        }

        GetButton(ButtonRole.Social)?.Subscribe(OnSocialClick).AddTo(WhileOpened);
        if (GetButton(ButtonRole.External) is { } external)
        {
            // The comparison with null is false, so the button is hidden without storage or
            // platform, and also if the address is empty.
            external.Button.Node.ActiveSelf = storage.Value?.GetCurrentPlatform()?.PromotedAppUrl.Length > 0;
            external.Subscribe(OnExternalClick).AddTo(WhileOpened);
        }
    }

    private static string ToShortTimeString(long timestamp) =>
        DateTimeOffset.FromUnixTimeSeconds(timestamp).ToLocalTime().ToString("HH:mm", null);

    private void ShowActive()
    {
        SetState(StateRole.Full);
        if (Language == "ru")
        {
            SetState(StateRole.Kivo);
        }
        else
        {
            SetState(StateRole.Facebook);
            // Comparing with true covers missing storage, which hides the button.
            SetState(storage.Value?.GameSettings.ShowFacebookSubscribeButton == true
                ? StateRole.ShowSocialButton
                : StateRole.HideSocialButton);
        }

        SetTextValues(TextRole.Info, ToShortTimeString(Session.TechWorksEndTimestamp));
        EndWithMaintenance().Forget("#ui# Waiting for the end of the maintenance");
    }

    private void ShowAnnounced()
    {
        SetState(StateRole.Short);
        EverySecond(CountDown);
    }

    private async Task EndWithMaintenance()
    {
        var closed = Closed;
        // The wait comes before the first test, so even if the maintenance has just ended, the
        // reload follows 60 frames after opening at the earliest, about one second at 60 frames
        // per second.
        do
        {
            await Waits.WaitFrames(FramesBetweenLooks, closed);
        }
        while (!Session.TechWorksFinished(serverTime.UtcNow));

        Streams.Raise(SyncEvent.ReloadApp);
    }

    private void CountDown()
    {
        // The start is in Unix seconds and is compared in UTC. The window stays in this mode when
        // the start passes, so the difference can become negative: 10 seconds after the start it
        // is -10 seconds, and zero is shown.
        var left = DateTimeOffset.FromUnixTimeSeconds(Session.TechWorksStartTimestamp).UtcDateTime - serverTime.UtcNow;
        SetTextValues(
            TextRole.Description,
            storage.Value?.GetFormattedTime(left > TimeSpan.Zero ? left : TimeSpan.Zero).Trim(),
            ToShortTimeString(Session.TechWorksStartTimestamp),
            ToShortTimeString(Session.TechWorksEndTimestamp));
    }

    private void OnExitClick()
    {
        // Closing is refused only if the session is marked as maintenance and the start has
        // passed. Since the time is checked at the click, a window that could be closed when it
        // opened can become locked later.
        if (!Session.IsMaintenance || !Session.TechWorksStarted(serverTime.UtcNow))
        {
            CloseSelf();
        }
    }

    private void OnSocialClick() => storage.Value?.GetCurrentPlatform()?.OpenCommunityPage(Language, links);

    private void OnExternalClick()
    {
        if (storage.Value?.GetCurrentPlatform() is { } platform)
        {
            links.OpenBrowser(platform.PromotedAppUrl);
        }
    }
}
