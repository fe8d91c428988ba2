/*
 * Checks rarities first, then each card by itself and against the leagues and the other cards. The
 * ids that leagues unlock are collected once before the loop, because every card is looked up
 * among them. Inside the loop, a local function ties each message to the current card; only
 * reserved prefabs are reported on their own record.
 */
using Kesh.Content.Battle.Talents;

namespace Kesh.Content.Compiler.Rules;

internal static class CardRules
{
    /// <summary>Number of rows in one half of the grid.</summary>
    private const int HalfRows = 4;

    public static void Check(Storage storage, RuleReport report)
    {
        foreach (var rarity in storage.CardRaritys.Values)
        {
            // A start level equal to the number of upgrades is still allowed: with 5 upgrades, 5
            // passes and 6 fails.
            report.That(rarity.StartLevel <= rarity.Upgrades.Count, rarity, $"\"startLevel\" lies above the highest level, {rarity.Upgrades.Count}");
        }

        var unlocked = storage.Leagues.Values.SelectMany(league => league.Cards).ToHashSet();
        foreach (var card in storage.Cards.Values)
        {
            // Rules of the form "not A, or B" apply only where A is true: a card that isn't shown
            // in decks passes this one and the next.
            That(!card.ShowInDeck || !report.IsAuthored("leagues") || unlocked.Contains(card.Id),
                "No league names this card among its \"cards\", so only players of the top league would ever find it");
            That(!card.ShowInDeck || (card.Rarity != null && card.CardType2 != null && card.Avatar != "" && card.AvatarSq != "" && card.Description != ""),
                "A card for decks needs a \"rarity\", a \"cardType2\", a \"description\" and its portraits, \"avatar\" and \"avatarSq\"");
            That(!card.AttackTypeIsBullet || card.AttackLines >= 1, "\"attackLines\" must be 1 at least, else no bullet is ever made");
            That(card.AttackTypeIsNone || card.AttackDelay <= card.AttackCooldown,
                "\"attackDelay\" is the moment of a blow's hit: it must not be longer than \"attackCooldown\", else the next blow begins before any hits");
            var figures = card.SubunitsAnimations.Select(static animation => animation.SubunitsCount);
            // A card with 3 figures needs animations for 1, 2 and 3, in any order. Cards with
            // fewer than 2 need none.
            That(card.SubunitsNumber < 2 || Enumerable.Range(1, card.SubunitsNumber).All(figures.Contains),
                $"\"subunitsAnimations\" must show each number of figures, from 1 to {card.SubunitsNumber}");
            // Both counts matter: four lines with a repeated row fail the first, and five lines
            // that name four rows fail the second.
            That(card.Lines.Select(line => line.Line).Distinct().Count() == HalfRows && card.Lines.Count == HalfRows,
                $"\"lines\" must name {HalfRows} different rows, one for each row of a half, the best first");
            That(card.TechnicalName.Length >= 3, "\"technicalName\" needs 3 letters at least: logs show them");
            foreach (var reserved in card.ReservePrefabs)
            {
                // The search includes the card itself, so its own prefab is accepted.
                report.That(storage.Cards.Values.Any(other => other.Prefab == reserved.Prefab), reserved,
                    $"No card looks like \"{reserved.Prefab}\": nobody could bring it into a fight");
            }

            That(!card.Talents.Any(talent => talent?.Conf.Trigger is PreFightTriggerInfo),
                "A talent with the trigger \"preFight\" works only for the modifiers of an adventure");

            void That(bool holds, string otherwise) => report.That(holds, card, otherwise);
        }
    }
}
