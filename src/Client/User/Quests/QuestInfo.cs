using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Rooms;

namespace Kesh.Client.User.Quests;

/// <summary>How far the player is with a quest.</summary>
public sealed class QuestInfo : IQuestInfo, INetworkSerializable
{
    // The same numbers for what keeps its status as it travels: tasks of events and challenges.
    public const int Available = (int)QuestStatus.Available;
    public const int Complete = (int)QuestStatus.Complete;
    public const int Finished = (int)QuestStatus.Finished;

    public QuestInfo(Quest? qStatic) => (QuestStatic, QuestId) = (qStatic, qStatic?.Id ?? 0);

    public QuestInfo(int questId, Storage storage) => (QuestId, QuestStatic) = (questId, storage.Quests.GetValueOrDefault(questId));

    public enum QuestStatus
    {
        Available = 1,

        /// <summary>The reward waits.</summary>
        Complete = 2,

        /// <summary>The reward was taken.</summary>
        Finished = 3,
    }

    public enum QuestTypeE { Any, Daily, Season }

    public int QuestId { get; }

    public int Id => QuestId;

    public int Goal { get; set; }

    public int Value { get; set; }

    public int PrevValue { get; set; }

    /// <summary>The player has seen it; kept on the device.</summary>
    public bool IsMarkedAsViewed { get; set; }

    /// <summary>A screen has shown it since the server last told of it.</summary>
    public bool IsViewed { get; set; }

    public QuestStatus Status { get; set; }

    /// <summary>How often it was swapped for another.</summary>
    public int Rerolled { get; set; }

    public Quest? QuestStatic { get; }

    public float Progress => IQuestInfo.GetProgress(Value, Goal);

    private int Rest => (int)(101f - (100f * Value / Math.Max(1, Goal)));

    /// <summary>The place among the quests: the lowest comes first.</summary>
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
