using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Server.Accounts;

namespace Kesh.Server.Seasons;

/// <summary>Rewards for the best places in a season's final ranking.</summary>
internal static class BestPlaces
{
    /// <summary>Sends the reward for the last season in which the player played, however long ago that was.</summary>
    public static void SendReward(Player player, Storage storage, DateTimeOffset now, IPastSeasons? past)
    {
        var then = DateTimeOffset.FromUnixTimeSeconds(player.State.GetLong(PlayedSeason.Time)).UtcDateTime;
        var place = past?.GetPlace(player.Uid, then) ?? 0;
        var rewards = storage.SeasonSettings.GetCurrentSeason(then)?.Rewards?.RatingRewards ?? [];
        if (rewards.Find(places => places.PlaceMin <= place && place <= places.PlaceMax) is { Bonus: { } bonus })
        {
            new Mailbox(player, storage).Send(Letters.SeasonPlace, now, giver => giver.Give(bonus), place);
        }
    }
}
