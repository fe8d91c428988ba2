namespace Kesh.Client.User.Rewards;

/// <summary>
/// Keeps the rewards of the latest battle or adventure run until the home screen shows how they fly to the counters.
/// </summary>
public sealed class FightRewardStorage
{
    private readonly List<FightRewardInfo> _rewards = [];

    public IReadOnlyList<FightRewardInfo> Get() => _rewards;

    /// <summary>Adds the rewards whose amount is at least 1.</summary>
    public void Add(IEnumerable<RewardInfo> rewards)
    {
        foreach (var reward in rewards)
        {
            if (reward.Count >= 1)
            {
                Add(
                    reward.Type == RewardType.Rating ? CurrencyType.Rating : reward.MoneyInfo.Type.ConvertToCurrencyType(),
                    reward.Count);
            }
        }
    }

    public void Add(CurrencyType type, int count) => _rewards.Add(new FightRewardInfo(type, count));

    public void Clear() => _rewards.Clear();
}
