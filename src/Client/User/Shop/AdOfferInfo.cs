using Kesh.Content;

namespace Kesh.Client.User.Shop;

/// <summary>A deal that is paid with videos.</summary>
public sealed class AdOfferInfo(int offerId, DateTime cooldown, DateTime finishTime, Storage storage)
    : OfferInfo(offerId, cooldown, finishTime, storage)
{
    /// <summary>Videos watched.</summary>
    public int AdCount { get; set; }

    /// <summary>When the last one was watched.</summary>
    public DateTime AdUpdateTime { get; set; }

    public DateTime NextAdAvailableTime() => AdUpdateTime.AddSeconds(OfferStatic?.TypeAsAd?.AdCooldown ?? 0);
}
