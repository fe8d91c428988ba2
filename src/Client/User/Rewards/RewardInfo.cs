using Kesh.Content.Economy;

namespace Kesh.Client.User.Rewards;

public enum RewardType { Rating = 0, Money = 1 }

public readonly record struct MoneyInfo(MoneyId Type, int Count);

/// <summary>One entry of the window that shows the rewards after a battle.</summary>
public readonly record struct RewardInfo(RewardType Type, MoneyInfo MoneyInfo, int Count);
