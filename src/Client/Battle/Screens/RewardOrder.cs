using Kesh.Client.User.Rewards;
using Kesh.Content.Economy;

namespace Kesh.Client.Battle.Screens;

/// <summary>How the rewards of a fight stand side by side: rating first, then money by its rank.</summary>
public static class RewardOrder
{
    /// <param name="rewards">What to sort.</param>
    /// <param name="ranks">The last one comes first; money that isn't here comes at the end.</param>
    public static List<RewardInfo> Sort(IEnumerable<RewardInfo> rewards, params MoneyId[] ranks) =>
        [.. rewards.OrderBy(reward => reward.Type).ThenByDescending(reward =>
            reward.Type == RewardType.Rating ? 0 : Array.IndexOf(ranks, reward.MoneyInfo.Type))];

    /// <summary>One entry for each kind.</summary>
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
