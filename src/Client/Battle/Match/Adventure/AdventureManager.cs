using Kesh.Client.User;
using Kesh.Client.User.Adventure;
using Kesh.Content;
using Kesh.Content.Adventure;
using Kesh.Runtime;
using static Kesh.Content.Battle.CardRarity;

namespace Kesh.Client.Battle.Match.Adventure;

/// <summary>Draws the decks, cards and modifiers that an adventure run offers to the player.</summary>
public sealed class AdventureManager(Storage storage, UserInfo userInfo)
{
    private const int Tries = 20;

    private AdventureSettings Settings => storage.AdventureSettings;

    /// <summary>
    /// Draws starting decks for the player to choose from. Each deck is drawn several times, and the one that resembles
    /// the earlier decks least is kept.
    /// </summary>
    public List<DeckInfo> GenerateDecks(IReadOnlyCollection<CardInfo> availableCards, DeckInfo? deck)
    {
        var decks = new List<DeckInfo>();
        while (decks.Count < Settings.StartDeckCount)
        {
            decks.Add(Enumerable.Range(0, Tries)
                .Select(_ => GenerateDeck(Settings.StartDeckCardsCount, Settings.InitStartDeck, availableCards, deck))
                .MinBy(drawn => decks.Select(other => drawn.Cards.Intersect(other.Cards).Count()).DefaultIfEmpty().Max())!);
        }

        return decks;
    }

    /// <param name="cardsCount">
    /// Number of cards in the deck. The deck is smaller if there aren't enough cards, and larger if
    /// <paramref name="rules"/> ask for more.
    /// </param>
    /// <param name="rules">
    /// Number of cards to draw of each rarity. Missing cards are replaced by the next rarity in this order: epic,
    /// legendary, rare, common. The rest of the deck is random.
    /// </param>
    /// <param name="deck">The player's current deck; null at the start of a run. Its cards aren't drawn again.</param>
    public static DeckInfo GenerateDeck(
        int cardsCount, IEnumerable<AdventureSettings.InitStartCard> rules, IReadOnlyCollection<CardInfo> availableCards, DeckInfo? deck)
    {
        var result = new DeckInfo();
        foreach (var rule in rules)
        {
            var missing = rule.Count;
            for (var rarity = rule.Rarity?.RarityValue ?? RarityId.Undefined;
                 rarity != RarityId.Undefined && missing > 0;
                 rarity = GetLowerRarity(rarity))
            {
                missing = GetRandomCard(availableCards, deck, rarity, result, missing);
            }
        }

        var left = cardsCount - result.Cards.Count;
        result.Cards.AddRange(Draw(availableCards.Where(card => IsNew(card, result, deck)), left));
        return result;
    }

    /// <summary>
    /// Adds up to <paramref name="count"/> cards of a rarity to the result. Returns how many are still missing.
    /// </summary>
    public static int GetRandomCard(
        IEnumerable<CardInfo> availableCards, DeckInfo? deck, RarityId rarity, DeckInfo result, int count)
    {
        var drawn = Draw(availableCards.Where(card => card.Card?.Rarity?.RarityValue == rarity && IsNew(card, result, deck)), count);
        result.Cards.AddRange(drawn);
        return count - drawn.Count;
    }

    public static RarityId GetLowerRarity(RarityId rarity) =>
        rarity is RarityId.Rare or RarityId.Legend or RarityId.Epic ? rarity - 1 : RarityId.Undefined;

    /// <summary>
    /// Draws modifiers for the player to choose from. A modifier that the player already has is offered one rank
    /// higher, or not at all if it has the highest rank.
    /// </summary>
    /// <param name="onStart">
    /// Whether this is the first choice of a run. Then only modifiers that a run may start with are offered.
    /// </param>
    public List<ModifierData> GenerateModifiers(bool onStart)
    {
        var offers = new List<ModifierData>();
        foreach (var modifier in storage.AdventureModifiers.Values)
        {
            if (onStart && !modifier.CanBeStarting)
            {
                continue;
            }

            if (modifier.Ranks.Count == 0)
            {
                Log.Error($"Modifier {modifier.Title} has not Ranks.");
                continue;
            }

            var held = onStart ? null : userInfo.AdventureMode.Modifiers.FirstOrDefault(entry => entry.Modifier == modifier);
            if (held == null)
            {
                offers.Add(GetFirstRank(modifier));
            }
            else if (held.Rank < modifier.Ranks.Max(static entry => entry.Rank))
            {
                offers.Add(new ModifierData(modifier, held.Rank + 1));
            }
        }

        return Draw(offers, Settings.ModifiersCount);
    }

    public static ModifierData GetFirstRank(AdventureModifiers modifier) => new(modifier, modifier.Ranks.Min(static entry => entry.Rank));

    private static bool IsNew(CardInfo card, DeckInfo result, DeckInfo? deck) =>
        !result.Cards.Contains(card) && deck?.Cards.Exists(known => known.CardId == card.CardId) != true;

    private static List<T> Draw<T>(IEnumerable<T> from, int count)
    {
        var all = from.ToArray();
        Random.Shared.Shuffle(all);
        return [.. all.Take(count)];
    }
}
