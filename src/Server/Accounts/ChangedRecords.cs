using System.Globalization;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Quests;
using Kesh.Server.Shop;

namespace Kesh.Server.Accounts;

/// <summary>
/// Adapts a player's data to records that authors have added, changed or removed, so that decks stay complete and the
/// player keeps what they have paid for or earned.
/// </summary>
internal sealed class ChangedRecords(Player player, Storage storage, DateTimeOffset now)
{
    /// <summary>Number of emoji that a player can use in battles.</summary>
    private const int EmojiInDeck = 4;

    public void Adapt()
    {
        FillDecks();
        FillEmoji();
        ReturnChests();
        ForgetCards();
        new Mailbox(player, storage).ReturnRewards(now);
        new AdventureBook(player, storage).EndOutdated(now);
    }

    /// <summary>
    /// Drops cards that no longer exist or fit from the decks, and fills gaps and new decks with the player's best
    /// other cards.
    /// </summary>
    private void FillDecks()
    {
        player.AddMissingDecks();
        foreach (var (index, deck) in player.Map("decks").Content.ToList())
        {
            var saved = deck.ToList().ConvertAll(static card => card.IntValue());
            var size = storage.GameSettings.DeckSize;
            var cards = saved.FindAll(storage.Cards.ContainsKey).Take(size).ToList();
            if (cards.Count < size)
            {
                cards.AddRange(player.CardIds.Except(cards).Where(storage.Cards.ContainsKey)
                    .OrderByDescending(player.GetCardLevel).ThenByDescending(player.GetCardCount).Take(size - cards.Count));
            }

            if (!cards.SequenceEqual(saved))
            {
                player.SetDeck(int.Parse(index, CultureInfo.InvariantCulture), cards);
            }
        }
    }

    /// <summary>
    /// Gives the player the emoji that all players have. If emoji are missing from those for battles, fills their
    /// places with others that the player owns.
    /// </summary>
    private void FillEmoji()
    {
        var (owned, deck) = (player.Map("emoji"), player.Map("emojiDeck"));
        foreach (var emoji in storage.Emojis.Values.Where(emoji => emoji.Basic && !owned.ContainsKey($"{emoji.Id}")))
        {
            owned[$"{emoji.Id}"] = 1;
        }

        var saved = deck.ToList().ConvertAll(static emoji => emoji.IntValue());
        var spare = new Queue<int>(storage.Emojis.Values.Where(emoji => owned.ContainsKey($"{emoji.Id}") && !saved.Contains(emoji.Id))
            .OrderBy(static emoji => emoji.Ord).Select(static emoji => emoji.Id));
        var chosen = saved.ConvertAll(id => storage.Emojis.ContainsKey(id) || !spare.TryDequeue(out var other) ? id : other)
            .FindAll(storage.Emojis.ContainsKey);
        while (chosen.Count < EmojiInDeck && spare.TryDequeue(out var next))
        {
            chosen.Add(next);
        }

        if (!chosen.SequenceEqual(saved))
        {
            player.State["emojiDeck"] = Amf.NewArray();
            foreach (var (place, id) in chosen.Index())
            {
                player.State["emojiDeck"][$"{place + 1}"] = id;
            }
        }
    }

    /// <summary>
    /// Removes the ids of removed cards from letters, because the game can't show them. The rarity stays, so the player
    /// gets another card of it.
    /// </summary>
    private void ForgetCards()
    {
        foreach (var card in player.Map("mail").Content.Values.SelectMany(static letter => BankChest.CardsOf(letter["bonusLog"]))
            .Where(card => !storage.Cards.ContainsKey(card.GetInt("cardId"))))
        {
            card.Unset("cardId");
            card["rarity"] = card.GetString("rarity", "Common"); // Letters of earlier versions don't contain it.
        }
    }

    /// <summary>
    /// Sends the player the contents of a chest that they have paid for but not taken, if it contains removed cards, or
    /// if the bank no longer has it or opens it in another way. Otherwise they could neither take it nor buy another
    /// one.
    /// </summary>
    private void ReturnChests()
    {
        if (!player.State.ContainsKey("bankChests"))
        {
            return;
        }

        var chests = player.State["bankChests"];
        foreach (var (id, chest) in chests.Content.ToList())
        {
            if (storage.MobileBankItems.TryGetValue(int.Parse(id, CultureInfo.InvariantCulture), out var item)
                && BankChest.IsCurrent(chest, item, storage))
            {
                continue;
            }

            if (!BankChest.IsPaid(chest) || new Mailbox(player, storage).Send(Letters.Returned, BankChest.ChooseFirst(chest["bonusLog"]), now))
            {
                chests.Unset(id);
            }
        }
    }
}
