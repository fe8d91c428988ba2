using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Rooms;

namespace Kesh.Client.User.Quests;

/// <summary>The player's progress in a quest.</summary>
public sealed class QuestInfo : IQuestInfo, INetworkSerializable
{
    // Values of QuestStatus as numbers, because tasks of events and challenges store their status as a number.
    public const int Available = (int)QuestStatus.Available;
    public const int Complete = (int)QuestStatus.Complete;
    public const int Finished = (int)QuestStatus.Finished;

    public QuestInfo(Quest? qStatic) => (QuestStatic, QuestId) = (qStatic, qStatic?.Id ?? 0);

    public QuestInfo(int questId, Storage storage) => (QuestId, QuestStatic) = (questId, storage.Quests.GetValueOrDefault(questId));

    public enum QuestStatus
    {
        Available = 1,

        /// <summary>The goal is reached, but the reward hasn't been given.</summary>
        Complete = 2,

        /// <summary>The reward has been given.</summary>
        Finished = 3,
    }

    public enum QuestTypeE { Any, Daily, Season }

    public int QuestId { get; }

    public int Id => QuestId;

    public int Goal { get; set; }

    public int Value { get; set; }

    public int PrevValue { get; set; }

    /// <summary>Whether the player has seen the quest. This is stored on the device.</summary>
    public bool IsMarkedAsViewed { get; set; }

    /// <summary>Whether a window has shown the quest, even if this isn't stored yet.</summary>
    public bool IsViewed { get; set; }

    public QuestStatus Status { get; set; }

    /// <summary>
    /// 1 if the player got this quest by swapping another one; otherwise 0. Such a quest can't be swapped again.
    /// </summary>
    public int Rerolled { get; set; }

    public Quest? QuestStatic { get; }

    public float Progress => IQuestInfo.GetProgress(Value, Goal);

    private int Rest => (int)(101f - (100f * Value / Math.Max(1, Goal)));

    /// <summary>Sort key for lists of quests. The quest with the lowest key comes first.</summary>
    public int VisualPriority()
    {
        var slot = (QuestStatic?.SlotId ?? 0) * 1000;
        return Status switch
        {
            QuestStatus.Available => slot + Rest,
            QuestStatus.Complete => 0,
            QuestStatus.Finished => int.MaxValue,
            _ => slot,
        };
    }

    public int VisualPriorityProgress() => (QuestStatic is { IsPremium: true } ? 0 : 100) + Status switch
    {
        QuestStatus.Finished => 202,
        QuestStatus.Available => 100 + Rest,
        _ => 100,
    };

    public void Copy(QuestInfo other) =>
        (Goal, Status, Value, Rerolled) = (other.Goal, other.Status, other.Value, other.Rerolled);

    public void Serialize(NetworkWriter writer)
    {
        writer.WritePackedUInt32((uint)Goal);
        writer.WritePackedUInt32((uint)Status);
        writer.WritePackedUInt32((uint)Value);
        writer.WritePackedUInt32((uint)Rerolled);
    }

    public void Deserialize(NetworkReader reader)
    {
        Goal = (int)reader.ReadPackedUInt32();
        Status = (QuestStatus)reader.ReadPackedUInt32();
        Value = (int)reader.ReadPackedUInt32();
        Rerolled = (int)reader.ReadPackedUInt32();
    }
}
