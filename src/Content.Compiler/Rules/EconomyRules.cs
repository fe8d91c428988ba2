using Kesh.Content.Compiler.Source;
using Kesh.Content.Economy;

namespace Kesh.Content.Compiler.Rules;

/// <summary>
/// Leagues, rewards, quests and the bank. These look at the files themselves, so that they can point at the very line of
/// a list.
/// </summary>
internal static class EconomyRules
{
    private const int Token = (int)MoneyId.Token;
    private const int Keys = (int)MoneyId.Keys;
    private const int CalendarDays = 7;

    public static void Check(ContentSource source, Problems problems)
    {
        CheckLeagues(source, problems);
        CheckQuestTypes(source, problems);
        CheckBattlePass(source, problems);
        CheckCalendar(source, problems);
        CheckChests(source, problems);
        CheckOffers(source, problems);
        CheckMoney(source, problems);
        CheckWhatMustBeThere(source, problems);
    }

    private static void CheckLeagues(ContentSource source, Problems problems)
    {
        var rounds = Number(source["gameSettings"].Root, "maxRoundsCount");
        var leagues = source["leagues"].Records.Select(record => record.Value).OrderBy(league => Number(league, "rating")).ToList();
        var (lower, ord) = (double.NegativeInfinity, 0);
        foreach (var league in leagues)
        {
            var rating = Number(league, "rating");
            That(Number(league, "ord") == ++ord, league, $"The \"ord\" of leagues counts from 1 by rising rating: here it is {ord}");
            That(rating > lower, league, "Two leagues end at the same rating");
            That(Items(league, "rounds").Count >= rounds, league, $"\"rounds\" needs an entry for each of the {rounds} rounds of a battle");
            var reached = lower;
            foreach (var reward in Items(league, "ratingRewards"))
            {
                var at = Number(reward, "rating");
                That(at > reached && at < rating, reward,
                    $"The ratings of rewards rise and lie within the league, between {reached} and {rating}, ends excluded");
                reached = at;
            }

            lower = rating;
        }

        void That(bool holds, SourceNode place, string otherwise) => Rule(problems, holds, place, otherwise);
    }

    private static void CheckQuestTypes(ContentSource source, Problems problems)
    {
        var types = source["questTypes"].Records.Select(record => record.Value).ToList();
        if (source["questTypes"].Root is { } root)
        {
            var daily = types.Count(type => type["isDaily"] is { Flag: true });
            Rule(problems, daily == 1 && types.Count == 2, root, "There must be one type of daily quests and one of the season's");
        }

        foreach (var type in types)
        {
            Rule(problems, Number(type, "resetDays") > 0, type, "\"resetDays\" must name a day, else the search for the next one never ends");
        }
    }

    private static void CheckBattlePass(ContentSource source, Problems problems)
    {
        foreach (var season in source["battlePassSeason"].Records)
        {
            var reached = double.NegativeInfinity;
            foreach (var stage in Items(season.Value, "stages"))
            {
                var points = Number(stage, "points");
                Rule(problems, points > reached, stage, "The points of the stages rise: by them the server names a reward");
                reached = points;
                foreach (var key in new[] { "bonus", "premiumBonus" })
                {
                    var isFilled = source.Follow("bonuses", stage[key]) is { } bundle && Items(bundle, "elements").Count > 0;
                    Rule(problems, isFilled, stage, $"\"{key}\" must name a bundle that holds something");
                }
            }
        }
    }

    private static void CheckCalendar(ContentSource source, Problems problems)
    {
        var lastLeague = source["leagues"].Records.Count();
        foreach (var (_, calendar, _, _) in source["dailyRewards"].Records)
        {
            var days = Items(calendar, "rewards");
            Rule(problems, days.Count == CalendarDays && Tag(days[^1]) == "lootbox", calendar, "A calendar has 7 days, and the last gives a chest");
            foreach (var day in days.Where(day => Tag(day) != "lootbox"))
            {
                var covered = Enumerable.Range(1, lastLeague).All(league => Items(day, "counts").Exists(range =>
                    Ord(range["min"]) <= league && league <= Ord(range["max"])));
                Rule(problems, covered, day, $"\"counts\" must cover every league from 1 to {lastLeague}");
            }
        }

        // A league may stand here by its name.
        double Ord(SourceNode? league) => league is { Kind: SourceKind.Text }
            ? source["leagues"].CodeOf(league.Text, "ord")?.Number ?? 0
            : league?.Number ?? 0;
    }

    private static void CheckChests(ContentSource source, Problems problems)
    {
        var leagues = source["leagues"].Records.ToList();
        foreach (var (_, chest, _, _) in source["lootboxes"].Records)
        {
            var there = Items(chest, "dropCards").Select(line => source.Follow("leagues", line["leagueId"])).ToHashSet();
            var missing = leagues.Where(league => !there.Contains(league.Value)).Select(league => league.Key).ToList();
            Rule(problems, missing.Count == 0, chest, $"\"dropCards\" needs a line for every league; missing: {string.Join(", ", missing)}");
        }

        foreach (var (_, item, _, _) in source["mobileBankItems"].Records)
        {
            if (source.Follow("bonuses", item["bonusBuy"]) is { } bundle)
            {
                var chest = Items(bundle, "elements").FindIndex(element => Tag(element["data"]) == "lootbox");
                Rule(problems, chest <= 0, item, "The chest must be the first element of the bundle: screens show only that one");
            }
        }
    }

    private static void CheckOffers(ContentSource source, Problems problems)
    {
        foreach (var (_, offer, _, _) in source["offers"].Records)
        {
            var parts = new[] { Tag(offer["type"]) == "ad", Tag(offer["price"]) == "ad", Tag(offer["visualType"]) == "video" };
            Rule(problems, parts.Distinct().Count() == 1, offer,
                "An offer for watching videos has the type \"ad\", the price \"ad\" and the visual type \"video\", all three");
        }
    }

    private static void CheckMoney(ContentSource source, Problems problems)
    {
        foreach (var (_, money, _, _) in source["moneyTypes"].Records)
        {
            var behaviour = money["behaviour"];
            switch (Number(money, "code"))
            {
                case Token:
                    Rule(problems, Tag(behaviour) == "regenerating" && behaviour!["capSkill"]?.Text == "BATLLE_PASS_SCORES_CAP", money,
                        "The token is \"regenerating\" with the \"capSkill\" BATLLE_PASS_SCORES_CAP");
                    CheckStart(behaviour?["capSkill"]);
                    break;
                case Keys:
                    Rule(problems, Tag(behaviour) == "dailyLimit" && behaviour!["limitSkill"] != null, money,
                        "Keys have a \"dailyLimit\" with a \"limitSkill\" that holds the limit");
                    CheckStart(behaviour?["limitSkill"]);
                    break;
            }
        }

        void CheckStart(SourceNode? skill)
        {
            if (skill != null && source["baseSkills"].Root?["skills"] is { } start)
            {
                Rule(problems, Number(start, skill.Text) > 0, skill,
                    $"baseSkills must start {skill.Text} above 0, else players never get any of this currency");
            }
        }
    }

    private static void CheckWhatMustBeThere(ContentSource source, Problems problems)
    {
        foreach (var template in new[] { source["avatars"], source["avatarFrames"] })
        {
            if (template.Root is { } root)
            {
                Rule(problems, template.Records.Any(record => record.Value["isBase"] is { Flag: true }), root,
                    "One record at least must be \"isBase\": everybody starts with it");
            }
        }

        foreach (var (template, key) in new[] { ("seasonSettings", "schedule"), ("adventureSettings", "battlegroundSkins") })
        {
            if (source[template].Root is { } root)
            {
                Rule(problems, Items(root, key).Count > 0, root, $"\"{key}\" must not be empty");
            }
        }
    }

    private static void Rule(Problems problems, bool holds, SourceNode place, string otherwise)
    {
        if (!holds)
        {
            problems.Add(place, otherwise);
        }
    }

    private static double Number(SourceNode? record, string key) => record?[key]?.Number ?? 0;

    private static List<SourceNode> Items(SourceNode record, string key) => record[key]?.Items ?? [];

    private static string? Tag(SourceNode? union) => union?["choice"]?.Text;
}
