using Kesh.Client.User.Quests;
using Kesh.Client.User.Rewards;

namespace Kesh.Client.Meta.Features.Quests;

/// <param name="ChallengeTaskData">The task whose reward the player wants to take.</param>
/// <param name="Action">Called with the rewards. Must give them to the player and show them.</param>
public readonly record struct ChallengeFinishTaskInfo(ChallengeTaskData ChallengeTaskData, Action<List<BonusInfo>>? Action);
