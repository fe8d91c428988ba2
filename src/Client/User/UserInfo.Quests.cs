using Kesh.Client.User.Quests;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Text;
using Kesh.Core.Time;
using Kesh.Runtime;
using static Kesh.Client.User.Quests.QuestInfo;

namespace Kesh.Client.User;

/// <content>Quests, and which of them the player has seen.</content>
public sealed partial class UserInfo
{
    /// <param name="quests">All quests that the player has, by id.</param>
    public void UpdateQuests(Amf quests)
    {
        var stale = Quests.Keys.ToHashSet();
        foreach (var (key, data) in quests.Content)
        {
            var id = key.ToInt();
            if (!Storage.Quests.ContainsKey(id))
            {
                Log.Warning($"Storage does not contain quest id {id}");
                continue;
            }

            stale.Remove(id);
            if (!Quests.TryGetValue(id, out var quest))
            {
                Quests[id] = quest = new QuestInfo(id, Storage) { Value = data.GetInt("value") };
            }

            quest.Goal = data.GetInt("goal");
            quest.Rerolled = data.GetInt("rerolled");
            quest.Status = (QuestStatus)data.GetInt("status");
            quest.IsMarkedAsViewed = IsQuestViewed(id);
            quest.IsViewed = quest.IsMarkedAsViewed;
            quest.PrevValue = quest.Value;
            quest.Value = data.GetInt("value");
        }

        foreach (var id in stale)
        {
            RemoveQuest(id, allowSave: true);
        }

        Streams.Raise(SyncEvent.QuestsUpdated);
    }

    /// <param name="times">
    /// Times of the last reset in Unix seconds, by type of quests. Daily quests that were reset are marked as new.
    /// </param>
    public void UpdateQuestResetTime(Amf times)
    {
        var isChanged = false;
        foreach (var (key, value) in times.Content)
        {
            var (typeId, reset) = (key.ToInt(), value.IntValue());
            if (PrefsData.TryGet(PrefsData.QuestResetType, PrefsData.QuestResetTimeByType, typeId, out var known) && known >= reset)
            {
                continue;
            }

            PrefsData.Set(PrefsData.QuestResetType, PrefsData.QuestResetTimeByType, typeId, reset);
            isChanged = true;
            if (Storage.QuestTypes.TryGetValue(typeId, out var type) && type.IsDaily)
            {
                foreach (var (id, quest) in Quests)
                {
                    if (quest.QuestStatic?.Type?.Id == typeId)
                    {
                        RemoveQuestFromViewed(id, allowSave: false);
                    }
                }
            }
        }

        if (isChanged)
        {
            Streams.Raise(UiEvent.SaveUserPrefs);
            Streams.Raise(UiEvent.QuestsNotificationUpdated);
        }
    }

    /// <summary>Returns the time at which new quests of this type will be available.</summary>
    public DateTime GetQuestsUpdateTime(QuestTypeE type)
    {
        const int DaysOfWeek = 7;
        var (now, settings) = (time.UtcNow, Storage.QuestSettings);
        if (now < settings.ResetAfterTime)
        {
            return settings.ResetAfterTime;
        }

        var typeId = QuestTypeToId[type];
        var isKnown = PrefsData.TryGet(PrefsData.QuestResetType, PrefsData.QuestResetTimeByType, typeId, out var last);
        var day = (isKnown ? DateTimeUtils.CreateFromUnixTime(last) : now).Date.AddDays(1);

        // Try only one week, so that a type of quests without a reset day can't cause an endless loop.
        for (var i = 1; i < DaysOfWeek && !Storage.QuestTypes[typeId].IsResetDay(day.DayOfWeek); i++)
        {
            day = day.AddDays(1);
        }

        var next = day + settings.ResetMinutes;
        while (now > next)
        {
            next = next.AddDays(1);
        }

        return next;
    }

    /// <summary>The quests of this type, in the order in which they are shown.</summary>
    public List<QuestInfo> GetQuests(QuestTypeE type) =>
        [.. Quests.Values.Where(quest => IsOfType(quest, type)).OrderBy(quest => quest.VisualPriority()).ThenBy(quest => quest.QuestId)];

    /// <summary>Number of available quests that the player hasn't seen yet.</summary>
    public int NewQuestsNumber(QuestTypeE type) =>
        Count(type, static quest => quest is { Status: QuestStatus.Available, IsMarkedAsViewed: false });

    /// <summary>Number of quests whose reward the player can take.</summary>
    public int CompleteQuestsNumber(QuestTypeE type) => Count(type, quest => quest.Status == QuestStatus.Complete && IsForPlayer(quest));

    public int QuestsNumber(QuestTypeE type) => Count(type, quest => quest.Status != QuestStatus.Finished && IsForPlayer(quest));

    public bool HasAdQuestAvailable(QuestTypeE type) =>
        Count(type, static quest => quest.Status == QuestStatus.Available && quest.QuestStatic is { Target.DataIsADVIDEO: true }) > 0;

    /// <summary>
    /// Extends the given list by the quests whose value is higher than their <see cref="QuestInfo.PrevValue"/>.
    /// </summary>
    public List<IQuestInfo> GetQuestsProgress(List<IQuestInfo> result)
    {
        result.AddRange(Quests.Values.Where(static quest => quest.PrevValue < quest.Value && quest.Goal >= quest.Value));
        return result;
    }

    /// <summary>
    /// Remembers the progress of quests and tasks, so that the battle's result can show what the battle has changed.
    /// </summary>
    public void OnBattleStarted()
    {
        ResetQuestsProgress();
        ChallengeCollectionData.ResetProgressedTaskData();
        if (AdventureCollection is [var adventure, ..])
        {
            adventure.ResetProgressedAdventureGoalData();
        }
    }

    public void ResetQuestsProgress()
    {
        foreach (var (_, quest) in Quests)
        {
            quest.PrevValue = quest.Value;
        }
    }

    public void RemoveQuest(int questId, bool allowSave)
    {
        Quests.Remove(questId);
        RemoveQuestFromViewed(questId, allowSave);
    }

    public void MarkQuestAsViewed(int questId, bool allowSave)
    {
        if (!IsQuestViewed(questId))
        {
            PrefsData.ViewedQuestsIds.Add(questId);
            SaveIf(allowSave);
        }
    }

    public void RemoveQuestFromViewed(int questId, bool allowSave)
    {
        if (PrefsData.ViewedQuestsIds.RemoveAll(id => id == questId) > 0)
        {
            SaveIf(allowSave);
        }
    }

    public bool IsQuestViewed(int questId) => PrefsData.ViewedQuestsIds.Contains(questId);

    /// <summary>Saves which quests a window has shown, so that they no longer count as new.</summary>
    public void RemarkQuestsAsViewed()
    {
        var isChanged = false;
        foreach (var (id, quest) in Quests)
        {
            if (quest is { IsViewed: true, IsMarkedAsViewed: false })
            {
                quest.IsMarkedAsViewed = isChanged = true;
                MarkQuestAsViewed(id, allowSave: false);
            }
        }

        SaveIf(isChanged);
    }

    private static void SaveIf(bool condition)
    {
        if (condition)
        {
            Streams.Raise(UiEvent.SaveUserPrefs);
        }
    }

    private static bool IsOfType(QuestInfo quest, QuestTypeE type) => type switch
    {
        QuestTypeE.Any => true,
        QuestTypeE.Daily => quest.QuestStatic?.Type is { IsDaily: true },
        QuestTypeE.Season => quest.QuestStatic?.Type is { IsDaily: false },
        _ => false,
    };

    private bool IsForPlayer(QuestInfo quest) => quest.QuestStatic is not { IsPremium: true } || HasPremium.Value != 0;

    private int Count(QuestTypeE type, Func<QuestInfo, bool> condition) =>
        Quests.Values.Count(quest => IsOfType(quest, type) && condition(quest));
}
