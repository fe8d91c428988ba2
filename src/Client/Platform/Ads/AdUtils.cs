using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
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
        ShowNoVideo(result, storage);
        SendVideoStatIfNeeded(result != VideoAdResult.NotAvailable, placement, userInfo);
    }

    /// <summary>The notice that there was no video. One that the player has closed himself needs none.</summary>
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

    /// <summary>The button can be used exactly while there is a video.</summary>
    public static IDisposable BindVideoButtonState(AppContext appContext, ButtonReference button) => appContext.IsAdAvail.Subscribe(isAvailable =>
    {
        button.Interactable = isAvailable;
        button.Button.Node.Get<ReferenceView>()?.SetState(isAvailable ? StateRole.ButtonUnlocked : StateRole.ButtonLocked);
    });
}
