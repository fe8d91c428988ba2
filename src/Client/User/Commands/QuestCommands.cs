/*
 * Builds the server requests for finishing quests and challenge tasks, collecting challenge
 * rewards and handling letters. Each class only hands a command name and its fields to its base
 * class. That base decides whether a waiting window blocks the game until the answer arrives.
 */
namespace Kesh.Client.User.Commands;

public sealed class QuestCompleteCommand(int questId)
    : GameCommandWithWaitingWindow("finishQuest", ("questId", questId));

public sealed class CheckQuestsCommand() : GameCommandBase("checkQuests");

/// <summary>Finishes a task of a challenge. Indexes start at 0; the server counts from 1.</summary>
public sealed class ChallengeFinishTaskCommand(int challengeId, int stageIndex, int taskIndex)
    : GameCommandWithWaitingWindow(
        "challengeFinishQuest",
        ("challengeId", challengeId), ("stageNum", stageIndex + 1), ("taskIndex", taskIndex + 1));

/// <summary>
/// The stage index starts at 0 but is sent plus one, so index 0 goes out as stageNum 1.
/// </summary>
public sealed class ChallengeCollectRewardCommand(int challengeId, int stageIndex)
    : GameCommandWithWaitingWindow(
        "challengeCollectReward", ("challengeId", challengeId), ("stageNum", stageIndex + 1));

public sealed class ReadLetterCommand(string key) : GameCommandBase("readLetter", ("key", key));

public sealed class GetRewardLetterCommand(string key) : GameCommandBase("getRewardLetter", ("key", key));

public sealed class DeleteLetterCommand(string key) : GameCommandBase("deleteLetter", ("key", key));
