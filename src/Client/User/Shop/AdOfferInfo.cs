using Kesh.Content;

namespace Kesh.Client.User.Shop;

/// <summary>An offer that the player pays for by watching videos.</summary>
public sealed class AdOfferInfo(int offerId, DateTime cooldown, DateTime finishTime, Storage storage)
    : OfferInfo(offerId, cooldown, finishTime, storage)
{
    /// <summary>Number of videos that the player has watched for the offer.</summary>
    public int AdCount { get; set; }

    /// <summary>Time at which the player watched the latest video.</summary>
    public DateTime AdUpdateTime { get; set; }

    public DateTime NextAdAvailableTime() => AdUpdateTime.AddSeconds(OfferStatic?.TypeAsAd?.AdCooldown ?? 0);
}
