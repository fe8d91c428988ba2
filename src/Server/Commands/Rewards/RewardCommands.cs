using Kesh.Content;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Rewards;

namespace Kesh.Server.Commands.Rewards;

/// <summary>
/// Gives rewards that wait for the player: for reaching a rating, for playing each day and for visiting a community.
/// </summary>
internal sealed class RewardCommands(Storage storage)
{
    private const int Ready = 2;
    private const int Taken = 3;

    public void Register(CommandTable table)
    {
        table.Add("leagueRewardCollect", CollectForRating);
        table.Add("dailyRewardGet", CollectForDay);
        table.Add("visitCommunity", VisitCommunity);
        table.Add("getCommunityReward", CollectForCommunity);
    }

    private void CollectForRating(Call call)
    {
        var player = new Player(call.State, storage);
        var rating = call.Request.GetInt("rating");
        var reward = storage.SortedLeagues.SelectMany(league => league.RatingRewards).FirstOrDefault(r => r.Rating == rating);
        var collected = player.Map("leagueRewardsCollected");
        if (reward == null || rating > player.RatingMax || collected.ContainsKey($"{rating}"))
        {
            throw new Refusal("NO_REWARD");
        }

        collected[$"{rating}"] = 1;
        RewardGiver.Answer(call, player, storage, rewards => rewards.Give(reward.Bonus));
    }

    /// <summary>
    /// Gives the reward of the current day. After the last day of a calendar the next calendar starts.
    /// </summary>
    private void CollectForDay(Call call)
    {
        var state = call.State;
        var last = DateTimeOffset.FromUnixTimeSeconds(state.GetInt("dailyRewardsTime"));
        var calendars = storage.DailyRewards.Values.OrderBy(calendar => calendar.Order).ToList();
        var at = Math.Max(0, calendars.FindIndex(calendar => calendar.Id == state.GetInt("dailyRewardsId")));
        var day = state.GetInt("dailyRewardsIndex", 1);
        if (last.UtcDateTime.Date >= call.Now.UtcDateTime.Date || calendars.Count == 0 || day > calendars[at].Rewards.Count)
        {
            throw new Refusal("NO_REWARD");
        }

        var reward = calendars[at].Rewards[day - 1];
        var isLast = day == calendars[at].Rewards.Count;
        state["dailyRewardsTime"] = (int)call.Now.ToUnixTimeSeconds();
        state["dailyRewardsIndex"] = isLast ? 1 : day + 1;
        state["dailyRewardsId"] = calendars[isLast ? (at + 1) % calendars.Count : at].Id;
        var player = new Player(state, storage);
        RewardGiver.Answer(call, player, storage, rewards => rewards.Give(reward));

        // Remember the league whose amounts the calendar shows from now on, because the next reward must match them. If
        // the player's league gets lower during a week, the calendar keeps its promises until the last day. The next
        // week begins with the league that the player has then.
        var league = isLast ? null : storage.FindPromisedLeague(player, state.GetInt("dailyRewardsLeagueId", -1));
        state["dailyRewardsLeagueId"] = league?.Id ?? -1;
    }

    private void VisitCommunity(Call call)
    {
        var key = $"{call.Request.GetInt("communityId")}";
        var rewards = new Player(call.State, storage).Map("communityRewards");
        if (storage.Communities.ContainsKey(call.Request.GetInt("communityId")) && !rewards.ContainsKey(key))
        {
            rewards[key] = Ready;
        }
    }

    private void CollectForCommunity(Call call)
    {
        var player = new Player(call.State, storage);
        var id = call.Request.GetInt("communityId");
        if (player.Map("communityRewards").GetInt($"{id}") != Ready)
        {
            throw new Refusal("NO_REWARD");
        }

        player.Map("communityRewards")[$"{id}"] = Taken;
        RewardGiver.Answer(call, player, storage, rewards => rewards.Give(storage.Communities[id].BonusId));
    }
}
