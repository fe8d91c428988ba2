using System.Globalization;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Rewards;

namespace Kesh.Server.Shop;

/// <summary>The bank's deals of the day. What each gives is drawn with it: the player sees what he buys.</summary>
internal sealed class DailyOffers(Player player, Storage storage)
{
    private const int Places = 6;
    private const string DrawnAt = "dailyOffersDrawTime";

    public void Renew(Amf state, DateTimeOffset now)
    {
        var due = now.UtcDateTime.Date + storage.OffersSettings.ResetMinutes;
        due = due > now.UtcDateTime ? due.AddDays(-1) : due;
        if (state.GetDouble(DrawnAt) < (due - DateTime.UnixEpoch).TotalSeconds)
        {
            Draw(state, now);
        }
    }

    public void Draw(Amf state, DateTimeOffset now)
    {
        state[DrawnAt] = (double)now.ToUnixTimeSeconds();
        var offers = storage.Offers.Values.Where(offer => offer.TypeIsBankDaily && player.Satisfies(offer.Conditions.Data)).ToArray();
        Random.Shared.Shuffle(offers);
        var places = Amf.NewArray();
        foreach (var offer in offers.OrderByDescending(offer => offer.GiveAlways).Take(Places).OrderByDescending(offer => offer.Priority))
        {
            var contents = RewardGiver.Draw(state, storage, now, rewards => rewards.Give(offer.BonusId));
            if (contents.AssocSize() > 0)
            {
                places[(places.AssocSize() + 1).ToString(CultureInfo.InvariantCulture)] =
                    new Amf { ["offerId"] = offer.Id, ["bought"] = 0, ["bonusElement"] = contents["0"], ["contents"] = contents };
            }
        }

        state["dailyOffers"] = places;
    }
}
