using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Core.Events;
using R3;

namespace Kesh.Client.Platform.Ads;

/// <summary>Functions for all windows with rewarded videos.</summary>
public static class AdUtils
{
    /// <summary>Plays a rewarded video. The callback gets the result.</summary>
    public static void PlayVideo(string placement, Action<VideoAdResult> onEnd) => Streams.Raise(UiEvent.PlayVideoAd, new VideoAdContext(placement)
    {
        OnRewarded = _ => onEnd(VideoAdResult.Rewarded),
        OnError = _ => onEnd(VideoAdResult.Error),
        OnCanceled = _ => onEnd(VideoAdResult.UserCancel),
        OnNotAvailable = _ => onEnd(VideoAdResult.NotAvailable),
    });

    /// <summary>
    /// Tells the player if no video could be shown. If no video was available, also reports this to the server, unless
    /// the latest such report was recent.
    /// </summary>
    public static void HandleVideoErrors(VideoAdResult result, string placement, Storage storage, UserInfo userInfo)
    {
        ShowNoVideo(result, storage);
        SendVideoStatIfNeeded(result != VideoAdResult.NotAvailable, placement, userInfo);
    }

    /// <summary>
    /// Tells the player that no video could be shown. Does nothing if the player has closed the video themselves.
    /// </summary>
    public static void ShowNoVideo(VideoAdResult result, Storage storage)
    {
        if (result is VideoAdResult.Error or VideoAdResult.NotAvailable)
        {
            ScreenType.PopupAlert.Open(new AlertContext(
                storage.GetPhrase("PopupAlert_VideoError_header"), storage.GetPhrase("PopupAlert_VideoError_description"), null));
        }
    }

    public static void SendVideoStatIfNeeded(bool isAvailable, string placement, UserInfo userInfo)
    {
        if (!isAvailable && userInfo.CanSendVideoErrorStat())
        {
            userInfo.LastVideoErrorStatSentTime = userInfo.Time.UtcNow;
            new VideoPlacementNotAvailCommand(placement).Send();
        }
    }

    /// <summary>Enables the button only while a video is available.</summary>
    public static IDisposable BindVideoButtonState(AppContext appContext, ButtonReference button) => appContext.IsAdAvail.Subscribe(isAvailable =>
    {
        button.Interactable = isAvailable;
        button.Button.Node.Get<ReferenceView>()?.SetState(isAvailable ? StateRole.ButtonUnlocked : StateRole.ButtonLocked);
    });
}
