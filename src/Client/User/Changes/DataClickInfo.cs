using Kesh.Client.User.BattlePass;

namespace Kesh.Client.User.Changes;

/// <summary>A request to take a reward of the battle pass.</summary>
public readonly record struct DataClickInfo(BpRewardData Data);
