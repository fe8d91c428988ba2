/*
 * Counts a card upgrade for targets that ask for a matching card; an empty level accepts any,
 * while "3" is met only by reaching exactly level 3.
 */
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using static Kesh.Content.Economy.TargetQuests;

namespace Kesh.Server.Quests;

/// <param name="Level">New level of the card, from 0.</param>
internal sealed record CardUpgraded(Cards Card, int Level) : IDeed
{
    public int Advance(TargetQuests target, int value) =>
        target.TargetTypesType == TargetTypesE.CARDUPGRADE && target.Data is StructCardUpgrade asked
        && Targets.Fits(asked.CardId, asked.Rarity, Card) && (asked.Level.Length == 0 || asked.Level == $"{Level}")
            ? value + 1
            : value;
}
