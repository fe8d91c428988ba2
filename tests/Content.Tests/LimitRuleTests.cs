/*
 * Runs LimitRules over small sets of templates and checks which rewards are reported. The shared
 * Rewards define gold without a limit and keys with a daily one, plus bundles and a chest that
 * lead to them. Every test lays its own records over these through Check, which returns the
 * messages alone. Keys can be reached directly as money, through a bonus, or through a chest whose
 * drop is a bonus, so the rule has to follow references between templates.
 */
using Kesh.Content.Compiler.Rules;

namespace Kesh.Content.Tests;

/// <summary>Checks in which places keys need "ignoreCap". Players can only earn some keys per day.</summary>
public class LimitRuleTests
{
    /// <summary>
    /// A league's win reward is paid by battles, so on its own it needs no "ignoreCap". Together
    /// with a quest that gives the same bundle it becomes a conflict.
    /// </summary>
    private const string Victory = """{"wood": {"id": 1, "winReward": {"bonusId": "keys"}}}""";

    /// <summary>
    /// The longest route to the keys is bonus "box", chest "box", bonus "keys", money "keys".
    /// "dailyLimit" is what sets the keys apart from the gold, which is "static".
    /// </summary>
    private static readonly Dictionary<string, string> Rewards = new()
    {
        ["moneyTypes"] = """
            {"gold": {"id": 2, "code": 2, "behaviour": {"choice": "static"}},
             "keys": {"id": 4, "code": 4, "behaviour": {"choice": "dailyLimit", "limitSkill": "KEYS"}}}
            """,
        ["bonuses"] = """
            {"gold": {"id": 1, "elements": [{"data": {"choice": "money", "money": 3, "moneyType": "gold"}}]},
             "keys": {"id": 2, "elements": [{"data": {"choice": "money", "money": 3, "moneyType": "keys"}}]},
             "box": {"id": 3, "elements": [{"data": {"choice": "lootbox", "lootboxId": "box"}}]}}
            """,
        ["lootboxes"] = """{"box": {"id": 1, "dropCards": [{"bonus": [{"choice": "bonus", "bonus": "keys"}]}]}}""",
    };

    /// <summary>
    /// The cases cover each place separately, including second fields beside a harmless one: a
    /// premium bonus next to gold, or a first purchase next to a normal one. A rule that stops at
    /// the first field would miss them.
    /// </summary>
    [Theory]
    [InlineData("quests", """{"one": {"id": 1, "bonusId": "keys"}}""")]
    [InlineData("quests", """{"one": {"id": 1, "bonusId": "box"}}""")]
    [InlineData("battlePassSeason", """{"one": {"id": 1, "stages": [{"bonus": "keys"}]}}""")]
    [InlineData("battlePassSeason", """{"one": {"id": 1, "stages": [{"bonus": "gold", "premiumBonus": "keys"}]}}""")]
    [InlineData("adventures", """{"one": {"id": 1, "progress": [{"reward": {"choice": "money", "money": 3, "moneyType": "keys"}}]}}""")]
    [InlineData("adventureTasks", """{"one": {"id": 1, "stages": [{"reward": [{"choice": "money", "money": 3, "moneyType": "keys"}]}]}}""")]
    [InlineData("challenge", """{"one": {"id": 1, "stages": [{"reward": {"choice": "lootbox", "lootboxId": "box"}}]}}""")]
    [InlineData("challenge", """{"one": {"id": 1, "stages": [{"tasks": [{"reward": {"choice": "money", "money": 3, "moneyType": "keys"}}]}]}}""")]
    [InlineData("leagues", """{"one": {"id": 1, "ratingRewards": [{"bonus": "keys"}]}}""")]
    [InlineData("leagues", """{"one": {"id": 1, "endSeasonLootbox": "box"}}""")]
    [InlineData("communities", """{"one": {"id": 1, "bonusId": "keys"}}""")]
    [InlineData("mobileBankItems", """{"one": {"id": 1, "bonusBuy": "keys"}}""")]
    [InlineData("mobileBankItems", """{"one": {"id": 1, "bonusBuy": "gold", "bonusFirstBuy": "box"}}""")]
    [InlineData("offers", """{"one": {"id": 1, "bonusId": "keys"}}""")]
    [InlineData("offers", """{"one": {"id": 1, "type": {"choice": "ad", "bonusId": "keys"}}}""")]
    [InlineData("dailyRewards", """{"one": {"id": 1, "rewards": [{"choice": "lootbox", "lootboxId": "box"}]}}""")]
    [InlineData("items", """{"one": {"id": 1, "type": {"choice": "treasureMap", "bonuses": [{"bonusId": "keys"}]}}}""")]
    [InlineData("videoSettings", """{"winnerChestId": "box"}""")]
    [InlineData("videoSettings", """{"pvpVideoRewards": [{"choice": "bonus", "bonus": "keys"}]}""")]
    public void A_reward_that_players_at_their_limit_would_lose_is_reported(string template, string records)
    {
        // The video settings are a single record without a key, so their message names just the
        // template.
        var place = template == "videoSettings" ? template : $"{template} \"one\"";
        Assert.EndsWith($"{place}: write \"ignoreCap\": true", Assert.Single(Check((template, records))));
        // The second run adds the flag both in the record and in the bundle, since the money may
        // be in either. Cases that name "box" don't change in the record itself, so there the flag
        // in the bundle "keys" has to be enough, even though the chest's reference to it has none.
        Assert.Empty(Check(
            (template, records.Replace("\"keys\"}", "\"keys\", \"ignoreCap\": true}")),
            ("bonuses", Rewards["bonuses"].Replace("\"keys\"}", "\"keys\", \"ignoreCap\": true}"))));
    }

    /// <summary>Battles pay up to the limit. Letters ignore it, and so does the money of daily rewards.</summary>
    [Theory]
    [InlineData("leagues", Victory)]
    [InlineData("leagues", """{"one": {"id": 1, "coopPvPRoundBonusId": "keys", "coopPvPWinBonusId": "box"}}""")]
    [InlineData("adventureDifficulty", """{"one": {"id": 1, "bonusId": "keys"}}""")]
    [InlineData("mailing", """{"one": {"id": 1, "bonusLog": [{"choice": "money", "money": 3, "moneyType": "keys"}]}}""")]
    [InlineData("seasonRewards", """{"one": {"id": 1, "ratingRewards": [{"bonus": "keys"}]}}""")]
    [InlineData("dailyRewards", """{"one": {"id": 1, "rewards": [{"choice": "money", "moneyType": "keys"}]}}""")]
    [InlineData("quests", """{"one": {"id": 1, "bonusId": "gold"}}""")]
    public void Other_rewards_do_not_need_to_ignore_the_limit(string template, string records) => Assert.Empty(Check((template, records)));

    /// <summary>
    /// The bundle "keys" serves both the league victory and the quest. A flag in it would lift the
    /// limit for battles as well, so the advice is a copy and not "ignoreCap".
    /// </summary>
    [Fact]
    public void A_bundle_that_battles_use_as_well_should_be_copied() =>
        Assert.Contains("give it a copy", Assert.Single(Check(("leagues", Victory), ("quests", """{"one": {"id": 1, "bonusId": "keys"}}"""))));

    /// <summary>The money of a chest has no "ignoreCap", but a bonus has.</summary>
    [Fact]
    public void Keys_among_the_money_of_a_chest_should_be_a_bonus() => Assert.Contains("in \"bonus\" instead of \"money\"", Assert.Single(Check(
        ("lootboxes", """{"box": {"id": 1, "dropCards": [{"money": [{"money": 3, "moneyType": "keys"}]}]}}"""),
        ("quests", """{"one": {"id": 1, "bonusId": "box"}}"""))));

    /// <summary>
    /// Returns the messages of LimitRules for the shared rewards with the given files on top. A
    /// file replaces the whole template of that name and is not merged with it: a test that passes
    /// "lootboxes" loses the shared chest and must define "box" again.
    /// </summary>
    private static IEnumerable<string> Check(params ReadOnlySpan<(string Template, string Records)> files)
    {
        // The copy keeps the static Rewards unchanged for the other tests.
        var all = new Dictionary<string, string>(Rewards);
        foreach (var (template, records) in files)
        {
            all[template] = records;
        }

        return EconomyRuleTests.Check(all, LimitRules.Check).ConvertAll(static problem => problem.Message);
    }
}
