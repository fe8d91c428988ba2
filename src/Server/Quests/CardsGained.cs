/*
 * Adds all copies gained at once, to collecting targets if the card fits, and to loot targets
 * whatever the card is, but only if the copies come from a chest.
 */
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using static Kesh.Content.Economy.TargetQuests;

namespace Kesh.Server.Quests;

/// <param name="IsLoot">Whether the copies come from a chest.</param>
internal sealed record CardsGained(Cards Card, int Count, bool IsLoot) : IDeed
{
    public int Advance(TargetQuests target, int value) => (target.TargetTypesType, target.Data) switch
    {
        (TargetTypesE.COLLECTCARDS, StructCardCollect asked) when Targets.Fits(null, asked.ObjectId, Card) => value + Count,
        (TargetTypesE.LOOTCARDS, _) when IsLoot => value + Count,
        _ => value,
    };
}
