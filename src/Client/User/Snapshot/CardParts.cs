using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Text;
using Kesh.Runtime;

namespace Kesh.Client.User.Snapshot;

/// <summary>
/// Applies the cards and decks of a snapshot. Decks contain the same objects as the player's list of cards.
/// </summary>
internal static class CardParts
{
    public static void ApplyCards(SnapshotTarget to, Amf cards)
    {
        var (user, viewed) = (to.User, to.User.PrefsData.ViewedCardIds);
        var isNewDevice = viewed.Count == 0;
        user.AvailCards.Clear();
        foreach (var (key, data) in cards.Content)
        {
            var id = key.ToInt();
            if (!to.Storage.Cards.TryGetValue(id, out var record))
            {
                Log.Warning($"Card not found! ID: {id}");
                continue;
            }

            // The server keeps the card's true level, even if new content has fewer levels.
            var level = int.Min(data.GetInt("level"), record.Rarity?.Upgrades.Count ?? 0);
            user.AvailCards.Add(new CardInfo(record, id, level) { Count = data.GetInt("count") });
            if (isNewDevice)
            {
                viewed.Add(id);
            }
        }

        // Save the preferences only once, after all cards, because each save writes to the disk.
        if (viewed.Count > 0 && isNewDevice)
        {
            Streams.Raise(UiEvent.SaveUserPrefs);
        }

        if (!to.Snapshot.ContainsKey("decks"))
        {
            foreach (var deck in user.Decks)
            {
                for (var i = 0; i < deck.Cards.Count; i++)
                {
                    deck.Cards[i] = user.FindCard(deck.Cards[i].CardId) ?? deck.Cards[i];
                }
            }

            Streams.Raise(SyncEvent.CardsUpdated);
        }
    }

    /// <summary>
    /// Replaces the decks. If a deck contains a card that the player doesn't own, the card is added to the player's
    /// cards.
    /// </summary>
    public static void ApplyDecks(SnapshotTarget to, Amf decks)
    {
        var user = to.User;
        user.Decks.Clear();
        foreach (Amf cards in decks)
        {
            var deck = new DeckInfo();
            foreach (Amf value in cards)
            {
                var id = value.IntValue();
                if (!to.Storage.Cards.TryGetValue(id, out var record))
                {
                    Log.Warning($"Deck card not found! ID: {value.StringValue()}");
                    continue;
                }

                if (user.FindCard(id) is not { } card)
                {
                    card = new CardInfo(record);
                    user.AvailCards.Add(card);
                }

                deck.Cards.Add(card);
            }

            user.Decks.Add(deck);
        }

        Streams.Raise(SyncEvent.CardsUpdated);
    }
}
