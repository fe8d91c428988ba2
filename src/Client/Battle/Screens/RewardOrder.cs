using Kesh.Client.User.Rewards;
using Kesh.Content.Economy;

namespace Kesh.Client.Battle.Screens;

/// <summary>Sorts and merges the rewards of battles. The rating comes first, followed by money.</summary>
public static class RewardOrder
{
    /// <param name="ranks">
    /// Currencies in reverse order: the last one in this list is shown first. Currencies that aren't listed come at the
    /// end.
    /// </param>
    public static List<RewardInfo> Sort(IEnumerable<RewardInfo> rewards, params MoneyId[] ranks) =>
        [.. rewards.OrderBy(reward => reward.Type).ThenByDescending(reward =>
            reward.Type == RewardType.Rating ? 0 : Array.IndexOf(ranks, reward.MoneyInfo.Type))];

    /// <summary>Combines rewards of the same type and currency into one.</summary>
    public static List<RewardInfo> Merge(params ReadOnlySpan<IReadOnlyList<RewardInfo>> lists)
    {
        var all = new List<RewardInfo>();
        foreach (var list in lists)
        {
            foreach (var reward in list)
            {
                var known = all.FindIndex(other => other.Type == reward.Type && other.MoneyInfo.Type == reward.MoneyInfo.Type);
                if (known < 0)
                {
                    all.Add(reward);
                }
                else
                {
                    all[known] = all[known] with { Count = all[known].Count + reward.Count };
                }
            }
        }

        return all;
    }
}
