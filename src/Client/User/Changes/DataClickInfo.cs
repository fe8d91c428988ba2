using Kesh.Client.User.BattlePass;

namespace Kesh.Client.User.Changes;

/// <summary>Reports that the player has taken a reward of the battle pass.</summary>
public readonly record struct DataClickInfo(BpRewardData Data);
