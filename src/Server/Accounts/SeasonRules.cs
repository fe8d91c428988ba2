using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Rewards;

namespace Kesh.Server.Accounts;

/// <summary>Each season has its own pass: its points, its premium part and the rewards taken from it end with it.</summary>
internal static class SeasonRules
{
    public static readonly string[] Parts = ["skills", "battlePassRewardCollected", "battlePassLastSeasonTime"];

    /// <summary>How the last season ended, with its rewards; nothing while it goes on.</summary>
    public static Amf? Refresh(Amf state, Storage storage, DateTimeOffset now)
    {
        // The game does the same by itself whenever this time lies before the season's start.
        var start = (storage.SeasonSettings.GetCurrentSeasonStart(now.UtcDateTime) - DateTime.UnixEpoch).TotalSeconds;
        if (state.GetDouble("battlePassLastSeasonTime") >= start)
        {
            return null;
        }

        var player = new Player(state, storage);
        player.SetSkill(Player.BattlePassScores, 0);
        player.SetSkill(Player.BattlePassPremium, 0);
        state["battlePassRewardCollected"] = new Amf { ["free"] = Amf.NewArray(), ["premium"] = Amf.NewArray() };
        state["battlePassLastSeasonTime"] = start;
        return EndLeagueSeason(state, player, storage, now);
    }

    /// <summary>From the leagues that play for seasons everybody goes back to the first of them, and gets a chest.</summary>
    private static Amf? EndLeagueSeason(Amf state, Player player, Storage storage, DateTimeOffset now)
    {
        var (rating, ratingMax) = (player.Rating, player.RatingMax);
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

        state["rating"] = Math.Min(rating, first.GetRatingToAchieve());
        state["ratingMax"] = Math.Min(ratingMax, first.GetRatingToAchieve());
        return new Amf
        {
            ["seasonLastRating"] = rating, ["seasonLastRatingMax"] = ratingMax, ["bonusLog"] = rewards.Log,
        };
    }
}
