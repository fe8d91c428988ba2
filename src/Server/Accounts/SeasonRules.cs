using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Rewards;

namespace Kesh.Server.Accounts;

/// <summary>Each season has its own pass: its points, its premium part and the rewards taken from it end with it.</summary>
internal static class SeasonRules
{
    /// <summary>What is left to take of passes that have ended, by the second at which their seasons began; the last stands last.</summary>
    public const string Leftovers = "battlePassLastSeasonReward";

    public static readonly string[] Parts = ["skills", "battlePassRewardCollected", "battlePassLastSeasonTime", Leftovers];

    /// <summary>Gold for each reward that the player had reached and not taken.</summary>
    private const int GoldForLeftover = 50;

    /// <summary>Among the mailings: brings the rewards of the ladder that the player had reached and not taken.</summary>
    private const int LadderLetter = 5;

    /// <summary>How the last season ended, with its rewards; nothing while it goes on.</summary>
    /// <param name="state">The player's.</param>
    /// <param name="storage">Knows the seasons.</param>
    /// <param name="now">The time.</param>
    /// <param name="findPlace">The player's place on the list of the season that has just ended, or 0.</param>
    public static Amf? Refresh(Amf state, Storage storage, DateTimeOffset now, Func<long, int>? findPlace = null)
    {
        // The game does the same by itself whenever this time lies before the season's start.
        var start = (storage.SeasonSettings.GetCurrentSeasonStart(now.UtcDateTime) - DateTime.UnixEpoch).TotalSeconds;
        if (state.GetDouble("battlePassLastSeasonTime") >= start)
        {
            return null;
        }

        var player = new Player(state, storage);
        SendPlaceReward(player, storage, now, findPlace?.Invoke(player.Uid) ?? 0);
        KeepLeftovers(state, player, storage);
        player.SetSkill(Skill.BattlePassScores, 0);
        player.SetSkill(Skill.BattlePassPremium, 0);
        state["battlePassRewardCollected"] = new Amf { ["free"] = Amf.NewArray(), ["premium"] = Amf.NewArray() };
        state["seasonLastStart"] = state["battlePassLastSeasonTime"];
        state["battlePassLastSeasonTime"] = start;
        FutureMoments.Forget(state, "battlePassLastSeasonTime");
        if (storage.SeasonSettings.NewsId is { } news)
        {
            new Mailbox(player, storage).Send(news, now);
        }

        return EndLeagueSeason(state, player, storage, now);
    }

    private static void SendPlaceReward(Player player, Storage storage, DateTimeOffset now, int place)
    {
        var rewards = storage.SeasonSettings.GetPreviousSeason(now.UtcDateTime)?.Rewards?.RatingRewards ?? [];
        if (rewards.Find(places => places.PlaceMin <= place && place <= places.PlaceMax) is { Bonus: { } bonus }
            && storage.Mailings.TryGetValue(Letters.SeasonPlace, out var letter))
        {
            new Mailbox(player, storage).Send(letter, now, giver => giver.Give(bonus), place);
        }
    }

    private static void KeepLeftovers(Amf state, Player player, Storage storage)
    {
        var start = state.GetLong("battlePassLastSeasonTime");
        var season = storage.SeasonSettings.GetBattlePassSeason(DateTimeOffset.FromUnixTimeSeconds(start).UtcDateTime);
        var reached = season?.Stages.FindAll(stage => stage.Points <= player.GetSkill(Skill.BattlePassScores)) ?? [];
        var collected = player.Map("battlePassRewardCollected");
        var left = reached.Count(stage => stage.Bonus != null && !IsCollected("free", stage.Points))
            + (player.HasPremium ? reached.Count(stage => stage.PremiumBonus != null && !IsCollected("premium", stage.Points)) : 0);
        var money = (left * GoldForLeftover) + GetBonusLevels(season, player.GetSkill(Skill.BattlePassScores));
        if (money > 0)
        {
            player.Map(Leftovers)[$"{start}"] = new Amf { ["money"] = money };
        }

        bool IsCollected(string row, int points) => collected.ContainsKey(row) && collected[row].ContainsKey($"{points}");
    }

    /// <summary>What the complete levels beyond the last stage pay, with or without the premium part.</summary>
    private static int GetBonusLevels(BattlePassSeason? season, int points) => season is { Stages: [.., var last], BonusLevelPoints: > 0 }
        ? Math.Max(0, points - last.Points) / season.BonusLevelPoints * season.BonusLevelReward.Data.Money
        : 0;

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

        var start = first.GetRatingToAchieve();
        SendLadderRewards(player, storage, now, start, ratingMax);
        state["rating"] = Math.Min(rating, start);
        state["ratingMax"] = Math.Min(ratingMax, start);
        return new Amf
        {
            ["seasonLastRating"] = rating, ["seasonLastRatingMax"] = ratingMax, ["bonusLog"] = rewards.Log,
        };
    }

    /// <summary>What the player has reached and can't take any more from where he will stand. Chests still hold what his league promised.</summary>
    private static void SendLadderRewards(Player player, Storage storage, DateTimeOffset now, int start, int reached)
    {
        var collected = player.Map("leagueRewardsCollected");
        var left = storage.SortedLeagues.SelectMany(static league => league.RatingRewards)
            .Where(reward => reward.Rating > start && reward.Rating <= reached && !collected.ContainsKey($"{reward.Rating}"))
            .ToList();
        if (left.Count > 0 && storage.Mailings.TryGetValue(LadderLetter, out var letter))
        {
            left.ForEach(reward => collected[$"{reward.Rating}"] = 1);
            new Mailbox(player, storage).Send(letter, now, rewards => left.ForEach(reward => rewards.Give(reward.Bonus)));
        }
    }
}
