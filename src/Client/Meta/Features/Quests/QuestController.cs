using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Platform.Ads;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Quests;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;
using static Kesh.Client.User.Quests.QuestInfo;

namespace Kesh.Client.Meta.Features.Quests;

/// <summary>
/// Updates and replaces quests, and takes their rewards. Windows send requests with events and refresh when
/// <see cref="SyncEvent.QuestsUpdated"/> is raised.
/// </summary>
public sealed class QuestController(Storage storage, UserInfo userInfo, ServerTime serverTime) : IInitializable, ITickable, IDisposable
{
    public const string RerollPlacement = "questReroll";

    private readonly CompositeDisposable _disposable = [];

    /// <summary>
    /// Id of the quest for which the player was last offered a video. It is 0 at first, and again after a video that
    /// they watched to its end.
    /// </summary>
    private int _questIdForVideo;

    private string _questIdForVideoSource = "";

    /// <summary>The time at which new quests arrive; null while the server is being asked for them.</summary>
    private DateTime? _updateTime;

    /// <summary>Ids of quests whose rewards are being requested. A second click must not request them again.</summary>
    private readonly HashSet<int> _asked = [];

    /// <summary>
    /// Number of rewards that are still being requested or shown. Until this is 0, this class doesn't raise
    /// <see cref="SyncEvent.QuestsUpdated"/>.
    /// </summary>
    private int _numTakenQuestsProgress;

    public void Initialize()
    {
        Streams.AddRange(
            _disposable,
            Streams.Subscribe(SyncEvent.QuestsUpdated, UpdateResetTime),
            Streams.Subscribe<Amf>(SyncEvent.QuestIsUpdated, OnQuestUpdated),
            Streams.Subscribe<(int Id, Action? Taken)>(UiEvent.TakeQuest, quest => TakeQuest(quest.Id, quest.Taken)),
            Streams.Subscribe<int>(UiEvent.RerollQuest, RerollQuest),
            Streams.Subscribe<QuestRerollContext>(UiEvent.ShowAdForQuestReroll, ShowAdForReroll),
            Streams.Subscribe(UiEvent.QuestsUpdateComplete, OnQuestUpdateComplete));
        UpdateResetTime();
    }

    public void Tick()
    {
        if (serverTime.UtcNow >= _updateTime)
        {
            _updateTime = null;
            new CheckQuestsCommand { OnSuccess = _ => UpdateResetTime() }.Send();
        }
    }

    public void Dispose() => _disposable.Dispose();

    private void UpdateResetTime()
    {
        var (daily, season) = (userInfo.GetQuestsUpdateTime(QuestTypeE.Daily), userInfo.GetQuestsUpdateTime(QuestTypeE.Season));
        _updateTime = daily <= season ? daily : season;
    }

    /// <summary>
    /// Called when the server reports a change of one quest: its new values, its removal, or a new quest that replaces
    /// another one.
    /// </summary>
    private void OnQuestUpdated(Amf data)
    {
        var id = data.GetInt("questId");
        var told = data.ContainsKey("quest") && data["quest"].Content.Count > 0 ? data["quest"] : null;
        if (userInfo.Quests.TryGetValue(id, out var quest))
        {
            if (told == null)
            {
                userInfo.RemoveQuest(id, allowSave: true);
            }
            else
            {
                var before = quest.Value;
                Read(quest, told);
                quest.PrevValue = Math.Min(before, quest.Value);
            }
        }
        else if (told != null)
        {
            userInfo.RemoveQuestFromViewed(id, allowSave: true);
            quest = new QuestInfo(id, storage) { Rerolled = 1 };
            Read(quest, told);
            quest.PrevValue = quest.Value;
            userInfo.Quests[id] = quest;
        }

        DispatchUpdate();

        static void Read(QuestInfo quest, Amf told) => (quest.Goal, quest.Status, quest.Value) =
            (told.GetInt("goal"), (QuestStatus)told.GetInt("status"), told.GetInt("value"));
    }

    private void DispatchUpdate()
    {
        if (_numTakenQuestsProgress <= 0)
        {
            Streams.Raise(SyncEvent.QuestsUpdated);
        }
    }

    private void TakeQuest(int questId, Action? taken)
    {
        if (userInfo.Quests.GetValueOrDefault(questId) is { Status: not QuestStatus.Complete } || !_asked.Add(questId))
        {
            return;
        }

        _numTakenQuestsProgress++;
        new QuestCompleteCommand(questId)
        {
            OnSuccess = _ =>
            {
                _asked.Remove(questId);
                if (userInfo.Quests.GetValueOrDefault(questId) is { } quest)
                {
                    quest.Status = QuestStatus.Finished;
                }

                taken?.Invoke();
            },
            OnError = error =>
            {
                _asked.Remove(questId);

                // After a success, a window shows the reward and then raises the event that completes the update. After
                // an error there is no reward to show, so complete the update here.
                Log.Error(error);
                OnQuestUpdateComplete();
            },
        }.Send();
    }

    private void OnQuestUpdateComplete()
    {
        _numTakenQuestsProgress--;
        DispatchUpdate();
    }

    private void RerollQuest(int questId)
    {
        _questIdForVideo = questId;
        if (questId != 0)
        {
            ScreenType.PopupReplaceQuest.Open(new ReplaceQuestContext(questId));
        }
    }

    private void ShowAdForReroll(QuestRerollContext wish)
    {
        (_questIdForVideo, _questIdForVideoSource) = (wish.QuestId, wish.Placement);
        AdUtils.PlayVideo(wish.Placement, OnVideoWatched);
    }

    private void OnVideoWatched(VideoAdResult result)
    {
        PopupAlertWindow.ShowVideoErrorNotificationIfNeeded(result, storage);
        var questId = _questIdForVideo;
        if (questId == 0)
        {
            return;
        }

        var viewed = new VideoViewedCommand(
            _questIdForVideoSource, (int)result, new Dictionary<string, object> { ["questId"] = questId });
        if (result == VideoAdResult.Rewarded)
        {
            viewed.OnSuccess = _ =>
            {
                userInfo.RemoveQuestFromViewed(questId, allowSave: true);
                Streams.Raise(UiEvent.QuestsNotificationUpdated);
            };
        }

        viewed.Send();
        if (result != VideoAdResult.Rewarded)
        {
            return;
        }

        if (_questIdForVideoSource == RerollPlacement)
        {
            userInfo.RemoveQuest(questId, allowSave: true);
            DispatchUpdate();
        }

        _questIdForVideo = 0;
    }
}
