using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Platform.Tolv;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Time;
using R3;

namespace Kesh.Client.Platform.RateUs;

/// <summary>
/// Decides when players are asked for their opinion, and handles their answers. Players who like the game can give
/// stars, and many stars lead to the store's page. Few stars or a dislike lead to a request for feedback.
/// </summary>
public sealed class RateUsController : IDisposable
{
    private const int GoodRate = 4;

    private readonly Storage _storage;
    private readonly UserInfo _userInfo;
    private readonly ServerTime _serverTime;
    private readonly Tweaks _tweaks;
    private readonly IAppLinks _links;
    private readonly CompositeDisposable _disposable = [];

    public RateUsController(Storage storage, UserInfo userInfo, ServerTime serverTime, Tweaks tweaks, IAppLinks links)
    {
        (_storage, _userInfo, _serverTime, _tweaks, _links) = (storage, userInfo, serverTime, tweaks, links);
        Streams.AddRange(
            _disposable,
            Streams.Subscribe(UiEvent.AcceptLike, static () => GoOn(ScreenType.PopupRateUs, "1")),
            Streams.Subscribe(UiEvent.CancelLike, static () => GoOn(ScreenType.PopupReview, "0")),
            Streams.Subscribe<int>(UiEvent.AcceptRateUs, AcceptRateUs),
            Streams.Subscribe(UiEvent.CancelRateUs, static () => ScreenType.PopupRateUs.Close()),
            Streams.Subscribe(UiEvent.AcceptReview, static () =>
            {
                TOLVHaldenSupport.getInstance().showFeedback();
                ScreenType.PopupReview.Close();
            }),
            Streams.Subscribe(UiEvent.CancelReview, static () => ScreenType.PopupReview.Close()));
    }

    /// <summary>
    /// Whether the player may be asked now. Only players with some progress are asked, only a few times, and never
    /// again after they have given stars.
    /// </summary>
    public bool CanShow()
    {
        var settings = _storage.GameSettings;
        return !_tweaks.SkipRateUsPopup && !_tweaks.SkipPopupsOnStart
            && _userInfo.AppRate <= 0
            && _userInfo.RatingMax.Value >= settings.RateWindowRating
            && _userInfo.AppRateShown < settings.RateWindowCountShow
            && (_serverTime.UtcNow - _userInfo.AppRateTime).TotalSeconds >= settings.RateWindowCooldown;
    }

    public void Dispose() => _disposable.Dispose();

    private static void GoOn(ScreenType next, string agrees)
    {
        ScreenType.PopupLike.Close();
        next.Open();
        new ClientUserEventCommand("appRateAgree", agrees).Send();
    }

    private void AcceptRateUs(int stars)
    {
        _userInfo.AppRate = stars;
        new AppRateSetCommand(stars).Send();
        if (stars < GoodRate)
        {
            ScreenType.PopupReview.Open();
        }
        else if (_storage.GetCurrentPlatform() is { } platform)
        {
            _links.OpenBrowser(platform.AppStoreURL);
        }

        ScreenType.PopupRateUs.Close();
    }
}
