using Kesh.Client.User.Quests;
using Kesh.Client.User.Rewards;

namespace Kesh.Client.Meta.Features.Quests;

/// <param name="ChallengeTaskData">The task whose reward the player takes.</param>
/// <param name="Action">Gets the reward, adds it to the player and shows it.</param>
public readonly record struct ChallengeFinishTaskInfo(ChallengeTaskData ChallengeTaskData, Action<List<BonusInfo>>? Action);
