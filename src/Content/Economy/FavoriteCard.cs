namespace Kesh.Content.Economy;

/// <summary>The card that stands for a player in his profile.</summary>
public static class FavoriteCard
{
    /// <param name="storage">Knows the cards.</param>
    /// <param name="usage">How often each card was in a fight; of those used equally often the rarer one counts, then the first.</param>
    /// <param name="deck">Who has used none goes by the rarest card of his deck.</param>
    public static Cards? Find(Storage storage, IEnumerable<KeyValuePair<int, int>> usage, IEnumerable<int> deck)
    {
        var used = usage.OrderByDescending(static card => card.Value).ThenByDescending(card => GetOrder(card.Key)).Select(static card => card.Key);
        return storage.Cards.GetValueOrDefault(used.FirstOrDefault())
            ?? storage.Cards.GetValueOrDefault(deck.OrderByDescending(GetOrder).FirstOrDefault());

        int GetOrder(int cardId) => storage.Cards.GetValueOrDefault(cardId)?.Rarity?.SortOrder ?? 0;
    }
}
