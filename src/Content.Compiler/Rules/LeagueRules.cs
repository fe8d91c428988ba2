/*
 * Checks the ladder of leagues: its order, rounds, unlocked cards, rewards and special cells.
 * Check walks the leagues by rising rating and carries three things from one to the next: the
 * expected "ord", the rating where the previous league ended, and the cards unlocked so far. The
 * order of the walk therefore matters to the results. CheckRewards takes the previous rating as
 * its lower bound, while CheckCells looks at one league alone.
 */
using Kesh.Content.Economy;

namespace Kesh.Content.Compiler.Rules;

internal static class LeagueRules
{
    /// <summary>Maximum number of new cards that fit into a league on the ladder.</summary>
    private const int CardPlaces = 10;

    public static void Check(Storage storage, RuleReport report)
    {
        var rounds = storage.GameSettings.MaxRoundsCount;
        var (lower, ord) = (int.MinValue, 0);
        var unlocked = new HashSet<int>();
        // Null only if there are no leagues, and then the loop doesn't run.
        var first = storage.Leagues.Values.MinBy(league => league.Rating);
        foreach (var league in storage.Leagues.Values.OrderBy(league => league.Rating))
        {
            report.That(league.Ord == ++ord, league, $"The \"ord\" of leagues counts from 1 by rising rating: here it is {ord}");
            // With ratings 100, 200 and 200, the third league fails, because 200 isn't above 200.
            report.That(league.Rating > lower, league, "Two leagues end at the same rating");
            report.That(league.Rounds.Count >= rounds, league, $"\"rounds\" needs an entry for each of the {rounds} rounds of a battle");
            report.That(HaveSameRules(league, first), league,
                "The rounds of all leagues give the same cards and the same time: players of two leagues meet, and each game reckons by its own");
            report.That(league.Rounds is not [{ StartSummons: 0 }, ..], league, BattleRules.NoStart);
            report.That(league.Cards.Count <= CardPlaces, league,
                $"The ladder of leagues has only room for {CardPlaces} of these \"cards\": let another league unlock the others");
            // The filter itself fills the set: Add returns false for a card that is already in it,
            // so only repeated cards reach the report.
            foreach (var card in league.Cards.Where(card => !unlocked.Add(card)))
            {
                report.That(false, league, $"A league before this one unlocks \"{storage.Cards.GetValueOrDefault(card)?.Title}\" already");
            }

            report.That(!league.IsSeasonLeague() || league.EndSeasonLootbox != null, league,
                "Here players play for seasons: \"endSeasonLootbox\" names the chest that they get at the end");
            CheckRewards(league, lower, report);
            CheckCells(league, report);
            // Must stay after CheckRewards, which needs the rating of the league before.
            lower = league.Rating;
        }
    }

    /// <summary>
    /// Compares round by round, so a different number or order of rounds also counts as a
    /// difference.
    /// </summary>
    private static bool HaveSameRules(Leagues one, Leagues? other) => other == null || one.Rounds.Select(GetRules).SequenceEqual(other.Rounds.Select(GetRules));

    private static (int, int, int, float, float) GetRules(Leagues.RoundInfo round) =>
        (round.StartSummons, round.WinSummons, round.DefeatSummons, round.PreparationTimer, round.FightTimer);

    private static void CheckRewards(Leagues league, int lower, RuleReport report)
    {
        var reached = lower;
        foreach (var reward in league.RatingRewards)
        {
            report.That(reward.Rating > reached && reward.Rating < league.Rating, reward,
                $"The ratings of rewards rise and lie within the league, between {reached} and {league.Rating}, ends excluded");
            // Moves on even after a bad reward: in a league from 100 to 200, rewards at 150, 140
            // and 145 give one report, for 140.
            reached = reward.Rating;
        }
    }

    private static void CheckCells(Leagues league, RuleReport report)
    {
        var options = league.SpecialCellsOptions;
        // Cells without a positive weight don't count: weights 5, 0 and 3 allow a "kindCount" of 2
        // at most.
        report.That(options.KindCount <= options.SpawnCells.Count(cell => cell.Weight > 0), options,
            "\"kindCount\" asks for more kinds of cells than \"spawnCells\" has with a weight");
        foreach (var cell in options.SpawnCells.Where(cell => cell.Cell != null))
        {
            report.That(options.ViewCells.Contains(cell.Cell!.Id), cell, "What may appear on the field also belongs among \"viewCells\"");
        }
    }
}
