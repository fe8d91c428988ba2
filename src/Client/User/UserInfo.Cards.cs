using Kesh.Content.Battle;
using Kesh.Core.Collections;
using Kesh.Core.Events;

namespace Kesh.Client.User;

/// <content>Cards, decks and items.</content>
public sealed partial class UserInfo
{
    /// <summary>
    /// Adds copies of a card. If the player didn't own it, it is marked as new and joins every deck that has room.
    /// </summary>
    public void AddCard(CardInfo cardInfo)
    {
        if (AvailCards.Find(card => card.CardId == cardInfo.CardId) is { } owned)
        {
            owned.Count += cardInfo.Count;
        }
        else
        {
            MarkAsViewed(cardInfo.CardId, false);
            AvailCards.Add(cardInfo);
            foreach (var deck in Decks)
            {
                if (deck.Cards.Count < Storage.GameSettings.DeckSize)
                {
                    deck.Cards.Add(cardInfo);
                }
            }
        }

        Streams.Raise(SyncEvent.CardsUpdated);
    }

    public void AddItem(ItemInfo itemInfo)
    {
        if (Items.Find(item => item.ItemId == itemInfo.ItemId) is { } owned)
        {
            owned.Count += itemInfo.Count;
        }
        else
        {
            Items.Add(itemInfo);
        }

        Streams.Raise(SyncEvent.ItemsUpdated);
    }

    public List<CardInfo> GetAllCards() => [.. AvailCards];

    public bool HasCard(CardInfo? cardInfo) => cardInfo != null && HasCard(cardInfo.CardId);

    public bool HasCard(int cardId) => FindCard(cardId) != null;

    public int GetCardCount(int cardId) => FindCard(cardId)?.Count ?? 0;

    /// <summary>
    /// The card's level, from 0. If the player doesn't own the card, this is the level at which they would get it.
    /// </summary>
    public int GetLevelIndex(Cards card) => FindCard(card.Id)?.LevelIndex ?? card.Rarity?.StartLevel ?? 0;

    public bool HasItem(ItemInfo? itemInfo) => itemInfo != null && HasItem(itemInfo.ItemId);

    public bool HasItem(int itemId) => Items.Find(item => item.ItemId == itemId) != null;

    public int GetItemCount(int itemId) => Items.Find(item => item.ItemId == itemId)?.Count ?? 0;

    /// <summary>Whether the player has enough gold and copies for the card's next level.</summary>
    public bool CanUpgrade(CardInfo? cardInfo)
    {
        if (cardInfo == null || !HasCard(cardInfo))
        {
            return false;
        }

        var (gold, cards) = (cardInfo.GetUpgradeGoldCost(), cardInfo.GetUpgradeCardCost());
        return gold > 0 && cards > 0 && Gold.Value >= gold && cardInfo.Count >= cards;
    }

    internal CardInfo? FindCard(int cardId) => AvailCards.Find(card => card.CardId == cardId);
}
