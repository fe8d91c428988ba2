using Kesh.Core.Collections;
using Kesh.Core.Text;

namespace Kesh.Content.Economy;

/// <summary>A chest, and what it can contain for the players of each league.</summary>
[DictionaryTemplate(8, "lootboxes", "Lootboxes", "Сундуки"), Titled, Localized]
public sealed partial class Lootboxes : ContentEntity
{
    [ParsedBy(typeof(RarityConstructor)), Required] public Rarity Rarity;
    [Required] public List<StructDropCards> DropCards;

    /// <summary>
    /// Time between two free chests, in seconds. It has no effect, because the game doesn't give such chests yet.
    /// </summary>
    [AtLeast(0)] public int Duration;
    [Asset(AssetKind.Picture), Required] public string IconPathBase;
    [Asset(AssetKind.Picture), Required] public string IconPathCoverOpened;
    [Asset(AssetKind.Picture), Required] public string IconPathCoverClosed;
    [Asset(AssetKind.Picture), Required] public string IconPathShadow;
    [Key("numberReplacements"), IdOf<Leagues>, AtLeast(0)] internal Dictionary<int, int> _NumberReplacements;
    [ByCode(nameof(Phrases.Code))] public partial Phrases? Hint { get; }

    /// <summary>Number of times that a buyer may replace a card in the chest, for each league.</summary>
    public IEnumerable<(Leagues? League, int Count)> NumberReplacements =>
        _NumberReplacements.Select(entry => (Storage.Leagues.GetValueOrDefault(entry.Key), entry.Value));

    /// <summary>
    /// Returns the number of times that this player may replace a card in the chest. It depends on the league of their
    /// <see cref="IPlayer.RatingMax"/>.
    /// </summary>
    public int GetReplacementsCount(IPlayer player) =>
        Storage.FindMyLeague(player) is { } league ? _NumberReplacements.GetValueOrDefault(league.Id) : 0;

    public sealed partial class StructDropCards : ContentEntity
    {
        [Required] public partial Leagues? LeagueId { get; }
        public List<StructCards> Cards;
        public List<Money> Money;
        public List<Bonus> Bonus;

        private List<StructCards>? _sortedCards;

        /// <summary>The cards, sorted by rarity from the lowest.</summary>
        public IReadOnlyList<StructCards> SortedCards
        {
            get
            {
                if (_sortedCards is null)
                {
                    _sortedCards = [.. Cards];
                    _sortedCards.InsertionSort(_sortedCards.Count, static (one, other) => CardsComparison(one, other) < 0);
                }

                return _sortedCards;
            }
        }

        public static int CardsComparison(StructCards one, StructCards other) =>
            (one.Rarity?.SortOrder ?? 0).CompareTo(other.Rarity?.SortOrder ?? 0);

        partial void AfterUpdate() => _sortedCards = null;

        public sealed partial class StructCards : ContentEntity, IRandomCard
        {
            [ByCode(nameof(CardRarity.Rarity)), Required] public partial CardRarity? Rarity { get; }
            [AtLeast(1)] public int Count;

            /// <summary>Probability of the cards; 1 if they are certain.</summary>
            [Above(0), AtMost(1)] public float Chance;

            CardRarity? IRandomCard.CardRarity => Rarity;

            public string CountText => GetCountText();

            /// <summary>Returns a text such as "×2", or "×0 - ×2" if the cards aren't certain.</summary>
            public string GetCountText() =>
                Chance >= 1 ? Count.GetCardCountString() : $"{0.GetCardCountString()} - {Count.GetCardCountString()}";
        }
    }
}
