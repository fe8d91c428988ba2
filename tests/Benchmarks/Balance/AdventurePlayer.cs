using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Economy;

namespace Kesh.Benchmarks.Balance;

/// <summary>What somebody in the middle of a league owns: all cards up to there, each upgraded as often.</summary>
internal sealed class AdventurePlayer
{
    public AdventurePlayer(Leagues league, List<CardInfo> cards, int castleLevel) => (League, Cards, CastleLevel) = (league, cards, castleLevel);

    public AdventurePlayer(Storage storage, Leagues league, int upgrades)
    {
        League = league;
        var experience = 0;
        foreach (var card in storage.SortedLeagues.TakeWhile(other => other.Rating <= league.Rating).SelectMany(static other => other.Cards).Select(id => storage.Cards[id]))
        {
            var info = new CardInfo(card);
            for (var i = 0; i < upgrades && i < card.Rarity!.Upgrades.Count; i++)
            {
                experience += card.Rarity.Upgrades[i].CastleExp;
                info.LevelIndex++;
            }

            Cards.Add(info);
        }

        foreach (var level in storage.CastleSettings.Levels)
        {
            CastleLevel = level.Level;
            experience -= level.Exp;
            if (level.Exp == 0 || experience < 0)
            {
                break;
            }
        }
    }

    public Leagues League { get; }

    public List<CardInfo> Cards { get; } = [];

    public int CastleLevel { get; }
}
