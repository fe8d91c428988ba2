using Kesh.Client.User;

namespace Kesh.Client.Meta.Features.CardDetails;

/// <summary>The cards that the player owns and those that they don't have yet.</summary>
public static class CardCollection
{
    /// <summary>Returns the player's cards, sorted by rarity.</summary>
    public static List<CardInfo> GetOwnedCards(this UserInfo user)
    {
        var cards = user.GetAllCards();
        cards.Sort(CardComparer.CompareRarity);
        return cards;
    }

    /// <summary>
    /// Returns the cards that the player doesn't have yet, in the order in which leagues unlock them.
    /// </summary>
    public static List<CardInfo> GetMissingCards(this UserInfo user)
    {
        var owned = user.AvailCards.Select(static card => card.CardId).ToHashSet();
        var cards = user.Storage.Cards.Values
            .Where(card => card.ShowInDeck && !owned.Contains(card.Id))
            .Select(static card => new CardInfo(card))
            .ToList();
        cards.Sort(CardComparer.Default);
        return cards;
    }
}
