using Kesh.Content.Battle;
using Kesh.Server.Accounts;
using Kesh.Server.Month;

namespace Kesh.Server;

/// <summary>
/// Tests how much players earn, and how fast they make progress. The benchmark <c>month</c> measures this pace exactly.
/// </summary>
public sealed class MonthTests
{
    private const int Days = 12;
    private const int Players = 6;

    /// <summary>
    /// Factor by which an income may differ from what the content promises, because chance decides what chests contain.
    /// </summary>
    private const double Luck = 1.2;

    /// <summary>
    /// Factor by which players may get rewards more or less often than usual. It is high, because authors may change
    /// all goals and limits.
    /// </summary>
    private const double Pace = 4;

    [Fact]
    public void Every_source_of_income_pays_what_the_content_promises_and_about_as_often_as_usual()
    {
        var storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
        var sums = new Dictionary<string, Diary.Flow>();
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
                sums.TryAdd(source, new Diary.Flow());
                sums[source].Add(player.Diary.Sum(source));
            }
        }

        var wrong = sums.Where(static sum => !IsNear(sum.Value.Worth + sum.Value.Points, sum.Value.Promised, Luck))
            .Select(static sum => $"{sum.Key}: {sum.Value.Worth + sum.Value.Points:0} instead of {sum.Value.Promised:0}");
        Assert.True(
            !wrong.Any(),
            $"The server pays more or less gold and points for the pass than the content promises:\n    {string.Join("\n    ", wrong)}");

        // Usual number of rewards, purchases or fights per day. News are things that the player gets for the first
        // time. Letters depend only on what authors send.
        var usual = new Dictionary<string, double>
        {
            ["duel"] = 9.4, ["coop"] = 2.2, ["adventure"] = 3.8, ["keys"] = 0.55, ["maps"] = 1.9, ["quests"] = 4.4, ["career"] = 2.3,
            ["events"] = 4.5, ["pass"] = 1.1, ["ladder"] = 2.2, ["daily gift"] = 2, ["videos"] = 4.9, ["news"] = 9.1,
        };
        sums["news"] = new Diary.Flow { Times = days.Sum(static day => day.News) };
        var off = usual.Select(entry => (entry.Key, Usual: entry.Value, Now: (sums.GetValueOrDefault(entry.Key)?.Times ?? 0d) / days.Count))
            .Where(static entry => !IsNear(entry.Now, entry.Usual, Pace))
            .Select(static entry => $"[\"{entry.Key}\"] = {entry.Now:0.##} instead of {entry.Usual}");
        Assert.True(!off.Any(), $"""
            Players get rewards much more or less often than usual. Times per day:
                {string.Join("\n    ", off)}
            If you have changed goals, prices or limits a lot, look at the pace of the game as assets/PACE.md describes. If it is right, write these
            numbers into this test. If you haven't changed any, the server gives rewards too often or too rarely.
            """);
        Assert.All(days, static day => Assert.True(day is { Gold: >= 0, Gems: >= 0 }));

        static bool IsNear(double value, double expected, double factor) =>
            expected == 0 ? value == 0 : value / expected >= 1 / factor && value / expected <= factor;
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
        var reached = player.Cards.Take(storage.GameSettings.DeckSize).Sum(static card => card.Level);
        Assert.True(reached >= strongest, $"""
            After {Days} days, players who lose every duel have decks with {reached} levels, but their strongest opponents in the first league have {strongest}.
            Give them more gold or cards, make upgrades cheaper, or lower the levels of these bots.
            """);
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
        Assert.True(
            player.Cards.Exists(card => !known.Contains(card.Card)),
            $"""
                The first victory gives newcomers no new card. Among the "ratingRewards" of {storage.SortedLeagues[0].Title}, put one at a rating of
                {storage.SortedLeagues[0].WinReward.Rating} or less, because this is what a victory gives.
                """);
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
        AssertLead(4..11, 0.5, 2);
        AssertLead(11..21, 1.2, 3);

        void AssertLead(Range duels, double least, double most)
        {
            var lead = leads.Average(all => all[duels].Average());
            Assert.True(lead >= least && lead <= most, $"""
                In the duels {duels}, newcomers' cards are {lead:0.0} levels better than those of their opponents. It should be {least} to {most} levels.
                Change the levels of the first leagues' bots, or the rewards and upgrades with which newcomers begin. assets/PACE.md helps.
                """);
        }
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
