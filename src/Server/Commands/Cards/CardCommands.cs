/*
 * Registers the handlers for upgrading a card, filling a deck and placing an emoji in a slot. Each
 * handler reads the request, checks it against the player's state and throws a Refusal before its
 * first change if the request doesn't fit. It then writes the change and passes the names of
 * changed parts to GameKnows.
 */
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Quests;
using Kesh.Server.Shop;

namespace Kesh.Server.Commands.Cards;

/// <summary>
/// Changes cards, decks and the emoji for battles. The game has already made the same changes itself.
/// </summary>
internal sealed class CardCommands(Storage storage)
{
    public void Register(CommandTable table)
    {
        table.Add("cardUpgrade", Upgrade);
        table.Add("setUserDeck", SetDeck);
        table.Add("emojiSetSlot", SetEmoji);
    }

    private void Upgrade(Call call)
    {
        var player = new Player(call.State, storage);
        var cardId = call.Request.GetInt("cardId");
        if (!player.HasCard(cardId) || storage.Cards.GetValueOrDefault(cardId)?.Rarity is not { } rarity)
        {
            throw new Refusal("NO_CARD");
        }

        // Count and level are read once, before anything changes, because price, castle experience
        // and the new level all follow from the old level. With 12 copies at level 3 and a price
        // of 10, the player keeps 2 copies at level 4.
        var (count, level) = (player.GetCardCount(cardId), player.GetCardLevel(cardId));
        var (gold, cards) = (rarity.GetUpgradeGoldCost(level), rarity.GetUpgradeCardCost(level));
        // A price of zero or less means that this level can't be upgraded, so it is refused
        // instead of being free.
        if (gold <= 0 || cards <= 0 || count < cards)
        {
            throw new Refusal("CANT_UPGRADE");
        }

        Till.Pay(call, player, storage, (int)MoneyId.Gold, gold);
        player.SetCard(cardId, count - cards, level + 1);
        player.AddCastleExperience(rarity.GetUpgradeCardCastleExp(level));
        new QuestBook(player, storage).Count(new CardUpgraded(storage.Cards[cardId], level + 1));
        call.GameKnows("money", "cards");
    }

    private void SetDeck(Call call)
    {
        var player = new Player(call.State, storage);
        var index = call.Request.GetInt("deckIndex");
        var cards = call.Request["deck"].ToList().ConvertAll(card => card.IntValue());
        // Decks count from 1. A deck may hold fewer cards than DeckSize, but no card twice and
        // none that the player lacks.
        if (index < 1 || index > player.DeckCount || cards.Count > storage.GameSettings.DeckSize
            || cards.Distinct().Count() != cards.Count || !cards.TrueForAll(player.HasCard))
        {
            throw new Refusal("WRONG_DECK");
        }

        player.SetDeck(index, cards);
        call.State["deckIndex"] = index;
        call.GameKnows("decks");
    }

    private static void SetEmoji(Call call)
    {
        var (emoji, slot) = (call.Request.GetInt("emojiId"), call.Request.GetInt("slotId"));
        // Only slots that the state already contains are accepted, so a request can't add new
        // ones.
        if (!call.State["emoji"].ContainsKey($"{emoji}") || !call.State["emojiDeck"].ContainsKey($"{slot}"))
        {
            throw new Refusal("WRONG_EMOJI");
        }

        call.State["emojiDeck"][$"{slot}"] = emoji;
        call.GameKnows("emojiDeck");
    }
}
