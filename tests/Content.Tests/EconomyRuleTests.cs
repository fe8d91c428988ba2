using Kesh.Content.Compiler;
using Kesh.Content.Compiler.Rules;
using Kesh.Content.Compiler.Source;

namespace Kesh.Content.Tests;

/// <summary>A small economy that is sound, and what each careless change to it breaks.</summary>
public class EconomyRuleTests
{
    private static readonly Dictionary<string, string> Sound = new()
    {
        ["gameSettings"] = """{"maxRoundsCount": 2}""",
        ["leagues"] = """
            {"wood": {"id": 11, "ord": 1, "rating": 100, "cards": ["goose"], "rounds": [{}, {}], "ratingRewards": [{"rating": 30}, {"rating": 60}]},
             "iron": {"id": 12, "ord": 2, "rating": 200, "rounds": [{}, {}], "ratingRewards": [{"rating": 150, "bonus": "goose"}]}}
            """,
        ["questTypes"] = """{"daily": {"id": 1, "isDaily": true, "resetDays": 127}, "season": {"id": 2, "resetDays": 1}}""",
        ["bonuses"] = """
            {"gold": {"id": 5, "elements": [{"data": {"choice": "money"}}, {"data": {"choice": "card", "rarity": "Rare"}}]},
             "stamps": {"id": 6, "elements": [{"data": {"choice": "money", "moneyType": "double"}}]},
             "points": {"id": 7, "elements": [{"data": {"choice": "skill", "skill": "BATLLE_PASS_SCORES"}}]},
             "goose": {"id": 8, "elements": [{"data": {"choice": "card", "cardId": "goose", "count": 5}}]},
             "coins": {"id": 9, "elements": [{"data": {"choice": "money", "moneyType": "gold", "money": 100}}]},
             "many": {"id": 10, "elements": [{"data": {"choice": "money", "moneyType": "gold", "money": 300}}]},
             "chest": {"id": 11, "elements": [{"data": {"choice": "lootbox", "lootboxId": "small"}}]}}
            """,
        ["quests"] = """{"one": {"id": 1, "bonusId": "stamps"}, "two": {"id": 2, "bonusId": "points"}}""",
        ["adventures"] = """{"fair": {"id": 1, "progress": [{"reward": {"choice": "card", "rarity": "Rare"}}]}}""",
        ["challenge"] = """
            {"cook": {"id": 1, "stages": [{"reward": {"choice": "lootbox"}, "tasks": [{"reward": {"choice": "money"}}]}]}}
            """,
        ["battlePassSeason"] = """{"first": {"id": 1, "stages": [{"points": 10, "bonus": "gold", "premiumBonus": 5}]}}""",
        ["seasonSettings"] = """{"schedule": [{"dateTime": "01-03 12:00:00"}, {"dateTime": "29-06 12:00:00"}, {"dateTime": "02-09 12:00:00"}]}""",
        ["dailyRewards"] = """
            {"week": {"id": 1, "rewards": [
              {"choice": "money", "counts": [{"min": 1, "max": 1}, {"min": "iron", "max": "iron"}]}, {"choice": "lootbox"}, {"choice": "lootbox"},
              {"choice": "lootbox"}, {"choice": "lootbox"}, {"choice": "lootbox"}, {"choice": "lootbox"}]}}
            """,
        ["lootboxes"] = """{"small": {"id": 1, "dropCards": [{"leagueId": "wood", "money": [{"money": 80, "moneyType": "gold"}]}, {"leagueId": 12}]}}""",
        ["mobileBankItems"] = """
            {"pile": {"id": 1, "bonusBuy": "gold"},
             "coins": {"id": 2, "bonusBuy": "coins", "price": {"choice": "inGame", "money": 10, "moneyType": "gems"}},
             "many": {"id": 3, "bonusBuy": "many", "price": {"choice": "inGame", "money": 27, "moneyType": "gems"}},
             "box": {"id": 4, "bonusBuy": "chest", "behaviour": "choice", "price": {"choice": "inGame", "money": 5, "moneyType": "gems"}}}
            """,
        ["offers"] = """
            {"video": {"id": 101, "cooldown": 1, "type": {"choice": "ad"}, "price": {"choice": "ad"}, "visualType": {"choice": "video"}},
             "daily": {"id": 102, "type": {"choice": "bankDaily"}, "discount": 26, "bonusId": "many",
               "price": {"choice": "inGame", "money": 200, "moneyType": "gold"}},
             "guest": {"id": 103, "cooldown": 7, "type": {"choice": "cooldown"}, "visualType": {"choice": "cards"}, "discount": 50, "bonusId": "goose",
               "price": {"choice": "inGame", "money": 20, "moneyType": "gems"}},
             "chain": {"id": 104, "cooldown": 1, "type": {"choice": "chain", "list": ["step"]}, "visualType": {"choice": "chain"}},
             "step": {"id": 105, "type": {"choice": "limited"}, "noGive": true, "bonusId": "stamps",
               "price": {"choice": "inGame", "money": 0, "moneyType": "gold"}}}
            """,
        ["moneyTypes"] = """
            {"token": {"id": 3, "code": 3, "behaviour": {"choice": "regenerating", "capSkill": "BATLLE_PASS_SCORES_CAP"}},
             "double": {"id": 7, "code": 7}, "gems": {"id": 1, "code": 1}, "gold": {"id": 2, "code": 2},
             "keys": {"id": 4, "code": 4, "behaviour": {"choice": "dailyLimit", "limitSkill": "KEYS"}}}
            """,
        ["baseSkills"] = """{"skills": {"KEYS": 10, "BATLLE_PASS_SCORES_CAP": 500}}""",
        ["skills"] = """
            {"keys": {"id": 1, "code": "KEYS"}, "cap": {"id": 2, "code": "BATLLE_PASS_SCORES_CAP"}, "points": {"id": 3, "code": "BATLLE_PASS_SCORES"}}
            """,
        ["cardRarity"] = """{"rare": {"id": 2, "rarity": "Rare"}}""",
        ["cards"] = """{"goose": {"id": 9, "rarity": "Rare"}}""",
        ["avatars"] = """{"a": {"id": 1, "isBase": true}}""",
    };

    [Fact]
    public void A_sound_economy_breaks_no_rule() => Assert.Empty(Check(Sound));

    [Theory]
    [InlineData("leagues", "\"rounds\": [{}, {}]", "\"rounds\": [{}]", "each of the 2 rounds")]
    [InlineData("leagues", "\"rating\": 60", "\"rating\": 100", "lie within the league")]
    [InlineData("quests", "stamps", "gold", "A quest's row can't draw this reward, \"money\"")]
    [InlineData("battlePassSeason", "\"premiumBonus\": 5", "\"premiumBonus\": \"points\"", "The season's pass can't draw")]
    [InlineData("bonuses", "\"cardId\": \"goose\"", "\"rarity\": \"Rare\"", "The ladder of leagues can't draw this reward, \"random card\"")]
    [InlineData("bonuses", ", \"cardId\": \"goose\"", "", "needs a \"cardId\" or a \"rarity\"")]
    [InlineData("baseSkills", "\"KEYS\": 10", "\"KEYS\": 0", "must start KEYS above 0")]
    [InlineData("adventures", "card", "item", "The progress of an event can't draw")]
    [InlineData("challenge", "lootbox", "avatar", "The stage of a challenge can't draw")]
    [InlineData("challenge", "money", "emoji", "The task of a challenge can't draw")]
    [InlineData("leagues", "\"rating\": 150", "\"rating\": 100", "lie within the league")]
    [InlineData("leagues", "\"ord\": 2", "\"ord\": 3", "counts from 1")]
    [InlineData("questTypes", "true", "false", "one type of daily quests")]
    [InlineData("bonuses", "\"card\"", "\"lootbox\"", "first element")]
    [InlineData("battlePassSeason", "\"stages\": [", "\"stages\": [{\"points\": 10, \"bonus\": 5, \"premiumBonus\": 5}, ", "stages rise")]
    [InlineData("seasonSettings", "02-09", "02-05", "order of the year")]
    [InlineData("seasonSettings", "02-09", "29-06", "order of the year")]
    [InlineData("dailyRewards", "{\"min\": 1, \"max\": 1}, ", "", "cover every league from 1 to 2")]
    [InlineData("quests", "\"id\": 2,", "\"id\": 2, \"type\": \"daily\", \"slotId\": 9,", "draws none for the slot 9")]
    [InlineData("dailyRewards", ", {\"choice\": \"lootbox\"}]", "]", "7 days")]
    [InlineData("lootboxes", ", {\"leagueId\": 12}", "", "missing: 2")]
    [InlineData("offers", "\"video\"}}", "\"cards\"}}", "all three")]
    [InlineData("offers", "103", "3", "either")]
    [InlineData("offers", "\"many\"", "\"stamps\"", "only a card, a chest, gold or gems")]
    [InlineData("offers", "\"many\"", "\"gold\"", "shows one reward")]
    [InlineData("offers", "\"goose\"", "\"coins\"", "a card by name")]
    [InlineData("offers", "\"noGive\": true, ", "", "step of a chain")]
    [InlineData("offers", ", \"cooldown\": 7", "", "comes back the moment it ends")]
    [InlineData("offers", "200", "250", "but it is 7")]
    [InlineData("offers", "200", "400", "but it is -48")]
    [InlineData("leagues", "\"cards\": [\"goose\"]", "\"cards\": []", "don't have such cards yet")]
    [InlineData("mobileBankItems", "27", "33", "no more for each piece")]
    [InlineData("mobileBankItems", "\"money\": 5", "\"money\": 9", "worth 8 gems")]
    [InlineData("mobileBankItems", "\"behaviour\": \"choice\", \"price\": {\"choice\": \"inGame\"", "\"behaviour\": \"choice\", \"price\": {\"choice\": \"external\"", "opened in steps")]
    [InlineData("moneyTypes", "dailyLimit", "static", "Keys have")]
    [InlineData("moneyTypes", "SCORES_CAP", "SCORES", "The token is")]
    [InlineData("avatars", "true", "false", "everybody starts with it")]
    public void A_careless_change_is_found(string template, string before, string after, string message)
    {
        Assert.Contains(before, Sound[template]);
        var changed = new Dictionary<string, string>(Sound) { [template] = Sound[template].Replace(before, after) };
        Assert.Contains(Check(changed), problem => problem.Message.Contains(message));
    }

    private static List<Problem> Check(Dictionary<string, string> files)
    {
        // Whatever the declarations ask for besides is left out here: the rules look at what is loaded.
        var compiler = new ContentCompiler();
        var nodes = files.ToDictionary(file => file.Key, file => SourceReader.Read(file.Key, file.Value, compiler.Problems));
        var source = ContentSource.From(nodes, compiler.Problems);
        compiler.Compile(source);
        var problems = new Problems();
        var storage = compiler.Load("en");
        var report = new RuleReport(new RecordTree(storage, source), source, problems);
        LeagueRules.Check(storage, report);
        EconomyRules.Check(storage, report);
        RewardRules.Check(storage, report);
        ShopRules.Check(storage, report);
        PriceRules.Check(storage, report);
        return problems.All;
    }
}
