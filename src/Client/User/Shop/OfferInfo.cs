using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Time;

namespace Kesh.Client.User.Shop;

/// <summary>An offer that the server has made to the player. It may have ended already.</summary>
/// <param name="cooldown">Time until which the offer isn't available.</param>
public class OfferInfo(int offerId, DateTime cooldown, DateTime finishTime, Storage storage)
{
    public int OfferId { get; } = offerId;

    public DateTime Cooldown { get; } = cooldown;

    public DateTime FinishTime { get; set; } = finishTime;

    public Offers? OfferStatic { get; } = storage.Offers.GetValueOrDefault(offerId);

    /// <summary>The first chest in the offer; null if it has none.</summary>
    public Lootboxes? GetLootbox() =>
        OfferStatic?.BonusId?.Elements.Find(static element => element.Data.DataIsLootbox)?.Data.DataAsLootbox?.LootboxId;

    /// <summary>
    /// Remembers that the player has seen the offer. If the offer comes back later, it counts as new again.
    /// </summary>
    public void UpdateViewedInfo(UserInfo userInfo)
    {
        PrefsData.Set(
            userInfo.PrefsData.OfferPopupsViewedFinishTimeId, userInfo.PrefsData.OfferPopupsViewedFinishTime,
            OfferId, FinishTime.GetUnixTimeStamp());
        userInfo.SavePrefs();
    }

    public bool IsViewed(UserInfo userInfo) => PrefsData.TryGet(
        userInfo.PrefsData.OfferPopupsViewedFinishTimeId, userInfo.PrefsData.OfferPopupsViewedFinishTime,
        OfferId, out var seen) && seen == FinishTime.GetUnixTimeStamp();
}
