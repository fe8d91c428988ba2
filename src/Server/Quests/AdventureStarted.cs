using Kesh.Content.Economy;
using static Kesh.Content.Economy.TargetQuests;

namespace Kesh.Server.Quests;

/// <summary>The player has started an adventure run.</summary>
/// <param name="MapId">Id of the treasure map that the run uses; 0 for a run without a map.</param>
internal sealed record AdventureStarted(int MapId) : IDeed
{
    public int Advance(TargetQuests target, int value) => (target.TargetTypesType, target.Data) switch
    {
        (TargetTypesE.ADVENTURESTART, _) => value + 1,
        (TargetTypesE.USETREASUREMAP, StructTreasureMap map) when MapId != 0 && (map.ObjectId == null || map.ObjectId.Id == MapId) => value + 1,
        _ => value,
    };
}
