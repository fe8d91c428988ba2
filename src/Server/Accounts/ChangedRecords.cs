using System.Globalization;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Server.Quests;
using Kesh.Server.Shop;

namespace Kesh.Server.Accounts;

/// <summary>
/// Adapts a player's data to records that authors have changed or removed, so that decks stay complete and the player
/// keeps what they have paid for or earned.
/// </summary>
internal sealed class ChangedRecords(Player player, Storage storage, DateTimeOffset now)
{
    public void Adapt()
    {
        FillDecks();
        ReturnChests();
        new Mailbox(player, storage).ReturnRewards(now);
        new AdventureBook(player, storage).EndRemoved(now);
    }

    /// <summary>
    /// Drops cards that no longer exist or fit from the decks, and fills gaps with the player's best other cards.
    /// </summary>
    private void FillDecks()
    {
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
    /// Sends the player the contents of a chest that they have paid for but not taken, if the bank no longer has it.
    /// Otherwise they could neither take it nor buy another one.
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
            if (storage.MobileBankItems.ContainsKey(int.Parse(id, CultureInfo.InvariantCulture)))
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
