using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Server.Accounts;
using static Kesh.Content.Economy.TargetQuests;

namespace Kesh.Server.Quests;

/// <summary>What a player has reached so far, such as their league or the levels of their cards.</summary>
internal sealed class Standing(Player player, Storage storage) : IDeed
{
    /// <summary>Whether the player already has the quest. If not, the current day doesn't count for it.</summary>
    public bool IsHandedOut { get; init; }

    public int Advance(TargetQuests target, int value) => (target.TargetTypesType, target.Data) switch
    {
        (TargetTypesE.LEAGUE, _) => storage.FindMyLeague(player)?.Ord ?? 0,
        (TargetTypesE.CASTLELEVEL, _) => player.CastleLevel,
        (TargetTypesE.SKILL, StructSkill { ObjectId: { } skill }) => player.GetSkill(skill.Code),

        // The day on which the quest is handed out counts as the first.
        (TargetTypesE.LOGIN or TargetTypesE.LOGINCHAIN, _) when IsHandedOut => Math.Max(1, value),

        // A player in a later phase has completed this one, even if they skipped some of its steps.
        (TargetTypesE.TUTORIAL, StructTutorial asked) when player.TutorialPhaseIndex > asked.PhaseIndex => 1,
        (TargetTypesE.CARDLEVEL, StructCardLevel asked) => player.CardIds
            .Where(id => Targets.Fits(asked.CardId, asked.Rarity, storage.Cards.GetValueOrDefault(id)))
            .Select(id => player.GetCardLevel(id) + 1)
            .DefaultIfEmpty()
            .Max(),
        _ => value,
    };
}
