/*
 * Turns a participant's announced profile into a Player with a sorted deck and a bot of its own.
 * Create builds the cards from the stored content, has SortDeck arrange them, then joins the
 * player and the bot. CardsComparison decides which of two cards is the stronger.
 */
using Kesh.Client.Battle.Match.Bots;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Runtime;

namespace Kesh.Client.Battle.Match.Players;

/// <summary>Creates participants from their profiles and decks.</summary>
public sealed class PlayerFactory(Storage storage, Func<BotBehaviour> createBot)
{
    public Player Create(PlayerReadyData data)
    {
        List<CardInfo> deck =
        [
            .. data.CardInfos.Select(info =>
                new CardInfo(storage.Cards[info.Id], info.Id, info.LevelIndex) { Count = info.Count }),
        ];
        SortDeck(deck);
        var bot = createBot();
        var player = new Player(storage, data.Copy(), deck, bot);
        // This comes last because the bot needs the finished player, whose constructor already
        // takes the bot.
        bot.Init(storage.Bots[data.ReplaceBotId], player);
        Log.Info($"#logic# Player inited {player.PlayerId}");
        return player;
    }

    /// <summary>
    /// Sorts a deck so that the strongest card is in the middle. The others follow on its left and right in turn.
    /// </summary>
    public static void SortDeck(List<CardInfo> deck)
    {
        deck.Sort(CardsComparison);
        if (deck.Count < 3)
        {
            return;
        }

        CardInfo[] sorted = [.. deck];
        var middle = sorted.Length / 2;
        for (var i = 0; i < sorted.Length; i++)
        {
            // With five cards, ranks 0 to 4 land on indexes 2, 1, 3, 0 and 4.
            deck[i % 2 == 0 ? middle + (i / 2) : middle - ((i + 1) / 2)] = sorted[i];
        }
    }

    public static int CardsComparison(CardInfo first, CardInfo second)
    {
        // The operands are swapped so that higher rarity and level sort first; the ascending card
        // id settles ties.
        var byRarity = GetRarityOrder(second).CompareTo(GetRarityOrder(first));
        var byLevel = byRarity != 0 ? byRarity : second.LevelIndex.CompareTo(first.LevelIndex);
        return byLevel != 0 ? byLevel : first.CardId.CompareTo(second.CardId);
    }

    private static int GetRarityOrder(CardInfo card) => card.Card?.Rarity?.SortOrder ?? 0;
}
