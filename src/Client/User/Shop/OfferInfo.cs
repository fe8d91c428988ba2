using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Time;

namespace Kesh.Client.User.Shop;

/// <summary>A deal that the player has got.</summary>
/// <param name="offerId">Its record in the content.</param>
/// <param name="cooldown">It rests until then.</param>
/// <param name="finishTime">It ends then.</param>
/// <param name="storage">The content.</param>
public class OfferInfo(int offerId, DateTime cooldown, DateTime finishTime, Storage storage)
{
    public int OfferId { get; } = offerId;

    public DateTime Cooldown { get; } = cooldown;

    public DateTime FinishTime { get; set; } = finishTime;

    public Offers? OfferStatic { get; } = storage.Offers.GetValueOrDefault(offerId);

    /// <summary>The first chest in it.</summary>
    public Lootboxes? GetLootbox() =>
        OfferStatic?.BonusId?.Elements.Find(static element => element.Data.DataIsLootbox)?.Data.DataAsLootbox?.LootboxId;

    /// <summary>The player looks at it. When it comes again, it is new again.</summary>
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
