using Kesh.Client.User;
using Kesh.Content.Battle;
using Kesh.Simulation.Numbers;

namespace Kesh.Benchmarks.Balance;

/// <summary>Somebody who plays as a bot does, with whatever cards.</summary>
internal sealed record BotPlayer(Bot Character, List<CardInfo> Deck, int CastleLevel)
{
    /// <summary>Places as many newcomers do: each card beside the last one, from left to right, the front row first.</summary>
    public bool FillsFront { get; init; }

    /// <param name="bot">Comes with one of his own decks.</param>
    /// <param name="castleLevel">His castle's.</param>
    /// <param name="baseLevel">Added to the levels of his cards.</param>
    /// <param name="random">Chooses the deck.</param>
    public static BotPlayer Create(Bot bot, int castleLevel, int baseLevel, FightRandom random) => new(
        bot,
        [
            .. random.Pick(bot.Decks).Cards.Select(entry => new CardInfo(
                entry.Card!,
                entry.Card!.Id,
                int.Clamp(
                    baseLevel + entry.LevelIndex, entry.Card.Rarity!.StartLevel, entry.Card.Rarity.StartLevel + entry.Card.Rarity.Upgrades.Count))),
        ],
        castleLevel);
}
