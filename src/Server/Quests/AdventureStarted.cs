using Kesh.Content.Economy;
using static Kesh.Content.Economy.TargetQuests;

namespace Kesh.Server.Quests;

/// <summary>The player has started an adventure run.</summary>
/// <param name="MapId">The map with which they opened it; 0 if they used none.</param>
internal sealed record AdventureStarted(int MapId) : IDeed
{
    public int Advance(TargetQuests target, int value) => (target.TargetTypesType, target.Data) switch
    {
        (TargetTypesE.ADVENTURESTART, _) => value + 1,
        (TargetTypesE.USETREASUREMAP, StructTreasureMap map) when MapId != 0 && (map.ObjectId == null || map.ObjectId.Id == MapId) => value + 1,
        _ => value,
    };
}
