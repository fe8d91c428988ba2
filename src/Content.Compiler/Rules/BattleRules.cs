/*
 * Tests battle, castle, bot and adventure rules that span several fields or records, by handing
 * the report a condition that must hold together with the message for when it doesn't. Check runs
 * three passes over the same storage; the class holds no state, so no pass needs the result of
 * another. Mistakes in one record go to That with the record, while mistakes in a whole content
 * file go to ThatFile with its name. The adventure pass is the longest: it compares settings with
 * the numbers of cards, modifiers and bots, and BotsNeeded works out how many bots each difficulty
 * takes.
 */
using Kesh.Content.Adventure;
using Kesh.Content.Battle;
using Kesh.Content.Compiler.Packing;

namespace Kesh.Content.Compiler.Rules;

/// <summary>Checks the settings of battles, castles, bots and adventures.</summary>
internal static class BattleRules
{
    public const string NoStart = "A battle's first round needs \"startSummons\": players would have nobody to place";

    /// <summary>Maximum number of cards in a deck with which an adventure run can begin.</summary>
    private const int StartDeckPlaces = 8;

    public static void Check(Storage storage, RuleReport report)
    {
        CheckSettings(storage, report);
        CheckBots(storage, report);
        CheckAdventure(storage, report);
    }

    private static void CheckSettings(Storage storage, RuleReport report)
    {
        var settings = storage.GameSettings;
        report.ThatFile(settings.TeamModeRounds.Count >= settings.MaxRoundsCount, "gameSettings",
            "\"teamModeRounds\" needs an entry for every round up to \"maxRoundsCount\"");
        // The pattern matches only when a first round exists and has 0 summons, so an empty list
        // passes here. The argument for the record is evaluated even when the rule holds, hence
        // the fallback to the settings for an empty list.
        report.That(settings.TeamModeRounds is not [{ StartSummons: 0 }, ..], settings.TeamModeRounds.FirstOrDefault() ?? (object)settings, NoStart);
        // Zipping the list with itself, shifted by one, gives neighbours: levels 1, 2, 3 become
        // (1, 2) and (2, 3). The last level is never the lower one, so its "exp" may be 0.
        foreach (var (lower, upper) in storage.CastleSettings.Levels.Zip(storage.CastleSettings.Levels.Skip(1)))
        {
            report.That(lower.Level < upper.Level, upper, "The levels of castles must rise");
            report.That(lower.Exp > 0, lower, "Without \"exp\" no castle would ever grow beyond this level");
        }

        foreach (var range in report.Records.All)
        {
            // Equal bounds pass, and records that are no intervals count as ordered.
            var isOrdered = range switch
            {
                FloatInterval.FloatIntervalData { Min: var min, Max: var max } => min <= max,
                IntInterval.IntIntervalData { Min: var min, Max: var max } => min <= max,
                _ => true,
            };
            report.That(isOrdered, range, "\"min\" is above \"max\"");
        }
    }

    private static void CheckBots(Storage storage, RuleReport report)
    {
        foreach (var bot in storage.Bots.Values)
        {
            // Fractions rarely add up to exactly 1, so a small difference is allowed: 0.5 + 0.49
            // is still reported. A bot without possibilities sums up to 0 and is reported, too.
            report.That(Math.Abs(bot.Possibilities.Sum(possibility => possibility.Weight) - 1) < 0.001f, bot,
                "The weights of \"possibilities\" must sum up to 1");
            report.That(bot.Decks.TrueForAll(static deck => deck.Cards.DistinctBy(static entry => entry.Card).Count() == deck.Cards.Count),
                bot, "A deck holds each card once");
        }
    }

    private static void CheckAdventure(Storage storage, RuleReport report)
    {
        var settings = storage.AdventureSettings;
        report.ThatFile(settings.InitStartDeck.Sum(static part => part.Count) <= StartDeckPlaces, "adventureSettings",
            $"\"initStartDeck\" gives more cards than the window has room for, {StartDeckPlaces}");
        var cards = storage.Cards.Values.Count(static card => card.ShowInDeck);
        // The number of cards says something only if the report takes "cards" as authored;
        // otherwise the rule is waived.
        report.ThatFile(settings.MinDeckSize <= cards || !report.IsAuthored("cards"), "adventureSettings",
            $"\"minDeckSize\" is at most {cards}, the number of cards that players can have: else nobody could ever set out");
        var first = storage.AdventureModifiers.Values.Count(static modifier => modifier.CanBeStarting);
        report.ThatFile(first >= settings.ModifiersCount, "adventureModifiers",
            $"A run begins with a choice of {settings.ModifiersCount}, so as many must be \"canBeStarting\": here are {first}");

        foreach (var modifier in storage.AdventureModifiers.Values)
        {
            var places = TextPlaces.Of(modifier.Description);
            for (var i = 0; i < modifier.Ranks.Count; i++)
            {
                // Places are compared as text: two params fill "0" and "1", so a description that
                // uses "2" fails. Params that the description doesn't use are allowed.
                var filled = Enumerable.Range(0, modifier.Ranks[i].Params.Count).Select(static place => $"{place}");
                report.That(places.IsSubsetOf(filled), modifier.Ranks[i], $"\"params\" must fill the places of the description, {TextPlaces.Describe(places)}");
                report.That(modifier.Ranks[i].Rank == i, modifier.Ranks[i], $"The ranks of a modifier count from 0, in order: here it is {i}");
            }
        }

        // Players meet no bots of higher leagues than their own, so those of the lowest league must be enough.
        var lowest = storage.SortedLeagues.FirstOrDefault();
        // Sorting makes the order in the file irrelevant, so only gaps and duplicates remain to be
        // found: levels 0, 1, 1 fail at the third, where 2 is expected.
        var (level, difficulties) = (0, storage.AdventureDifficultys.Values.OrderBy(difficulty => difficulty.Level).ToList());
        foreach (var difficulty in difficulties)
        {
            report.That(difficulty.Level == level, difficulty, $"The levels count from 0, where every run begins: here it is {level}");
            level++;

            var bots = storage.Bots.Values.Count(bot => bot.TypeAsAdventure is { } type && type.Difficulty == difficulty && type.League == lowest);
            // The counter has already moved on: this difficulty is level - 1, and the counter
            // equals the number of difficulties only at the last one.
            var needed = BotsNeeded(storage.AdventureSettings, level - 1, isHighest: level == difficulties.Count);
            report.That(bots >= needed || !report.IsAuthored("bots"), difficulty,
                $"This difficulty has {bots} bots of the lowest league; a run may need {needed}, else any bot is taken");
        }
    }

    /// <summary>
    /// Returns how many bots this difficulty needs: one for each battle that a run can have at this difficulty.
    /// </summary>
    private static int BotsNeeded(AdventureSettings settings, int level, bool isHighest)
    {
        var step = settings.IncDifficultyAfterMatches;
        // Without this branch, a step of 0 would make the minimum below 0, and no difficulty but
        // the highest would ask for bots.
        if (step == 0)
        {
            return settings.MaxMatches;
        }

        // With 10 matches and a step of 4, levels 0, 1 and 2 need 4, 4 and 2 bots. If level 1 is
        // the highest, it takes all that are left, 6. A level that the run never reaches needs 0,
        // not a negative number.
        var left = Math.Max(0, settings.MaxMatches - (level * step));
        return isHighest ? left : Math.Min(step, left);
    }
}
