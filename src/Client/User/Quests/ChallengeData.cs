using Kesh.Content.Economy;

namespace Kesh.Client.User.Quests;

/// <summary>The player's progress in a challenge.</summary>
public sealed class ChallengeData(int id, Challenge proto)
{
    public int Id { get; } = id;

    public Challenge Proto { get; } = proto;

    /// <summary>Whether the server has started the challenge for the player.</summary>
    public bool HasBegun { get; set; }

    public required ChallengeCollectionData ChallengeCollectionData { get; init; }

    public ChallengeStageData? CurrentStage { get; private set; }

    public List<int> ClaimedRewards { get; } = [];

    public List<ChallengeStageData> StageCollection { get; } = [];

    /// <summary>
    /// Makes the first incomplete stage the current one. If all stages are complete, the current stage doesn't change.
    /// </summary>
    public void UpdateCurrentStage() => CurrentStage = StageCollection.Find(static stage => !stage.IsCompleted) ?? CurrentStage;

    public bool IsCompleted() => StageCollection.TrueForAll(static stage => stage.IsCompleted);

    /// <summary>
    /// Whether a stage up to the current one has completed tasks whose rewards the player hasn't taken.
    /// </summary>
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
