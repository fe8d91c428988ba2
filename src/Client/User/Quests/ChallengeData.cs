using Kesh.Content.Economy;

namespace Kesh.Client.User.Quests;

/// <summary>How far the player is with a challenge.</summary>
public sealed class ChallengeData(int id, Challenge proto)
{
    public int Id { get; } = id;

    public Challenge Proto { get; } = proto;

    /// <summary>The server has told of it.</summary>
    public bool HasBegun { get; set; }

    public required ChallengeCollectionData ChallengeCollectionData { get; init; }

    public ChallengeStageData? CurrentStage { get; private set; }

    public List<int> ClaimedRewards { get; } = [];

    public List<ChallengeStageData> StageCollection { get; } = [];

    /// <summary>When all are done, the last one stays.</summary>
    public void UpdateCurrentStage() => CurrentStage = StageCollection.Find(static stage => !stage.IsCompleted) ?? CurrentStage;

    public bool IsCompleted() => StageCollection.TrueForAll(static stage => stage.IsCompleted);

    /// <summary>Up to the current stage.</summary>
    public bool HasUnclaimedRewards()
    {
        if (CurrentStage != null)
        {
            foreach (var stage in StageCollection)
            {
                if (stage.GetCompletedTasksNum() > 0)
                {
                    return true;
                }

                if (stage == CurrentStage)
                {
                    break;
                }
            }
        }

        return false;
    }
}
