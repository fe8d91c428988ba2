using Kesh.Client.Meta.Rewards;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Quests;
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Features.Quests;

/// <summary>
/// Takes the rewards of a challenge's tasks. When all tasks of a stage are finished, it also takes the stage's own
/// reward and shows it after the reward of the last task.
/// </summary>
public sealed class ChallengeController(Storage storage, UserInfo userInfo, RewardShower rewards) : IInitializable, IDisposable
{
    private readonly CompositeDisposable _disposable = [];

    /// <summary>Tasks whose rewards are being requested. A second click must not request them again.</summary>
    private readonly HashSet<ChallengeTaskData> _asked = [];

    /// <summary>A stage's reward that the player already has, but hasn't seen yet; null if there is none.</summary>
    private List<BonusInfo>? _bonusList;

    /// <summary>The stage whose reward was requested.</summary>
    private ChallengeStageData? _collected;

    /// <summary>
    /// Whether the reward of the stage's last task has been shown. The stage's own reward can then be shown as soon as
    /// it arrives.
    /// </summary>
    private bool _isTaskShown;

    private ChallengeCollectionData Challenges => userInfo.ChallengeCollectionData;

    public void Initialize() => Streams.AddRange(
        _disposable,
        Streams.Subscribe<ChallengeFinishTaskInfo>(UiEvent.ChallengeFinishTask, ChallengeFinishTask),
        Streams.Subscribe<ChallengeStageData>(SyncEvent.ChallengeUpdateComplete, OnChallengeUpdateComplete));

    /// <summary>
    /// Lets the quests window update the challenge again. Otherwise, updates could stay blocked if the game reloads
    /// while a stage's reward is being requested.
    /// </summary>
    public void Dispose()
    {
        _disposable.Dispose();
        Challenges.IgnoreUpdate = false;
    }

    private void ChallengeFinishTask(ChallengeFinishTaskInfo info)
    {
        var (task, stage) = (info.ChallengeTaskData, info.ChallengeTaskData.Stage);
        if (!task.IsCompleted || !_asked.Add(task))
        {
            return;
        }

        new ChallengeFinishTaskCommand(stage.ChallengeData.Id, stage.Id, task.Id)
        {
            OnSuccess = reply =>
            {
                _asked.Remove(task);
                var data = reply["data"];
                info.Action?.Invoke(BonusLogInfo.TryGetBonusLogAsStorageBonuses("bonusLog", data, storage));
                Merge(data);
                if (stage.IsAllTasksFinished())
                {
                    ChallengeStageCollectReward(stage);
                }
            },
            OnError = error =>
            {
                Log.Error(error);
                _asked.Remove(task);
            },
        }.Send();
    }

    private void ChallengeStageCollectReward(ChallengeStageData stage)
    {
        (_collected, _isTaskShown) = (stage, false);
        Challenges.IgnoreUpdate = true;
        new ChallengeCollectRewardCommand(stage.ChallengeData.Id, stage.Id)
        {
            OnSuccess = reply =>
            {
                var data = reply["data"];
                Merge(data);
                _bonusList = BonusLogInfo.TryGetBonusLogAsStorageBonuses("bonusLog", data, storage);
                Challenges.IgnoreUpdate = false;

                // Add the reward now and not after its animation. Otherwise, a snapshot from the server could add it
                // first, and it would be counted twice.
                Streams.Raise(UiEvent.ClientHandlerAddUserBonusList, _bonusList);
                if (_isTaskShown)
                {
                    ShowStageReward(stage);
                }
            },
            OnError = error =>
            {
                Log.Error(error);
                _collected = null;
                Challenges.IgnoreUpdate = false;
                Streams.Raise(SyncEvent.ChallengeUpdated);
            },
        }.Send();
    }

    private void OnChallengeUpdateComplete(ChallengeStageData stage)
    {
        if (_bonusList != null)
        {
            ShowStageReward(stage);
            return;
        }

        _isTaskShown = _collected == stage;
        Streams.Raise(SyncEvent.ChallengeUpdated);
    }

    private void ShowStageReward(ChallengeStageData stage)
    {
        var context = new RewardContext(_bonusList!, storage)
        {
            LootboxId = stage.Proto.Reward?.Data is Bonus.BonusLootbox { LootboxId: { } chest } ? chest.Id : 0,
            OnClose = static () => Streams.Raise(SyncEvent.ChallengeUpdated),
        };
        (_bonusList, _collected) = (null, null);
        if (context.Bonuses.Count == 0)
        {
            context.OnClose();
            return;
        }

        rewards.Show(context);
    }

    private void Merge(Amf data)
    {
        if (data.ContainsKey("challenges"))
        {
            Challenges.UpdateChallengeCollection(data["challenges"], doDispatch: false);
        }
    }
}
