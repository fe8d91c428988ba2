/*
 * Takes a small collection from the real game content, lets the manager generate 100 offers from
 * it, and checks the size of each offer and how much its decks differ.
 */
using Kesh.Client.Battle.Match.Adventure;
using Kesh.Client.Tests.Game;
using Kesh.Client.User;
using Kesh.Core.Time;
using Kesh.Runtime;
using Kesh.Server.Accounts;

namespace Kesh.Client.Tests.Battle.Match;

public sealed class AdventureOfferTests
{
    /// <summary>The player has only four cards more than a deck contains.</summary>
    [Fact]
    public void The_first_decks_of_a_run_differ_even_for_players_with_few_cards()
    {
        var storage = ServerContent.Load(Path.Combine(System.AppContext.BaseDirectory, "content"));
        var manager = new AdventureManager(storage, new UserInfo(new ServerTime(TimeProvider.System), new PersistentSettings()));
        CardInfo[] owned = [.. storage.SortedLeagues.SelectMany(static league => league.Cards)
            .Take(storage.CountStartDeck() + 4).Select(id => new CardInfo(storage.Cards[id]))];
        for (var run = 0; run < 100; run++)
        {
            var decks = manager.GenerateDecks(owned, null);
            Assert.Equal(storage.AdventureSettings.StartDeckCount, decks.Count);
            // The first condition lets a deck be compared with itself. Except ignores repeated
            // cards, and each pair is checked in both directions, so either deck needs two
            // different cards that the other lacks.
            Assert.All(decks, deck => Assert.All(decks, other =>
                Assert.True(deck == other || deck.Cards.Except(other.Cards).Count() >= 2, "Two decks of one offer are nearly the same")));
        }
    }
}
