using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Server.Accounts;
using static Kesh.Content.Economy.TargetQuests;

namespace Kesh.Server.Quests;

/// <summary>Finds out what a quest's target requires, and whether a player has the cards for it.</summary>
internal static class Targets
{
    /// <summary>
    /// Whether the player has the cards that the target requires: a certain card, a number of cards of one rarity, or
    /// enough cards for adventures.
    /// </summary>
    public static bool IsWithinReach(TargetQuests target, Player player, Storage storage) =>
        (CardOf(target) is not { } card || player.HasCard(card.Id))
        && (target.Data is not StructHaveCardInFight { CardRarity: { } rarity } asked
            || player.CardIds.Count(id => Fits(null, rarity, storage.Cards.GetValueOrDefault(id))) >= asked.Quantity)
        && (!IsOfAdventures(target) || player.Map("cards").Content.Count >= storage.AdventureSettings.MinDeckSize);

    /// <summary>
    /// Whether the player can still make this much progress towards the target. Only upgrades run out, and with them
    /// everything for which players need gold.
    /// </summary>
    /// <param name="divisor">
    /// The target may only ask for the remaining upgrades divided by this number: 1 allows all of them, 5 a fifth. The
    /// last upgrades take weeks each, because they need many copies of certain cards.
    /// </param>
    public static bool CanAdvance(TargetQuests target, int progress, Player player, int divisor = 1)
    {
        var most = (target.TargetTypesType, target.Data) switch
        {
            (TargetTypesE.CARDUPGRADE, StructCardUpgrade asked) => player.FindUpgradesLeft().Count(step =>
                Fits(asked.CardId, asked.Rarity, step.Card) && (asked.Level.Length == 0 || asked.Level == $"{step.Level}")),
            (TargetTypesE.SPENDGOLD, _) or (TargetTypesE.SPENDMONEY, StructMoney { ObjectId.Code: (int)MoneyId.Gold }) =>
                player.FindUpgradesLeft().Sum(static step => step.Gold),
            _ => int.MaxValue,
        };
        return progress <= Math.Ceiling(most / (double)divisor);
    }

    /// <summary>Returns the type of battles that count; None if the target doesn't ask for a type.</summary>
    public static FightTypesE FightTypeOf(TargetQuests target) => target.Data switch
    {
        StructFightType fight => fight.ObjectId,
        StructFightWin fight => fight.ObjectId,
        StructCardBuff fight => fight.FightType,
        StructCardPerRound fight => fight.FightType,
        StructHaveCardInFight fight => fight.FightType,
        StructTakeCard fight => fight.FightType,
        _ => FightTypesE.None,
    };

    /// <summary>Returns the progress at which the target is reached; at least 1.</summary>
    public static int GoalOf(TargetQuests target) => Math.Max(1, target.Data switch
    {
        StructValue goal => goal.Value,
        StructVideo goal => goal.Value,
        StructFightType goal => goal.Value,
        StructFightWin goal => goal.Value,
        StructCardBuff goal => goal.Value,
        StructCardPerRound goal => goal.Value,
        StructHaveCardInFight goal => goal.Value,
        StructTakeCard goal => goal.Value,
        StructCardLevel goal => goal.Value,
        StructCardUpgrade goal => goal.Value,
        StructCardCollect goal => goal.Value,
        StructMoney goal => goal.Value,
        StructQuestAll goal => goal.Value,
        StructInteger goal => goal.Value,
        StructSkill goal => goal.Value,
        StructTreasureMap goal => goal.Value,
        StructAdventureModifier goal => goal.Value,
        StructLeague goal => goal.Value?.Ord ?? 0,
        _ => 1,
    });

    private static Cards? CardOf(TargetQuests target) => target.Data switch
    {
        StructHaveCardInFight asked => asked.CardId,
        StructTakeCard asked => asked.CardId,
        StructCardLevel asked => asked.CardId,
        StructCardUpgrade asked => asked.CardId,
        _ => null,
    };

    private static bool IsOfAdventures(TargetQuests target) =>
        FightTypeOf(target) == FightTypesE.adventure || target.TargetTypesType is TargetTypesE.ADVENTURESTART
            or TargetTypesE.USETREASUREMAP or TargetTypesE.ADVENTURECOMPLETEFIGHTS or TargetTypesE.ADVENTUREMODIFIERS;

    public static bool Fits(Cards? card, CardRarity? rarity, Cards? given) =>
        given != null && (card == null || card == given) && (rarity == null || rarity == given.Rarity);
}
