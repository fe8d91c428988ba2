using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Core.Chance;

namespace Kesh.Client.Battle.Match.Shop;

/// <summary>
/// Draws the cards that a player is offered during a battle. Each time a card is drawn, it becomes less likely. In the
/// first round, no card is repeated while others are left.
/// </summary>
public sealed class ShopRoll
{
    private readonly Storage _storage;
    private readonly List<CardInfo> _deck;
    private readonly Dictionary<int, int> _emittedCards = [];
    private readonly OrderedDictionary<Cards, float> _cardWeights = [];
    private bool _emitUniqueCards = true;

    public ShopRoll(Storage storage, List<CardInfo> deck)
    {
        (_storage, _deck) = (storage, deck);
        foreach (var card in deck)
        {
            _cardWeights[card.Card!] = 1f / deck.Count;
        }
    }

    /// <summary>
    /// Whether a player can be dealt these cards. A card comes more often than the limit only after all other cards of
    /// the deck have reached it.
    /// </summary>
    /// <param name="hand">Ids of the new cards.</param>
    /// <param name="earlier">Ids of the cards that count too, because the player was dealt them before.</param>
    /// <param name="limit">
    /// Maximum number of copies of one card: 1 in the first round, later <see cref="GameSettings.SameUnitsLimit"/>.
    /// </param>
    public static bool CanDeal(IReadOnlyCollection<int> hand, IEnumerable<int> earlier, IEnumerable<CardInfo> deck, int limit)
    {
        var counts = earlier.Concat(hand).CountBy(static id => id).ToDictionary();
        return hand.All(id => counts[id] <= limit) || deck.All(card => counts.GetValueOrDefault(card.CardId) >= limit);
    }

    /// <summary>Returns null if the deck is empty.</summary>
    public CardInfo? GetNextCardUnit()
    {
        if (_deck.Count == 0)
        {
            return null;
        }

        var card = GetRandomUnit();
        _emittedCards[card.Id] = _emittedCards.GetValueOrDefault(card.Id) + 1;
        _cardWeights[card] /= MathF.Max(1f, _storage.GameSettings.RollWeightDivider);
        return _deck.Find(entry => entry.CardId == card.Id);
    }

    public void AllowRepetitions() => _emitUniqueCards = false;

    public bool CanEmitCard(Cards card) => _emittedCards.GetValueOrDefault(card.Id) is var count
        && (count == 0 || (!_emitUniqueCards && count < _storage.GameSettings.SameUnitsLimit));

    private Cards GetRandomUnit()
    {
        var candidates = new Dictionary<Cards, float>();
        foreach (var (card, weight) in _cardWeights)
        {
            if (CanEmitCard(card))
            {
                candidates[card] = weight;
            }
        }

        if (candidates.Count == 0)
        {
            candidates = _cardWeights.Keys.ToDictionary(card => card, _ => 1f);
        }

        return candidates.GetRandomWithWeight(candidates.Values.Sum());
    }
}
