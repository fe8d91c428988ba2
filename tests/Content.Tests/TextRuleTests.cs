/*
 * Checks TextRules, which compares what a description says with what the content really does. Each
 * case puts one English text into a small set of files, and Expect compiles and loads them, runs
 * the rules and compares the reports with the expected problem. A null problem means that the text
 * must pass, so these cases guard against false alarms. The surrounding records are chosen so that
 * names overlap or repeat.
 */
using Kesh.Content.Compiler;
using Kesh.Content.Compiler.Rules;
using Kesh.Content.Compiler.Source;

namespace Kesh.Content.Tests;

public class TextRuleTests
{
    /// <summary>
    /// Three ways to hold a reward: "honk" gives the emote itself, "frame" gives something else,
    /// and "parcel" contains the bonus "honk", so the rule has to look into nested bonuses.
    /// </summary>
    private const string Rewards = """
        {
          "honk": {"id": 1, "title": "Honk", "elements": [{"data": {"choice": "emoji", "emojiId": "honk"}}]},
          "frame": {"id": 2, "title": "Frame", "elements": [{"data": {"choice": "avatarFrame", "avatarFrameId": "frame"}}]},
          "parcel": {"id": 3, "title": "Parcel", "elements": [{"data": {"choice": "bonus", "bonus": "honk"}}]}
        }
        """;

    /// <summary>
    /// The emote comes at rating 370, while the league's own 500 doesn't matter. "Costs 3 spoons"
    /// is no claim about a rating, so it passes. Spring gives the emote only as a premium reward,
    /// yet its text needn't mention the Golden Spoon; Winter gives it for free, so naming the spoon
    /// is wrong. "Late Summer Pass" contains "Summer Pass", so the longer title has to win. Two
    /// passes are called "Winter Pass", and it is enough that one of them gives the emote.
    /// </summary>
    [Theory]
    [InlineData("For reaching 370 spoons", null)]
    [InlineData("For a loud voice, or for reaching 370 spoons", null)]
    [InlineData("For 3 loud voices", null)]
    [InlineData("Costs 3 spoons of sugar, like the Spring Pass", null)]
    [InlineData("For reaching 400 spoons", "players get it at 370")]
    [InlineData("From the Winter Pass", null)]
    [InlineData("From the Winter Pass, with the Golden Spoon", "the pass doesn't give it with the Golden Spoon")]
    [InlineData("From the Spring Pass", null)]
    [InlineData("From the Summer Pass", "the pass doesn't give it")]
    [InlineData("From the Late Summer Pass", null)]
    public void A_text_must_not_name_a_rating_or_a_pass_that_does_not_give_the_emote(string text, string? problem) =>
        Expect(text, problem, new()
        {
            ["emoji"] = Text("honk", "description", text),
            ["bonuses"] = Rewards,
            ["leagues"] = """{"first": {"id": 1, "rating": 500, "ratingRewards": [{"rating": 370, "bonus": "honk"}]}}""",
            ["moneyTypes"] = """{"rating": {"id": 6, "code": 6, "title": {"en": "Spoons", "ru": "Ложки"}}}""",
            ["battlePassSettings"] = """{"premiumBankItem": "spoon"}""",
            ["mobileBankItems"] = """{"spoon": {"id": 1, "title": {"en": "Golden Spoon", "ru": "Золотая ложка"}}}""",
            ["battlePassSeason"] = """
                {
                  "winter": {"id": 1, "title": {"en": "Winter Pass", "ru": "Зимний"}, "stages": [{"bonus": "honk", "premiumBonus": "frame"}]},
                  "spring": {"id": 2, "title": {"en": "Spring Pass", "ru": "Весенний"}, "stages": [{"bonus": "frame", "premiumBonus": "honk"}]},
                  "summer": {"id": 3, "title": {"en": "Summer Pass", "ru": "Летний"}, "stages": [{"bonus": "frame"}]},
                  "late": {"id": 4, "title": {"en": "Late Summer Pass", "ru": "Поздний"}, "stages": [{"bonus": "parcel"}]},
                  "next_winter": {"id": 5, "title": {"en": "Winter Pass", "ru": "Зимний"}, "stages": [{"bonus": "frame"}]}
                }
                """,
        });

    /// <summary>
    /// Other names count only as whole words with their capitals, so "pan", "Pandora" and "common
    /// sense" pass, while "the Pan" is reported. A text may name another currency to say that it
    /// doesn't count, and a league quest may name the league below its target. For BREAK_LINES the
    /// lanes in objectId must be stated: 3 lanes pass for 3 but not for 4. A value of 1 needn't
    /// appear, and "three" in words is accepted.
    /// </summary>
    [Theory]
    [InlineData("Win with the Watch Goose", """{"statisticId": "TAKE_CARD", "value": 1, "cardId": "goose"}""", null)]
    [InlineData("Win with a pair of geese in the kitchen", """{"statisticId": "TAKE_CARD", "value": 1, "cardId": "goose"}""", null)]
    [InlineData("Win with the Pan", """{"statisticId": "TAKE_CARD", "value": 1, "cardId": "goose"}""", "names Pan, but this is about The Watch Goose")]
    [InlineData("Win in a pan with Watch Geese", """{"statisticId": "TAKE_CARD", "value": 1, "cardId": "goose"}""", null)]
    [InlineData("Feed Pandora", """{"statisticId": "TAKE_CARD", "value": 1, "cardId": "goose"}""", null)]
    [InlineData("Spend 300 in the shop. Sugar doesn't count", """{"statisticId": "SPEND_MONEY", "value": 300, "objectId": "gold"}""", null)]
    [InlineData("Leave Lower Simmer behind", """{"statisticId": "LEAGUE", "value": "upper"}""", null)]
    [InlineData("It's common sense: upgrade a card", """{"statisticId": "CARD_UPGRADE", "value": 1, "rarity": "Rare"}""", null)]
    [InlineData("Hit a castle from 3 lanes", """{"statisticId": "BREAK_LINES", "value": 1, "objectId": 3}""", null)]
    [InlineData("Hit castles 5 times from three lanes", """{"statisticId": "BREAK_LINES", "value": 5, "objectId": 3}""", null)]
    [InlineData("Hit a castle from 3 lanes", """{"statisticId": "BREAK_LINES", "value": 1, "objectId": 4}""", "doesn't say this number: 4, in digits")]
    public void The_text_of_a_task_must_not_name_something_else(string text, string target, string? problem) =>
        Expect(text, problem, new()
        {
            ["quests"] = Text("quest", "description", text, $"\"target\": {target}"),
            ["cards"] = """
                {"goose": {"id": 1, "title": {"en": "The Watch Goose", "ru": "Гусь"}}, "pan": {"id": 2, "title": {"en": "Pan", "ru": "Сковорода"}}}
                """,
            ["moneyTypes"] = """
                {"gold": {"id": 2, "code": 2, "title": {"en": "Pennies", "ru": "Котелки"}},
                 "gems": {"id": 1, "code": 1, "title": {"en": "Sugar", "ru": "Леденцы"}}}
                """,
            ["leagues"] = """
                {"lower": {"id": 1, "ord": 1, "title": {"en": "Lower Simmer", "ru": "Нижние Кипятки"}},
                 "upper": {"id": 2, "ord": 2, "title": {"en": "Upper Simmer", "ru": "Верхние Кипятки"}}}
                """,
            ["cardRarity"] = """
                {"common": {"id": 1, "rarity": "Common", "title": {"en": "Common", "ru": "Обычная"}},
                 "rare": {"id": 2, "rarity": "Rare", "title": {"en": "Rare", "ru": "Редкая"}}}
                """,
        });

    /// <summary>
    /// Builds a file with one record, whose Russian text is the same in each case, so that only the
    /// English one varies. The spaces between the closing braces keep them from ending an
    /// interpolation.
    /// </summary>
    private static string Text(string name, string key, string text, string more = "\"ord\": 1") =>
        $$"""{"{{name}}": {"id": 1, "{{key}}": {"en": "{{text}}", "ru": "Русский"}, {{more}} } }""";

    /// <summary>
    /// Checks the texts in the files. Other faults of the files are ignored.
    /// </summary>
    private static void Expect(string text, string? problem, Dictionary<string, string> files)
    {
        var compiler = new ContentCompiler();
        var nodes = files.ToDictionary(file => file.Key, file => SourceReader.Read(file.Key, file.Value, compiler.Problems));
        var source = ContentSource.From(nodes, compiler.Problems);
        // Load needs the compiled content, but the result of compiling is ignored because these
        // tiny files are incomplete. Their faults go to the compiler's own list.
        compiler.Compile(source);
        // A fresh list receives only what TextRules reports, so the count below isn't disturbed by
        // other faults.
        var found = new Problems();
        var storage = compiler.Load("en");
        TextRules.Check(storage, new RuleReport(new RecordTree(storage, source), source, found));
        // Exactly one report is allowed, so a text that sets off two rules fails as well.
        Assert.Equal(problem == null ? 0 : 1, found.All.Count);
        // With no problem expected, the list is empty by now and this check never runs, so the
        // null problem is not used. Otherwise the message has to quote the text as well as give
        // the reason.
        Assert.All(found.All, fault => Assert.True(fault.Message.Contains(text) && fault.Message.Contains(problem!), fault.Message));
    }
}
