/*
 * Changes the player's cards through the same commands and events for one card or for many. The
 * commands for giving cards end in SetCount, which sends a total rather than a difference; the
 * bulk ones get there by running add_card lines. Levels go through CommandSetCardLevelImpl, which
 * SetCardsLevelCheatPanel calls too. FillDecks changes the decks in memory first and then waits
 * for the server commands.
 */
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Core.Events;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Commands that give cards, upgrade them and fill decks.</summary>
internal static class CardCommands
{
    private const int Plenty = 10000;

    private static UserInfo User => ConsoleCommands.Get<UserInfo>();

    private static Storage Storage => ConsoleCommands.Get<Storage>();

    public static void Register()
    {
        ConsoleCommands.Add("add_cards", "Открыть окно добавления карт", static () =>
            ScreenCommands.OpenHere(ScreenType.AddCardsCheatPanel), ConsoleCategory.Common, ConsoleSection.Profile);
        ConsoleCommands.Add("set_card_level", "set card level", static () =>
            ScreenCommands.OpenHere(ScreenType.SetCardsLevelCheatPanel), ConsoleCategory.Common, ConsoleSection.Profile);
        ConsoleCommands.Add("all_cards", "Выдать ВСЕ карты", GiveAll, ConsoleCategory.Common, ConsoleSection.Profile);
        ConsoleCommands.Add(
            "all_league_cards", "Выдать все доступные карты по лиге", GiveAllOfLeague, ConsoleCategory.Common, ConsoleSection.Profile);
        ConsoleCommands.Add("set_cards_level", "set cards level", SetAllLevels, ConsoleCategory.Common, ConsoleSection.Profile);
        ConsoleCommands.Add("fix_decks", "fix cards count", FillDecks, ConsoleCategory.Common, ConsoleSection.Playtest);
        // The server command takes a total, so the owned number is added here: with 3 owned, a
        // count of 2 sets 5, and -2 sets 1.
        ConsoleCommands.Add(
            "add_card", "Добавить карт", static (int cardId, int count) => SetCount(cardId, count + CountOf(cardId)));
        ConsoleCommands.Add("set_card", "Установить кол-во карт", SetCount);
    }

    /// <summary>
    /// Upgrades the card step by step at the normal price, until it has the level or an upgrade is refused.
    /// </summary>
    /// <param name="level">The level to reach, counted from 1.</param>
    public static async Task CommandSetCardLevelImpl(int id, int level)
    {
        // The card is looked up again in each pass, so that the check uses its current level.
        // LevelIndex counts from 0: to reach level 5 from index 1, the loop upgrades at 1, 2 and 3
        // and stops at 4. A card that the player doesn't own ends the loop at once.
        while (User.AvailCards.FirstOrDefault(card => card.CardId == id) is { } card && card.LevelIndex < level - 1)
        {
            var upgraded = new TaskCompletionSource<bool>();
            Streams.Raise(UiEvent.UpgradeCard, new CardUpgradeData(card, done => upgraded.TrySetResult(done)));
            await upgraded.Task.WaitShortly();
            // The wait may end without an answer. IsCompleted is checked first because Result
            // would block in that case; the loop then goes on and looks at the card's level again.
            if (upgraded.Task.IsCompleted && !upgraded.Task.Result)
            {
                return;
            }
        }
    }

    private static Task SetCount(int cardId, int count) => Storage.Cards.ContainsKey(cardId)
        ? new SetCardCommand((cardId, count)).Ask()
        : throw new CommandRefused($"There is no card {cardId}");

    /// <summary>
    /// A card that isn't in the collection counts as 0, which lets add_card give new cards.
    /// </summary>
    private static int CountOf(int cardId) => User.AvailCards.FirstOrDefault(card => card.CardId == cardId)?.Count ?? 0;

    private static Task GiveAll() => Give(Storage.Cards.Values.Where(static card => card.ShowInDeck).Select(static card => card.Id));

    private static Task GiveAllOfLeague()
    {
        // If no league is found, the limit is 0, and only leagues with a rating of 0 or less
        // contribute cards.
        var highest = Storage.FindLeagueByRating(User.RatingMax.Value)?.Rating ?? 0;
        return Give(Storage.Leagues.Values.Where(league => league.Rating <= highest).SelectMany(static league => league.Cards));
    }

    /// <summary>
    /// All commands are started before the first is awaited. Each adds Plenty to what the player
    /// has, so running this again raises the counts further.
    /// </summary>
    private static Task Give(IEnumerable<int> cardIds) =>
        Task.WhenAll(cardIds.Select(static id => DebugLogConsole.ExecuteCommand($"add_card {id} {Plenty}")).ToList());

    private static async Task SetAllLevels(int level)
    {
        // Level 1 needs no upgrade, so a rarity with 9 upgrades reaches level 10. The limit comes
        // from the rarity with the most upgrades; cards that end lower stop when an upgrade is
        // refused.
        var highest = Storage.CardRaritys.Values.Max(static rarity => rarity.Upgrades.Count) + 1;
        if (level < 1 || level > highest)
        {
            throw new CommandRefused($"Cards have levels from 1 to {highest}");
        }

        // The ids are copied first, because upgrades may change the collection while this loop
        // awaits them.
        foreach (var id in User.AvailCards.Select(static card => card.CardId).ToList())
        {
            await CommandSetCardLevelImpl(id, level);
        }
    }

    /// <summary>Fills every deck with the same cards: the first ones in the player's collection.</summary>
    private static async Task FillDecks()
    {
        var cards = User.AvailCards.Take(Storage.GameSettings.DeckSize).ToList();
        // Checked before the first deck is cleared, so a refusal leaves the decks untouched.
        if (cards.Count < Storage.GameSettings.DeckSize)
        {
            throw new CommandRefused($"The player has only {cards.Count} cards");
        }

        var sent = new List<Task>();
        for (var i = 0; i < User.Decks.Count; i++)
        {
            // User.Deck is expected to be the deck that DeckIndex selects, so the index has to
            // move before the cards are replaced.
            User.DeckIndex.Value = i;
            User.Deck.Cards.Clear();
            User.Deck.Cards.AddRange(cards);
            sent.Add(new SetUserDeckCommand(i, [.. cards.Select(static card => card.CardId)]).Ask());
        }

        // Deck 0 ends up selected, whichever was selected before. This happens before the answers
        // arrive.
        User.DeckIndex.Value = 0;
        await Task.WhenAll(sent);
    }
}
