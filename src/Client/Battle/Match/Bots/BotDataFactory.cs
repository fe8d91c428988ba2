/*
 * Turns a bot's seat, or a ready config, into the PlayerReadyData of a participant.
 * CreateByRoomPlayerInfo looks up the bot, gets its nick and passes both to Create, which prefers
 * the cards of a tutorial and otherwise draws a deck. Deck draws advance the battle's shared
 * generator, so an extra, skipped or reordered draw on one client changes its later results.
 */
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Content.Facts;
using Kesh.Core.Chance;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Bots;

/// <summary>
/// Creates participants for the bots in a room's seats. Every client does this for itself. Decks and names are the same
/// everywhere, because they are drawn with the battle's shared random generator, in the order of the seats.
/// </summary>
public sealed class BotDataFactory(Storage storage, BattleContext battleContext)
{
    private const int ShownFights = 100;
    private const int ScriptedLevelIndex = 5;

    /// <summary>
    /// Passed to the battle context with each nick request, so it lives as long as the factory.
    /// </summary>
    private readonly Dictionary<int, List<string>> _availNicks = [];

    public PlayerReadyData CreateByRoomPlayerInfo(RoomPlayerInfo seat, int rating, int ratingMax)
    {
        var bot = storage.Bots[seat.BotId];
        return Create(new CreateBotConfig(bot, seat.UserId, GetBotNick(seat, bot))
        {
            Rating = rating, RatingMax = ratingMax, Team = (Team)seat.TeamId, Order = seat.Order,
            CastleLevel = seat.CastleLevel, BaseCardsLevelIndex = seat.BaseCardsLevelIndex,
        });
    }

    public string GetBotNick(RoomPlayerInfo seat, Bot bot) => battleContext.GetBotNick(seat, bot, _availNicks);

    public PlayerReadyData Create(CreateBotConfig config) => new()
    {
        PlayerId = config.Uid, ReplaceBotId = config.BotConfig.Id, Nick = config.Nick, IsBot = true,
        Rating = config.Rating, RatingMax = config.RatingMax,
        FightsCount = ShownFights, WinCount = SharedRandom.Range(ShownFights / 2, ShownFights),
        Team = config.Team, CoopOrder = config.Order, CastleLevel = config.CastleLevel,
        Version = battleContext.Rooms.GameVersion,
        CardInfos = GetTutorialCards(config) ?? DrawDeck(config),
        AvatarPath = GetPath(config.BotConfig.Avatar, storage.Avatars.Values),
        AvatarFramePath = GetPath(config.BotConfig.Frame, storage.AvatarFrames.Values),
    };

    /// <summary>
    /// A configured path wins; otherwise a random base part is used, or an empty string if that
    /// yields none.
    /// </summary>
    private static string GetPath(string path, IEnumerable<IAvatarPart> parts) =>
        string.IsNullOrEmpty(path) ? parts.Where(part => part.IsBase).ToList().GetRandom()?.Path ?? "" : path;

    /// <summary>Returns the cards that a tutorial battle gives to this seat; null if there are none.</summary>
    private List<CardLevelInfo>? GetTutorialCards(CreateBotConfig config)
    {
        // Order matters only for Red: seat 0 is FirstEnemy, any other seat SecondEnemy.
        var type = config.Team != Team.Red ? BotType.Teammate
            : config.Order == 0 ? BotType.FirstEnemy
            : BotType.SecondEnemy;
        if (battleContext.Phase?.BotCards.GetValueOrDefault(type) is not { Count: > 0 } cards)
        {
            return null;
        }

        var level = config.BotConfig.Decks.FirstOrDefault()?.Cards.FirstOrDefault()?.LevelIndex ?? ScriptedLevelIndex;
        // Unknown ids are dropped. If none remain, the list is empty rather than null, so Create
        // still doesn't draw a deck.
        return [.. cards.Where(storage.Cards.ContainsKey).Select(id => new CardLevelInfo { Id = id, LevelIndex = level })];
    }

    private List<CardLevelInfo> DrawDeck(CreateBotConfig config)
    {
        if (config.BotConfig.Decks.Count == 0)
        {
            return [];
        }

        var deck = battleContext.Rand.Pick(config.BotConfig.Decks).Cards;
        // One entry without a card empties the whole deck. The check follows the pick, so the
        // shared generator has advanced anyway.
        return deck.Exists(entry => entry.Card == null) ? [] : [.. deck.Select(entry => GetCard(entry, config))];
    }

    /// <summary>
    /// Limits the level to what the card's rarity allows. With StartLevel 2 and 4 upgrades the
    /// range is 2 to 6, so base 3 plus entry 5 gives 6. Without a rarity the level is 0.
    /// </summary>
    private static CardLevelInfo GetCard(Bot.BotDeck.BotCard entry, CreateBotConfig config)
    {
        var lowest = entry.Card!.Rarity?.StartLevel ?? 0;
        var highest = lowest + (entry.Card.Rarity?.Upgrades.Count ?? 0);
        return new CardLevelInfo
        {
            Id = entry.Card.Id, LevelIndex = int.Clamp(config.BaseCardsLevelIndex + entry.LevelIndex, lowest, highest),
        };
    }
}
