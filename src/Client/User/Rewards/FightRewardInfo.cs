/*
 * Carries one battle reward, as FightRewardStorage queues it for the counters.
 */
namespace Kesh.Client.User.Rewards;

/// <summary>
/// Type can be Unknown, since FightRewardStorage filters only by amount.
/// </summary>
public readonly record struct FightRewardInfo(CurrencyType Type, int Count);
