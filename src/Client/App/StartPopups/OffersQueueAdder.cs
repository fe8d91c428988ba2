using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Platform.Offers;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Time;

namespace Kesh.Client.App.StartPopups;

/// <summary>Opens an offer on the home screen. The same offer isn't opened again for some time.</summary>
public sealed class OffersQueueAdder(
    OffersController offers, UserInfo userInfo, Storage storage, ServerTime serverTime, Tweaks tweaks) : IScreenQueueAdder
{
    public bool TryEnqueue()
    {
        if (!userInfo.IsHardTutorialComplete || tweaks.SkipPopupsOnStart)
        {
            return false;
        }

        var (prefs, now) = (userInfo.PrefsData, serverTime.UtcNow);
        var next = now.AddSeconds(Math.Abs(storage.OffersSettings.DisplayCooldown));
        // Skip offers whose cooldown is still running. Ignore a cooldown that would last longer than a new one, because
        // the clock may have been wrong when its end was stored.
        var due = userInfo.GetOrderedOffers(popupSorting: true).Find(offer =>
            offers.CanShowOffer(offer, withEvent: false)
            && !(PrefsData.TryGet(prefs.OffersDisplayResetTimeId, prefs.OffersDisplayResetTime, offer.OfferId, out var rests)
                && rests >= now.GetUnixTimeStamp() && rests <= next.GetUnixTimeStamp()));
        if (due == null)
        {
            return false;
        }

        PrefsData.Set(prefs.OffersDisplayResetTimeId, prefs.OffersDisplayResetTime, due.OfferId, next.GetUnixTimeStamp());
        offers.ShowOffersChain([due]);
        userInfo.SavePrefs();
        return true;
    }
}
