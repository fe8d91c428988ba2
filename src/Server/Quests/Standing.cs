using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Server.Accounts;
using static Kesh.Content.Economy.TargetQuests;

namespace Kesh.Server.Quests;

/// <summary>What a player has reached, however it came about.</summary>
internal sealed class Standing(Player player, Storage storage) : IDeed
{
    public int Advance(TargetQuests target, int value) => (target.TargetTypesType, target.Data) switch
    {
        (TargetTypesE.LEAGUE, _) => storage.FindMyLeague(player)?.Ord ?? 0,
        (TargetTypesE.CASTLELEVEL, _) => player.CastleLevel,
        (TargetTypesE.SKILL, StructSkill { ObjectId: { } skill }) => player.GetSkill(skill.Code),
        (TargetTypesE.CARDLEVEL, StructCardLevel asked) => player.CardIds
            .Where(id => Targets.Fits(asked.CardId, asked.Rarity, storage.Cards.GetValueOrDefault(id)))
            .Select(id => player.GetCardLevel(id) + 1)
            .DefaultIfEmpty()
            .Max(),
        _ => value,
    };
}
