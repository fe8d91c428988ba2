using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Economy;

namespace Kesh.Benchmarks.Balance;

/// <summary>
/// A simulated player. If no cards are given, they own all cards up to their league, each upgraded equally often.
/// </summary>
internal sealed class AdventurePlayer
{
    public AdventurePlayer(Leagues league, List<CardInfo> cards, int castleLevel) => (League, Cards, CastleLevel) = (league, cards, castleLevel);

    public AdventurePlayer(Storage storage, Leagues league, int upgrades)
    {
        League = league;
        foreach (var card in storage.SortedLeagues.TakeWhile(other => other.Rating <= league.Rating)
            .SelectMany(static other => other.Cards).Select(id => storage.Cards[id]))
        {
            var info = new CardInfo(card);
            info.LevelIndex += Math.Min(upgrades, card.Rarity!.Upgrades.Count);
            Cards.Add(info);
        }

        CastleLevel = FindCastleLevel(storage, Cards);
    }

    public Leagues League { get; }

    public List<CardInfo> Cards { get; } = [];

    public int CastleLevel { get; }

    /// <summary>Returns the castle's level after all upgrades of these cards.</summary>
    public static int FindCastleLevel(Storage storage, IEnumerable<CardInfo> cards)
    {
        var experience = cards.Sum(
            static card => card.Card!.Rarity!.Upgrades.Take(card.LevelIndex - card.Card.Rarity.StartLevel).Sum(static step => step.CastleExp));
        foreach (var level in storage.CastleSettings.Levels)
        {
            experience -= level.Exp;
            if (level.Exp == 0 || experience < 0)
            {
                return level.Level;
            }
        }

        return storage.CastleSettings.Levels[^1].Level;
    }
}
