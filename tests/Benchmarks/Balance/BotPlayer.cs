using Kesh.Client.User;
using Kesh.Content.Battle;
using Kesh.Server.Month;
using Kesh.Simulation.Numbers;

namespace Kesh.Benchmarks.Balance;

/// <summary>A simulated player who decides like a bot, but may have any cards.</summary>
internal sealed record BotPlayer(Bot Character, List<CardInfo> Deck, int CastleLevel)
{
    public Placing Placing { get; init; }

    /// <param name="bot">The bot, which plays with one of its own decks.</param>
    /// <param name="baseLevel">Number that is added to the level of each card in the deck.</param>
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
