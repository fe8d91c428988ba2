using Kesh.Client.User.BattlePass;

namespace Kesh.Client.User.Changes;

/// <summary>The player's wish to take a reward of the season's pass.</summary>
public readonly record struct DataClickInfo(BpRewardData Data);
