using Kesh.Content.Battle;
using Kesh.Server.Accounts;
using Kesh.Server.Month;

namespace Kesh.Server;

/// <summary>
/// Tests how much players earn, and how fast they make progress. If you change this pace on purpose, run the benchmark
/// <c>month</c> and adapt the expected values.
/// </summary>
public sealed class MonthTests
{
    private const int Days = 12;
    private const int Players = 6;

    /// <summary>Factor by which an income may differ from the expected one, because chance plays a part.</summary>
    private const double Tolerance = 1.9;

    [Fact]
    public void Every_source_of_income_pays_about_what_it_should()
    {
        var storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
        var sums = new Dictionary<string, double>();
        var days = new List<Diary.Day>();
        for (var i = 0; i < Players; i++)
        {
            using var player = new MonthPlayer(storage, new Habits("somebody", 30), new DrawnMatches(i, 0.5), i);
            for (var day = 0; day < Days; day++)
            {
                player.PlayDay();
            }

            days.AddRange(player.Diary.Days);
            foreach (var source in player.Diary.Sources)
            {
                sums[source] = sums.GetValueOrDefault(source) + (player.Diary.Worth(source) / Days / Players);
            }
        }

        // Expected value of what a player gets from each source per day, in gold.
        var expected = new Dictionary<string, double>
        {
            ["duel"] = 500, ["coop"] = 185, ["adventure"] = 178, ["keys"] = 700, ["maps"] = 155, ["quests"] = 650, ["events"] = 325, ["pass"] = 184,
            ["ladder"] = 510, ["daily gift"] = 300, ["letters"] = 42, ["neighbours"] = 33, ["videos"] = 1790,
        };
        Assert.All(expected, entry => Assert.InRange(sums[entry.Key], entry.Value / Tolerance, entry.Value * Tolerance));
        Assert.All(days, static day => Assert.True(day is { Gold: >= 0, Gems: >= 0 }));

        // Chests have random contents. On a few days, a player may therefore get nothing new.
        Assert.InRange(days.Count(static day => day.News == 0), 0, 4);
    }

    [Fact]
    public void A_player_who_always_loses_still_upgrades_enough_to_win()
    {
        var storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
        using var player = new MonthPlayer(storage, new Habits("unlucky", 15) { WatchesVideos = false, Fights = ["duel"] }, new DrawnMatches(0, 0), 1);
        var strongest = storage.SortedLeagues[0].Bots.Max(static entry => entry.Bot!.Decks.Max(static deck => deck.Cards.Sum(static card => card.LevelIndex)));
        for (var day = 0; day < Days; day++)
        {
            player.PlayDay();
        }

        Assert.Equal(0, player.Diary.Today.WonDuels);
        Assert.InRange(player.Cards.Take(storage.GameSettings.DeckSize).Sum(static card => card.Level), strongest, int.MaxValue);
    }

    /// <summary>
    /// All newcomers begin with the same cards, and chests only give copies of them in the first league. So a victory
    /// soon has to give something else, or there is no deck to choose.
    /// </summary>
    [Fact]
    public void One_victory_is_enough_for_the_first_card_that_a_newcomer_doesnt_have()
    {
        var storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
        using var player = new MonthPlayer(storage, new Habits("newcomer", 1), new DrawnMatches(0, 0), 1);
        var known = player.Cards.ConvertAll(static card => card.Card);
        player.PlayDay();
        Assert.Equal((1, 1), (player.Diary.Today.Duels, player.Diary.Today.WonDuels));
        Assert.Single(player.Cards, card => !known.Contains(card.Card));
    }

    /// <summary>
    /// One level more or less decides many duels, so newcomers would lose most of them against better cards. The
    /// benchmark <c>newcomers</c> really plays these duels.
    /// </summary>
    [Fact]
    public void Newcomers_have_better_cards_than_their_opponents()
    {
        var storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
        var leads = new List<List<double>>();
        for (var i = 0; i < 3; i++)
        {
            var matches = new ComparedMatches(new DrawnMatches(i, 0.6));
            using var player = new MonthPlayer(storage, new Habits("newcomer", 30) { Fights = ["duel"], FightsBetweenUpgrades = 2 }, matches, i);
            while (matches.Leads.Count <= 20)
            {
                player.PlayDay();
            }

            leads.Add(matches.Leads);
        }

        // The first duel belongs to the tutorial, and the next three are always easy.
        Assert.InRange(leads.Average(static duels => duels[4..11].Average()), 0.5, 2);
        Assert.InRange(leads.Average(static duels => duels[11..21].Average()), 1.2, 3);
    }

    /// <summary>Compares the player's cards with those in the opponents' decks.</summary>
    private sealed class ComparedMatches(IMatches matches) : IMatches
    {
        /// <summary>For each duel, the average number of levels by which the player's cards are better.</summary>
        public List<double> Leads { get; } = [];

        public IEnumerable<Match> Play(string type, MonthPlayer player, Bot? opponent)
        {
            var own = player.Cards.Take(opponent!.Decks[0].Cards.Count).Average(static card => card.Level);
            Leads.Add(own - opponent.Decks.SelectMany(static deck => deck.Cards).Average(static card => card.LevelIndex));
            return matches.Play(type, player, opponent);
        }
    }
}
