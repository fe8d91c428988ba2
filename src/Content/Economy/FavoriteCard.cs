namespace Kesh.Content.Economy;

/// <summary>Chooses the card that is shown in a player's profile.</summary>
public static class FavoriteCard
{
    /// <param name="usage">
    /// For each card's id, the number of battles that the player fought while the card was in their deck. The card with
    /// the most battles is chosen, and among equals the rarest.
    /// </param>
    /// <param name="deck">The player's deck. Its rarest card is chosen if no card has been used yet.</param>
    public static Cards? Find(Storage storage, IEnumerable<KeyValuePair<int, int>> usage, IEnumerable<int> deck)
    {
        var used = usage.OrderByDescending(static card => card.Value).ThenByDescending(card => GetOrder(card.Key)).Select(static card => card.Key);
        return storage.Cards.GetValueOrDefault(used.FirstOrDefault())
            ?? storage.Cards.GetValueOrDefault(deck.OrderByDescending(GetOrder).FirstOrDefault());

        int GetOrder(int cardId) => storage.Cards.GetValueOrDefault(cardId)?.Rarity?.SortOrder ?? 0;
    }
}
