using Kesh.Content.Economy;
using static Kesh.Content.Economy.TargetQuests;

namespace Kesh.Server.Quests;

/// <param name="AreAll">Whether the player has no open quest of this type left.</param>
internal sealed record QuestsCompleted(QuestTypes Type, int Count, bool AreAll) : IDeed
{
    public int Advance(TargetQuests target, int value) => (target.TargetTypesType, target.Data) switch
    {
        (TargetTypesE.QUESTCOMPLETE, StructQuestAll asked) when (asked.ObjectId ?? Type) == Type => value + Count,
        (TargetTypesE.QUESTALLCOMPLETE, StructQuestAll asked) when AreAll && (asked.ObjectId ?? Type) == Type => value + 1,
        _ => value,
    };
}
