/*
 * Goes through the store's rewards and reports those that would give nothing or that their window
 * can't draw. The first two rules search the record tree, so they also see nested rewards; the
 * later ones start from the store's own tables, such as quests or leagues. For windows, Draws
 * picks the reward on show, gets its kind from KindOf and compares it with the kinds the window
 * accepts. PartsOf stands apart from Check: it unfolds rewards into a set, which TextRules
 * searches for a prize.
 */
using Kesh.Content.Economy;
using static Kesh.Content.Economy.Bonus.BonusSkill;

namespace Kesh.Content.Compiler.Rules;

/// <summary>
/// Checks that players can get the rewards and see them. Some windows show only the first element of a bundle, and only
/// some kinds of rewards.
/// </summary>
internal static class RewardRules
{
    /// <summary>
    /// KindOf returns these three names in place of the authored kind, so a window can accept
    /// "card" and still refuse a card by rarity.
    /// </summary>
    private const string RandomCard = "random card";
    private const string SeasonPoints = "points of the season";
    private const string DoubleTokens = "double tokens";

    /// <summary>Maximum number of rewards for a place that fit into the list of the season's rewards.</summary>
    private const int SeasonPlaces = 3;

    /// <summary>The kinds of rewards that both letters and the list of the season's rewards can show.</summary>
    private static readonly string[] Visible =
        ["money", DoubleTokens, "card", RandomCard, "lootbox", "emoji", "item", "avatar", "avatarFrame"];

    public static void Check(Storage storage, RuleReport report)
    {
        foreach (var reward in report.Records.All.OfType<Bonus.BonusCard>())
        {
            report.That(reward.CardId != null || reward.Rarity != null, reward, "A reward of cards needs a \"cardId\" or a \"rarity\"");
        }

        foreach (var reward in report.Records.All.OfType<Bonus.BonusSkill>())
        {
            // A reward can set a counter to 0, but only if the author has written the 0.
            report.That(
                reward.Value != 0 || reward.Func == BonusSkillChangeFunctionE.timestamp
                    || (reward.Func is BonusSkillChangeFunctionE.set or BonusSkillChangeFunctionE.min && report.Records.PlaceOf(reward)?["value"] != null),
                reward, "A reward of the kind \"skill\" needs a \"value\": players would get nothing");
        }

        foreach (var bundle in storage.Bonuses.Values.Where(static bundle => bundle.Behaviour is Bonuses.BehaviourE.weight or Bonuses.BehaviourE.chance))
        {
            // For weights, int.MaxValue means no upper limit. A "chance" of 150 passes as a weight
            // but is reported as a percentage; 0 is reported for both. The message below tells the
            // two cases apart by the value 100.
            var highest = bundle.Behaviour == Bonuses.BehaviourE.chance ? 100 : int.MaxValue;
            bundle.Elements.ForEach(element => report.That(element.Chance > 0 && element.Chance <= highest, element,
                $"Here \"chance\" is {(highest == 100 ? "percent, from 1 to 100" : "a weight above 0")}: nobody would ever get this"));
        }

        foreach (var quest in storage.Quests.Values)
        {
            Draws("A quest's row", quest.BonusId, quest, SeasonPoints, DoubleTokens);
        }

        foreach (var stage in storage.BattlePassSeasons.Values.SelectMany(season => season.Stages))
        {
            Draws("The season's pass", stage.Bonus, stage, "money", DoubleTokens, "card", RandomCard, "lootbox", "emoji");
            Draws("The season's pass", stage.PremiumBonus, stage, "money", DoubleTokens, "card", RandomCard, "lootbox", "emoji");
        }

        foreach (var reward in storage.Leagues.Values.SelectMany(league => league.RatingRewards))
        {
            // RandomCard is missing here, so a card without a "cardId" is reported although "card"
            // is accepted.
            Draws("The ladder of leagues", reward.Bonus, reward, "money", DoubleTokens, "card", "lootbox", "emoji", "avatar", "avatarFrame");
        }

        foreach (var step in storage.Adventures.Values.SelectMany(adventure => adventure.Progress))
        {
            Draws("The progress of an event", step.Reward, step, "money", DoubleTokens, "card", RandomCard, "lootbox");
        }

        foreach (var stage in storage.Challenges.Values.SelectMany(challenge => challenge.Stages))
        {
            Draws("The stage of a challenge", stage.Reward, stage, "lootbox");
            foreach (var task in stage.Tasks)
            {
                Draws("The task of a challenge", task.Reward, task, "money", DoubleTokens, "card", RandomCard);
            }
        }

        foreach (var community in storage.Communities.Values)
        {
            // A community without a gift passes. The money can be at any position of the bundle,
            // but money inside a nested bundle or chest doesn't count.
            report.That(community.BonusId is not { } gift || gift.Elements.Exists(static element => element.Data.Data is Bonus.BonusMoney), community,
                "Players only get the gift of a community if there is money in it");
        }

        foreach (var letter in storage.Mailings.Values)
        {
            letter.BonusLog.ForEach(reward => Draws("A letter", reward, letter, [.. Visible, SeasonPoints]));
        }

        foreach (var places in storage.SeasonRewards.Values.SelectMany(static rewards => rewards.RatingRewards))
        {
            // This list shows more than the first element, so each element is passed on its own
            // instead of the bundle. That also leaves out the hint about the order.
            places.Bonus?.Elements.ForEach(element => Draws("The list of the season's rewards", element.Data, places, Visible));
            report.That(places.Bonus is not { Elements.Count: > SeasonPlaces }, places,
                $"The list of the season's rewards has only room for {SeasonPlaces} rewards in each row");
        }

        // Windows show only the first element of a bundle.
        void Draws(string screen, object? given, object place, params string[] kinds)
        {
            // The argument must be a bundle, a single reward or null, because the cast throws on
            // other types. A missing reward and an empty bundle both become null and pass.
            var reward = given is Bonuses bundle ? bundle.Elements.FirstOrDefault()?.Data : (Bonus?)given;
            if (reward is { Data: not null } && KindOf(reward) is var kind && !kinds.Contains(kind))
            {
                report.That(false, place, $"{screen} can't draw this reward, \"{kind}\", only {string.Join(", ", kinds)}"
                    + (given is Bonuses ? ". Put one of these first in the bundle" : ""));
            }
        }
    }

    /// <summary>Returns the rewards and everything in them, including the contents of bundles and chests.</summary>
    public static HashSet<object> PartsOf(IEnumerable<object?> rewards)
    {
        // Serves both as the result and as the memory of what was visited.
        var found = new HashSet<object>();
        Gather(rewards);
        return found;

        void Gather(IEnumerable<object?> parts)
        {
            // OfType drops nulls. Add returns false for a part that is already in the set, so
            // bundles that contain each other don't recurse forever.
            foreach (var part in parts.OfType<object>().Where(found.Add))
            {
                // Each step opens one layer: bundle, reward, its data, chest, then what the chest
                // drops. The layers stay in the set too, so callers pick the types they need.
                Gather(part switch
                {
                    Bonuses bundle => bundle.Elements.Select(static element => element.Data),
                    Bonus one => [one.Data],
                    Bonus.BonusAnotherBonus other => [other.Bonus],
                    Bonus.BonusLootbox box => [box.LootboxId],
                    Lootboxes chest => chest.DropCards.SelectMany(static drop => drop.Money.Concat<object?>(drop.Bonus)),
                    _ => [],
                });
            }
        }
    }

    /// <summary>
    /// The special cases come first, because the last arm would give them their authored kind.
    /// Money with the code of DoubleToken becomes "double tokens", so a window that accepts only
    /// "money" refuses it.
    /// </summary>
    private static string KindOf(Bonus reward) => reward.Data switch
    {
        Bonus.BonusCard { CardId: null } => RandomCard,
        Bonus.BonusSkill { Skill.Code: Skill.BattlePassScores } => SeasonPoints,
        Bonus.BonusMoney { MoneyType.Code: (int)MoneyId.DoubleToken } => DoubleTokens,
        _ => reward.BonusElementsChoice,
    };
}
