using Kesh.Client.User.Commands;
using Kesh.Client.User.Quests;
using Kesh.Content.Adventure;
using Kesh.Core.Events;
using Kesh.Core.Time;

namespace Kesh.Client.User.Adventure;

/// <summary>
/// An event that the player takes part in. It has a series of stages with tasks, and rewards for points.
/// </summary>
public sealed class AdventureData(int id, Adventures proto, ServerTime time)
{
    private static readonly TimeSpan CloseDelay = TimeSpan.FromSeconds(1);

    private bool _mustClose;

    public int Id { get; } = id;

    public DateTime StartTime { get; set; }

    public DateTime FinishTime { get; set; }

    public Adventures Proto { get; } = proto;

    /// <summary>
    /// Whether the server has ended the event. This can happen before <see cref="FinishTime"/>, because an event that
    /// is over stays over if authors make it longer.
    /// </summary>
    public bool IsClosed { get; set; }

    /// <summary>The stage that is running now; null before and after the event.</summary>
    public AdventureStageData? CurrentStage { get; private set; }

    /// <summary>
    /// The rewards that the player has already taken. Each is given as the number of points that it needs.
    /// </summary>
    public List<int> ClaimedRewards { get; } = [];

    public List<AdventureStageData> StageCollection { get; } = [];

    /// <summary>Finds the current stage and reports that the event has changed.</summary>
    public void UpdateState()
    {
        var now = time.UtcNow;
        CurrentStage = IsClosed ? null : StageCollection.Find(stage => stage.StartTime <= now && now < stage.FinishTime);
        _mustClose |= CurrentStage != null;
        Streams.Raise(SyncEvent.AdventureUpdated);
    }

    /// <summary>
    /// Called once a frame. Switches to the next stage when it is time, and asks the server to close the event one
    /// second after its end.
    /// </summary>
    public void Tick()
    {
        if (CurrentStage == null && !_mustClose)
        {
            return;
        }

        var now = time.UtcNow;
        if (CurrentStage != null && now >= CurrentStage.FinishTime)
        {
            UpdateState();
        }

        if (_mustClose && now - FinishTime >= CloseDelay)
        {
            _mustClose = false;
            CheckEventIfClosed();
        }
    }

    public void CheckEventIfClosed() => new AdventureCloseCommand().Send();

    /// <summary>
    /// Whether there are rewards that the player can take: for their points, or for completed tasks up to the current
    /// stage.
    /// </summary>
    public bool HasUnclaimedRewards(int points)
    {
        if (CurrentStage == null)
        {
            return false;
        }

        foreach (var reward in Proto.Progress)
        {
            if (reward.Points > points)
            {
                break;
            }

            if (!ClaimedRewards.Contains(reward.Points))
            {
                return true;
            }
        }

        foreach (var stage in StageCollection)
        {
            if (stage.GetNumCompletedGoals() > 0)
            {
                return true;
            }

            if (stage == CurrentStage)
            {
                break;
            }
        }

        return false;
    }

    /// <summary>
    /// While the event is running, adds the tasks that have progressed since their
    /// <see cref="AdventureGoalData.PrevValue"/> to the given list.
    /// </summary>
    public List<IQuestInfo> GetProgressedAdventureGoalData(List<IQuestInfo> result)
    {
        if (CurrentStage != null)
        {
            result.AddRange(StageCollection.SelectMany(static stage => stage.GoalCollection)
                .Where(static goal => goal.PrevValue < goal.Value && goal.Value <= goal.Goal));
        }

        return result;
    }

    /// <summary>Called when a battle begins, so that the battle's result shows only the progress since then.</summary>
    public void ResetProgressedAdventureGoalData()
    {
        if (CurrentStage != null)
        {
            StageCollection.ForEach(static stage => stage.GoalCollection.ForEach(static goal => goal.PrevValue = goal.Value));
        }
    }
}
