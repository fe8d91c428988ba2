using Kesh.Client.User;

namespace Kesh.Client.Meta.Features.CardDetails;

/// <summary>All cards that there are, split by whether the player has them.</summary>
public static class CardCollection
{
    /// <summary>The player's own records, by rarity.</summary>
    public static List<CardInfo> GetOwnedCards(this UserInfo user)
    {
        var cards = user.GetAllCards();
        cards.Sort(CardComparer.CompareRarity);
        return cards;
    }

    /// <summary>As the player will first get them, in the order in which leagues unlock them.</summary>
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
