using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Server.Accounts;

namespace Kesh.Server.Seasons;

/// <summary>What the first places on the list of the best bring when a season ends.</summary>
internal static class BestPlaces
{
    public static void SendReward(Player player, Storage storage, DateTimeOffset now, int place)
    {
        var rewards = storage.SeasonSettings.GetPreviousSeason(now.UtcDateTime)?.Rewards?.RatingRewards ?? [];
        if (rewards.Find(places => places.PlaceMin <= place && place <= places.PlaceMax) is { Bonus: { } bonus })
        {
            new Mailbox(player, storage).Send(Letters.SeasonPlace, now, giver => giver.Give(bonus), place);
        }
    }
}
