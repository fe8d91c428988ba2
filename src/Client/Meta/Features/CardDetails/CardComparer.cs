/*
 * Orders cards for the collection lists, either by league first or by rarity alone, with the card
 * ID as the last tie-breaker.
 */
using Kesh.Client.User;

namespace Kesh.Client.Meta.Features.CardDetails;

/// <summary>Sorts cards by league, then by rarity.</summary>
public sealed class CardComparer : IComparer<CardInfo>
{
    public static CardComparer Default { get; } = new();

    /// <summary>Compares cards by rarity, without their leagues.</summary>
    public static int CompareRarity(CardInfo a, CardInfo b)
    {
        var order = (a.Card?.Rarity?.SortOrder ?? 0).CompareTo(b.Card?.Rarity?.SortOrder ?? 0);
        // List.Sort isn't stable, so the ID keeps equal rarities in a fixed order.
        return order != 0 ? order : a.CardId.CompareTo(b.CardId);
    }

    public int Compare(CardInfo? x, CardInfo? y)
    {
        if (x == null || y == null)
        {
            // Null sorts first: null against a card gives 0 - 1 = -1.
            return (x == null ? 0 : 1) - (y == null ? 0 : 1);
        }

        var order = (x.League?.Ord ?? 0).CompareTo(y.League?.Ord ?? 0);
        return order != 0 ? order : CompareRarity(x, y);
    }
}
