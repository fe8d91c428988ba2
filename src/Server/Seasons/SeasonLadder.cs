using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Rewards;

namespace Kesh.Server.Seasons;

/// <summary>
/// Ends a season: records the player's ratings, gives players of the season leagues a chest, and takes them back to the
/// first of these leagues.
/// </summary>
internal static class SeasonLadder
{
    /// <returns>The season's result, which is sent to the game; null for players below the season leagues.</returns>
    public static Amf? End(Player player, Storage storage, DateTimeOffset now)
    {
        var (state, rating, ratingMax) = (player.State, player.Rating, player.RatingMax);
        state["seasonLastRating"] = rating;
        state["seasonLastRatingMax"] = ratingMax;
        state["seasonBestRating"] = Math.Max(state.GetInt("seasonBestRating"), ratingMax);
        if (storage.FindMyLeague(player) is not { } league || !league.IsSeasonLeague()
            || storage.LeagueSettings.SeasonsStartLeague is not { } first)
        {
            return null;
        }

        var rewards = new RewardGiver(player, storage, now);
        if (league.EndSeasonLootbox is { } chest)
        {
            rewards.Open(chest);
        }

        var start = first.GetRatingToAchieve();
        SendRewards(player, storage, now, start, ratingMax);
        state["rating"] = Math.Min(rating, start);
        state["ratingMax"] = Math.Min(ratingMax, start);
        return new Amf
        {
            ["seasonLastRating"] = rating, ["seasonLastRatingMax"] = ratingMax, ["bonusLog"] = rewards.Log,
        };
    }

    /// <summary>
    /// Sends rewards that the player has earned but not taken, if their new, lower rating isn't enough for them any
    /// more.
    /// </summary>
    private static void SendRewards(Player player, Storage storage, DateTimeOffset now, int start, int reached)
    {
        var collected = player.Map("leagueRewardsCollected");
        var left = storage.SortedLeagues.SelectMany(static league => league.RatingRewards)
            .Where(reward => reward.Rating > start && reward.Rating <= reached && !collected.ContainsKey($"{reward.Rating}"))
            .ToList();
        if (left.Count > 0)
        {
            left.ForEach(reward => collected[$"{reward.Rating}"] = 1);
            new Mailbox(player, storage).Send(Letters.LadderRewards, now, rewards => left.ForEach(reward => rewards.Give(reward.Bonus)));
        }
    }
}
