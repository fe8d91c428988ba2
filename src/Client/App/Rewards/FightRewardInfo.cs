/*
 * Pairs a currency with an amount; two rewards are equal if both match.
 */
namespace Kesh.Client.App.Rewards;

public readonly record struct FightRewardInfo(CurrencyType Type, int Count);
