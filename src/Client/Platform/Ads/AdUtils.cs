using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Core.Events;
using R3;

namespace Kesh.Client.Platform.Ads;

/// <summary>What all screens with rewarded videos share.</summary>
public static class AdUtils
{
    /// <summary>Shows a video. However it ends, that is told once.</summary>
    public static void PlayVideo(string placement, Action<VideoAdResult> onEnd) => Streams.Raise(UiEvent.PlayVideoAd, new VideoAdContext(placement)
    {
        OnRewarded = _ => onEnd(VideoAdResult.Rewarded),
        OnError = _ => onEnd(VideoAdResult.Error),
        OnCanceled = _ => onEnd(VideoAdResult.UserCancel),
        OnNotAvailable = _ => onEnd(VideoAdResult.NotAvailable),
    });

    /// <summary>Tells the player, and now and then the server, that there was no video.</summary>
    public static void HandleVideoErrors(VideoAdResult result, string placement, Storage storage, UserInfo userInfo)
    {
        PopupAlertWindow.ShowVideoErrorNotificationIfNeeded(result, storage);
        SendVideoStatIfNeeded(result != VideoAdResult.NotAvailable, placement, userInfo);
    }

    public static void SendVideoStatIfNeeded(bool isAvailable, string placement, UserInfo userInfo)
    {
        if (!isAvailable && userInfo.CanSendVideoErrorStat())
        {
            userInfo.LastVideoErrorStatSentTime = userInfo.Time.UtcNow;
            new VideoPlacementNotAvailCommand(placement).Send();
        }
    }

    /// <summary>The button can be used exactly while there is a video.</summary>
    public static IDisposable BindVideoButtonState(AppContext appContext, ButtonReference button) => appContext.IsAdAvail.Subscribe(isAvailable =>
    {
        button.Interactable = isAvailable;
        button.Button.Node.Get<ReferenceView>()?.SetState(isAvailable ? StateRole.ButtonUnlocked : StateRole.ButtonLocked);
    });
}
