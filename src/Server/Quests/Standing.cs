using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Server.Accounts;
using static Kesh.Content.Economy.TargetQuests;

namespace Kesh.Server.Quests;

/// <summary>What a player has reached, however it came about.</summary>
internal sealed class Standing(Player player, Storage storage) : IDeed
{
    /// <summary>Otherwise it is only about to be: then this day doesn't count yet.</summary>
    public bool IsHandedOut { get; init; }

    public int Advance(TargetQuests target, int value) => (target.TargetTypesType, target.Data) switch
    {
        (TargetTypesE.LEAGUE, _) => storage.FindMyLeague(player)?.Ord ?? 0,
        (TargetTypesE.CASTLELEVEL, _) => player.CastleLevel,
        (TargetTypesE.SKILL, StructSkill { ObjectId: { } skill }) => player.GetSkill(skill.Code),

        // The day on which it is handed out is the first.
        (TargetTypesE.LOGIN or TargetTypesE.LOGINCHAIN, _) when IsHandedOut => Math.Max(1, value),

        // Who was quick never saw some of the phase's steps.
        (TargetTypesE.TUTORIAL, StructTutorial asked) when player.TutorialPhaseIndex > asked.PhaseIndex => 1,
        (TargetTypesE.CARDLEVEL, StructCardLevel asked) => player.CardIds
            .Where(id => Targets.Fits(asked.CardId, asked.Rarity, storage.Cards.GetValueOrDefault(id)))
            .Select(id => player.GetCardLevel(id) + 1)
            .DefaultIfEmpty()
            .Max(),
        _ => value,
    };
}
